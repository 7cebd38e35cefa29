/*
 * Builds a panel of test buttons, whose set depends on whether a fight scene exists when the panel
 * opens. Toggle goes through Show and Close, which share the weak pointer _inst, and OnAwake then
 * adds either the fight or the city buttons. The fight buttons act on m_fight or send requests
 * through BattleEventCenter, while the city buttons work on the player's progress and items. Two
 * input fields supply the numbers for adding monsters and items.
 */
#include "game/screens/battle/ui_gm.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/data/setting.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/chip_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/shop/festival_system.h"
#include "game/scenes/scene_fight.h"
#include "game/scenes/scene_loader.h"
#include "game/screens/battle/ui_debug_skills.h"
#include "game/shell/battle_event_center.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/shell/lobby_manager.h"
#include "game/shell/local_storage.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/debug_gui.h"
#include "game/ui/widgets/ui_reward_panel.h"

#include <algorithm>

using namespace engine;

WINDOW(UIGm, "UI/Battle/UIGm")

HOOK(DebugGUI::TestButtons, UIGm::Toggle)

namespace {

constexpr int kInvincible = 4; // skill id
constexpr int kFirstMission = 201, kLastMission = 300;
constexpr int kTestBoxExp = 45; // experience that the button "Test2" adds to the festival's box

// The filter is a plain function pointer, so a lambda passed here can't capture anything. Row has
// to be named by the caller, because it can't be deduced from a lambda.
template<class Row> std::vector<int> idsOf(bool (*filter)(const Row&) = [](const Row&) { return true; }) {
  std::vector<int> ids;
  for (const Row* row : Row::Where(filter)) ids.push_back(row->id);
  return ids;
}

// Returns the skills of all classes of the given types.
std::vector<int> skillsOf(std::initializer_list<ESkillClassType> types) {
  // Nothing removes duplicates: a skill listed under two matching classes appears twice.
  std::vector<int> skills;
  for (const SkillClassDeploy& skillClass : SkillClassDeploy::GetTable())
    if (std::ranges::count(types, skillClass.type) > 0)
      for (const SkillSelectDeploy* skill : SkillSelectDeploy::GetSkillClassList(skillClass.id))
        skills.push_back(skill->id);
  return skills;
}

// Records a win on three difficulties for each id from 201 to 300 that has both a reward row and
// an item row, and skips the other ids. The item that a mission opens is added once per mission,
// not once per difficulty.
void passAllMissions() {
  for (int mission = kFirstMission; mission <= kLastMission; ++mission) {
    const MissionRewardDeploy* reward = MissionRewardDeploy::First([=](const auto& row) { return row.id == mission; });
    if (!reward || !ItemsDeploy::GetDeploy(mission)) continue;
    for (const EDifficult difficult : {EDifficult::Normal, EDifficult::Hard, EDifficult::Evil})
      StageSystem::RecordStageInfo(mission, true, 300, difficult);
    if (reward->openItemId > 0) ItemsSystem::AddItem(EReason::GM, reward->openItemId, 1);
  }
}

// Deletes the player's data in memory as well as on disk, because data left in memory could be saved again.
void resetPlayer() {
  Player::m_data = nullptr;
  Lobby::Fight::Clear();
  Setting::Clear();
  LocalStorage::Clear();
  // Restart comes last, after the steps that drop the old data.
  LobbyManager::Restart();
}

} // namespace

// ---- the panel

void UIGm::Show() {
  Close();
  _inst = G::UIManager->ShowWindow<UIGm>(UILayer::main);
}

void UIGm::Close() {
  if (const auto open = _inst.lock()) open->close();
  _inst.reset();
}

void UIGm::Toggle() {
  if (!G::UIManager || Player::CheckEmpty()) return; // no player is loaded
  // A disposed window can still be locked while something else owns it, so disposed is checked
  // too. Such a window counts as closed, and the toggle opens a new one.
  const auto open = _inst.lock();
  open && !open->disposed ? Close() : Show();
}

void UIGm::Bind() {
  m_btn = findRect("Btn");
  m_grid = findRect("Grid");
  m_idInput = findInputField("Input1");
  m_countInput = findInputField("Input2");
}

void UIGm::OnAwake() {
  // The shared pointer keeps the fight scene alive as long as the panel holds it, so the fight
  // buttons can use m_fight without a check.
  m_fight = G::SceneManager->GetFightScene();
  m_fight ? AddFightButtons() : AddCityButtons();
}

// Returns the new button so that a caller can change its text later, as BanLevelUp does with
// m_btnLevelUp.
Ref<UIButton> UIGm::AddBtn(std::string_view text, const Handler<>& action) {
  const Ref<UIButton> button = m_btn.clone(m_grid).get<UIButton>();
  button->setText(text);
  button->clicks.set(action);
  return button;
}

// ---- in a battle

void UIGm::AddFightButtons() {
  AddBtn("Exit", [] { G::SceneManager->EnterMaincity(); });
  AddBtn("LevelUp", [this] { m_fight->GmAddLevel(); });
  AddBtn(G::R("无敌"), [this] { AddSkills({kInvincible}, false); });
  // This handler captures nothing, so it doesn't depend on the panel still being open after the
  // five frames.
  AddBtn("RuntimeSkillList", []() -> Task<> {
    BattleEventCenter::RequestRuntimeSkill();
    co_await frames(5); // until the battle has filled the list
    UIDebugRuntimeSkills::Show(DataTransfer::RuntimeSkills);
  });
  AddBtn("RuntimeBuffs", []() -> Task<> {
    BattleEventCenter::RequestRuntimeBuffs();
    co_await frames(5);
    UIDebugRuntimeBuffs::Show(DataTransfer::RuntimeBuffs);
  });
  // The text is empty because the BanLevelUp call below writes it, which needs m_btnLevelUp to be
  // assigned first.
  m_btnLevelUp = AddBtn("", [this] { BanLevelUp(!m_fight->DebugBanLevelUp); });
  BanLevelUp(m_fight->DebugBanLevelUp);
  AddBtn("MissionPass", [this] { m_fight->DoMissionEnd(0, true); });
  AddBtn("MissionFail", [this] { m_fight->DoMissionEnd(0, false); });

  using enum ESkillClassType;
  // The labels count from 1, since i is raised before use. Each handler copies its group, because
  // the array is gone when this method returns.
  const std::vector<int> groups[] = {skillsOf({Bullet}), skillsOf({Range}), skillsOf({Element, Summon})};
  for (int i = 0; const std::vector<int>& group : groups)
    AddBtn(formatText(G::R("技能組{0}"), ++i), [this, group] { AddSkills(group, true); });
  AddBtn(G::R("获得所有技能"),
         [this] { AddSkills(idsOf<SkillSelectDeploy>([](const auto& skill) { return !skill.IsDebris; }), false); });
  AddBtn(G::R("暴力技能"), [this] {
    AddSkills(idsOf<SkillDeploy>([](const auto& skill) { return skill.TargetMethod != ESkillTarget::PrevTarget; }),
              false);
  });
  AddBtn("SkillList", UIDebugSkill::Show);
  AddBtn("Small", [this] { AddMonster(ECreatureType::Small); });
  AddBtn("Elite", [this] { AddMonster(ECreatureType::Elite); });
  AddBtn("Boss", [this] { AddMonster(ECreatureType::Boss); });
}

// The label names what the next click will do, not the present state: while level-ups are banned
// it reads "EnableLevelUp".
void UIGm::BanLevelUp(bool on) {
  m_fight->DebugBanLevelUp = on;
  m_btnLevelUp->setText(on ? "EnableLevelUp" : "DisableLevelUp");
}

// Makes one AddSkill call per pair of hero and skill. Two heroes and five skills give ten calls,
// or five if just the current hero is served.
void UIGm::AddSkills(const std::vector<int>& skills, bool toAllHeroes) const {
  for (const RuntimeChr& hero : m_fight->m_runtime().RuntimeChr)
    for (const int skill : skills)
      if (toAllHeroes || hero.ChrId == m_fight->CurrChrId()) BattleEventCenter::AddSkill(skill, hero.ChrId);
}

void UIGm::AddMonster(ECreatureType type) const {
  // Text that can't be parsed counts as 0, and the check below then drops the request. The second
  // field is read as hit points here, but as a count in AddItem.
  const int id = parseInt(m_idInput->text()).value_or(0);
  const float hitPoints = parseFloat(m_countInput->text()).value_or(0);
  if (id > 0 && hitPoints > 0) BattleEventCenter::AddMonster(id, type, hitPoints);
}

// ---- in the city

void UIGm::AddCityButtons() {
  AddBtn(G::R("刷新"), passAllMissions);
  AddBtn("Test2", [] { FestivalSystem::GetData().boxExp += kTestBoxExp; });
  AddBtn("Test Chip", ChipSystem::GmAddChipAll);
  AddBtn("AddItem", [this] { AddItem(); });
  AddBtn("Clear", resetPlayer);
}

void UIGm::AddItem() const {
  const int id = parseInt(m_idInput->text()).value_or(0), count = parseInt(m_countInput->text()).value_or(0);
  if (id <= 0 || count <= 0) return;
  UIRewardPanel::Show(ItemsSystem::AddItem(EReason::GM, id, count));
}
