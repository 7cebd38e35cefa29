/*
 * Pauses the battle and shows what the hero has: skill classes, attributes, chips and star skills.
 * Show opens one window at a time, OnAwake takes the pause and starts ShowHero, and OnDispose
 * releases the pause. The helpers at the top turn tables and the attribute cache into plain lists,
 * which ShowHero feeds to the grids one after another. Exit asks for confirmation if the battle is
 * not won, logs the exit by challenge type and then ends the mission.
 */
#include "game/screens/battle/ui_pause.h"

#include "engine/base/text.h"
#include "game/combat/hero/statuses.h"
#include "game/combat/presentation/fight.h"
#include "game/combat/world/battle.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/stage_system.h"
#include "game/scenes/scene_fight.h"
#include "game/screens/activities/ui_setting.h"
#include "game/screens/battle/ui_attr_label.h"
#include "game/screens/battle/ui_skill_tree_label.h"
#include "game/screens/city/ui_hero_star_label.h"
#include "game/shell/battle_tables.h"
#include "game/shell/busy_guard.h"
#include "game/shell/g.h"
#include "game/shell/pause_helper.h"
#include "game/shell/ui_sound.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_chip_icon.h"
#include "game/ui/widgets/ui_dialog.h"

#include <algorithm>

using namespace engine;

WINDOW(UIPause, "UI/Battle/UIPause")

namespace {

// One row of an attribute grid, with both texts translated and formatted already.
struct AttributeText {
  std::string name, value;
};
// The two attribute lists, each in the order in which its rows are added.
struct StatSheet {
  std::vector<AttributeText> damage, others;
};

// Asks the running battle whether the local player can cause this status. Rows about fire, curse
// and ice depend on it, so they stay hidden for a hero who can't use them.
bool canInflict(Combat::EBuffId status) {
  World& battle = Combat::BattleWorld();
  return Combat::CanInflict(battle, Combat::LocalPlayer(battle), status);
}

// Returns the hero's attributes. Optional ones without a value are left out.
StatSheet statSheetOf(const AttrCache& hero) {
  const auto shortNumber = [](float value) { return UIHelper::doTransNumTo_K_M(value); };
  const auto seconds = [](float value) { return formatText(G::R("{0}秒"), UIHelper::formatFloat(value)); };
  const auto percent = [](float value) { return UIHelper::toPercent(value); };
  StatSheet sheet;
  // The name is a translation key. It is looked up here, so callers pass the untranslated text.
  const auto addDamage = [&](std::string_view name, std::string value) {
    sheet.damage.push_back({G::R(name), std::move(value)});
  };
  const auto addOther = [&](std::string_view name, std::string value) {
    sheet.others.push_back({G::R(name), std::move(value)});
  };

  addDamage("枪械伤害", shortNumber(hero.Gun));
  addDamage("元素伤害", shortNumber(hero.Element));
  addDamage("区域伤害", shortNumber(hero.Range));
  // Each summon has its own damage row, named after its monster. One without a table row is left
  // out, because there is no name to show.
  for (const auto& [monster, value] : hero.Summons)
    if (const MonsterDeploy* summon = MonsterDeploy::GetDeploy(monster)) addDamage(summon->Name, shortNumber(value));
  // Shows the damage and the interval in one value, separated by a slash.
  if (canInflict(Combat::EBuffId::Fire))
    addDamage("燃烧伤害", shortNumber(hero.FireDamage) + "/" + seconds(hero.FireInterval));
  if (canInflict(Combat::EBuffId::Curse)) addDamage("病毒爆发伤害", shortNumber(hero.CurseDamage));
  // Chance and damage of a critical hit belong together: with a chance of 0, the damage would say
  // nothing, so both rows are dropped.
  if (hero.GunCrit > 0) {
    addDamage("枪械暴击率", percent(hero.GunCrit));
    addDamage("枪械暴击伤害", percent(hero.GunCritDmg));
  }
  if (hero.SummonCrit > 0) {
    addDamage("部署物过载几率", percent(hero.SummonCrit));
    addDamage("部署物过载伤害", percent(hero.SummonCritDmg));
  }

  // The first five rows are added even if their value is 0. The ones after them need a status the
  // hero can inflict or a value above 0.
  addOther("当前射速", formatText(G::R("{0}/秒"), UIHelper::formatFloat(hero.ShootRate)));
  addOther("换弹时间", seconds(hero.ReloadTime));
  addOther("视野范围", UIHelper::formatFloat(hero.ViewRange));
  addOther("移动速度", UIHelper::formatFloat(hero.MoveSpeed));
  addOther("拾取范围", UIHelper::formatFloat(hero.PickRange));
  if (canInflict(Combat::EBuffId::Ice)) addOther("冻结时间", seconds(hero.IceTime));
  if (hero.SplitCount > 0) addOther("子弹分裂", "+" + toText(hero.SplitCount));
  if (hero.PeneCount > 0) addOther("子弹穿透", "+" + toText(hero.PeneCount));
  if (hero.BounceCount > 0) addOther("子弹弹射", "+" + toText(hero.BounceCount));
  if (hero.GoldFactor > 0) addOther("金币获取", "+" + percent(hero.GoldFactor));
  if (hero.SummonAtkSpeed > 0) addOther("部署物攻速", "+" + percent(hero.SummonAtkSpeed));
  return sheet;
}

struct SkillInfo { // a skill class of which the hero has learned skills
  int ClassId = 0;
  int SkillId = 0; // first learned skill of the class
  // number of learned skills of the class
  int UseCount = 0;
};

// Returns the classes of the learned skills, those with the most skills first.
std::vector<SkillInfo> classesOf(const std::vector<int>& learned) {
  std::vector<SkillInfo> classes;
  for (const int id : learned) {
    const SkillSelectDeploy* skill = SkillSelectDeploy::GetDeploy(id);
    // Skills without a table row or without a positive class belong to no tree, so they aren't
    // counted.
    if (!skill || skill->Class <= 0) continue;
    const auto existing = std::ranges::find(classes, skill->Class, &SkillInfo::ClassId);
    // A known class only gets a higher count, and its SkillId stays that of the skill found first.
    // For example, skills A of class 3, then B and C of class 5, give {3, A, 1} and {5, B, 2}.
    if (existing != classes.end()) ++existing->UseCount;
    else classes.push_back({skill->Class, id, 1});
  }
  // Sorts by count, highest first, so class 5 of that example moves ahead of class 3. The sort is
  // stable: classes with equal counts keep the order in which the hero learned their first skill.
  std::ranges::stable_sort(classes, std::ranges::greater(), &SkillInfo::UseCount);
  return classes;
}

struct StarSkill { // a skill that one of the hero's stars gives him
  int id = 0, star = 0;
};

// Collects the skills of the stars the hero has reached, from star 1 up to and including his
// current star. The list is empty if the hero has no item or no character row.
std::vector<StarSkill> starSkillsOf(int chrId) {
  const ItemsDeploy* item = ItemsDeploy::GetDeployByTableId(EItemCategory::Hero, chrId);
  const CharacterDeploy* hero = item ? item->GetHeroDeploy() : nullptr;
  std::vector<StarSkill> skills;
  // Testing `hero` first also protects `item->id`, since `hero` can be set only if `item` is.
  for (int star = 1; hero && star <= HeroSystem::GetStar(item->id); ++star) {
    const HeroSkillDeploy* skill = HeroSkillDeploy::GetDeploy(hero->GetStarSkill(star));
    // A star may give no skill. A hero with 3 stars whose second star has none yields entries for
    // stars 1 and 3, so the star number must be stored and can't be taken from the position in the
    // list.
    if (skill && skill->SkillId > 0) skills.push_back({skill->id, star});
  }
  return skills;
}

// Writes the "exit" log entry that fits the challenge type. Each special mode returns from its
// case, so only an ordinary mission reaches the calls below the switch.
void logExit(SceneFight& fight) {
  using Lobby::Logger;
  const int level = fight.Difficult(), sec = fight.SpendTime(), fps = Combat::Fight::GetFps();
  const int hero = fight.HeroItemId(), gun = fight.GunItemId();
  const std::vector<int>& skills = fight.GetChrLearnSkillList(fight.CurrChrId());
  switch (fight.ChallengeType()) {
  case EChallengeType::Gold: return Logger::LogFarmGold("exit", level, sec, false, fps, hero, gun, skills);
  case EChallengeType::Book: return Logger::LogFarmBook("exit", level, sec, false, fps, hero, gun, skills);
  // Slime logs the number of kills in place of the level. Daily and Endless below also replace it,
  // with the daily box and the current endless stage.
  case EChallengeType::Slime: return Logger::LogSlime("exit", fight.m_runtime().Kills, sec, fps, hero, gun, skills);
  case EChallengeType::Expedition:
    return Logger::LogExpedition("exit", level, sec, false, fps, hero, gun, fight.GetLogCurrWeakNess(), skills);
  case EChallengeType::Daily:
    return Logger::LogDailyMission("exit", fight.m_runtime().DailyBox, sec, fps, hero, gun, skills);
  case EChallengeType::Endless:
    return Logger::LogEndless("exit", EndlessSystem::GetData().curr, sec, fps, hero, gun, skills);
  case EChallengeType::None: break;
  }
  Logger::LogMission("exit", fight.MissionId(), level, sec, false, fps, hero, gun, skills);
  // Logs a second entry, in addition to the mission's, as long as PassFirst() is false.
  if (!StageSystem::PassFirst()) Logger::LogFirstFight("exit", 0, fps, hero, gun, skills);
}

} // namespace

void UIPause::Show(const std::shared_ptr<SceneFight>& fight, bool hideExit) {
  const bool tooLate = fight->ended() && !hideExit; // the battle has ended, and the result window is about to open
  // The weak pointer expires when the window is gone, which allows the next one to open. With
  // `hideExit` the window opens even after the battle has ended.
  if (inst.expired() && !tooLate) inst = G::UIManager->ShowWindow<UIPause>(UILayer::viewTop, fight, hideExit);
}

void UIPause::Bind() {
  findButton("BtnOk")->clicks.set([this] { close(); });
  findButton("BtnBack")->clicks.set([this] { return Exit(); });
  findButton("BtnSetting")->clicks.set([] { UISetting::Show(true); });
}

void UIPause::OnAwake(const std::shared_ptr<SceneFight>& fight, bool hideExit) {
  PauseHelper::Pause("BattlePause");
  // Kept as a weak pointer, so an open window doesn't keep the scene alive. Exit has to lock it
  // before use.
  m_sceneFight = fight;
  findObject("BtnBack")->SetActive(!hideExit);
  findObject("BtnSetting")->SetActive(!hideExit);
  findObject("UIBackGround")->SetActive(hideExit);
  if (hideExit) findText("Title/Text")->setText(G::R("属性"));
  // Centres the button, because the exit button beside it is hidden.
  if (const Node okButton = findRect("BtnOk"); hideExit)
    okButton.setAnchoredPosition({0, okButton.anchoredPosition().y});
  // The task isn't awaited, so the lists can go on filling after OnAwake has returned.
  ShowHero(fight);
  UISound::Play(EUISound::OpenView);
}

void UIPause::OnDispose() { PauseHelper::UnPause("BattlePause"); }

// ---- skills and attributes, from top to bottom

Task<> UIPause::ShowHero(std::shared_ptr<SceneFight> fight) {
  // Passed for every list except the skill trees, which use the default options.
  constexpr ListFillOptions kWithoutAnimation{.animatedCount = 0};
  const auto findList = [this](const std::string& name) { return findObject("Scroll View/Viewport/Content/" + name); };
  // These lists are local copies. They must stay valid and unchanged while the coroutine waits
  // between the grids.
  const std::vector<int> learned = fight->GetChrLearnSkillList(fight->CurrChrId()), chips = fight->curChrChips();
  const std::vector<SkillInfo> classes = classesOf(learned);
  const std::vector<StarSkill> starSkills = starSkillsOf(fight->CurrChrId());
  const StatSheet sheet = statSheetOf(DataTransfer::AttrCache);
  // Hides the heading of a section that would be empty. The attribute grids need no such check,
  // because some of their rows are always there.
  findList("TopSkill")->SetActive(!classes.empty());
  findList("TopChip")->SetActive(!chips.empty());
  findList("TopHero")->SetActive(!starSkills.empty());

  const Ref<UIElement> treeGrid = findList("GridSkill"), damageGrid = findList("AttrGrid"),
                       otherGrid = findList("AttrGrid2"), chipGrid = findList("GridChip"),
                       heroGrid = findList("GridHero");
  // Builds the row factory for one grid. The inner lambda holds its own copy of the grid
  // reference, so it can be used after makeRow has returned.
  const auto makeRow = [](Ref<UIElement> grid) {
    return [grid](const AttributeText& value) { return UIAttrLabel::Create(grid->node, value.name, value.value); };
  };
  // Each Fill is awaited before the next begins, so the sections appear from top to bottom.
  co_await m_skillTrees.Fill(treeGrid, classes, [=](const SkillInfo& info) {
    return UISkillTreeLabel::Create(treeGrid->node, learned, info.ClassId, info.SkillId, false);
  });
  co_await m_attrLabels.Fill(damageGrid, sheet.damage, makeRow(damageGrid), kWithoutAnimation);
  co_await m_otherAttrLabels.Fill(otherGrid, sheet.others, makeRow(otherGrid), kWithoutAnimation);
  co_await m_chipLabels.Fill(
      chipGrid, chips, [=](int id) { return UIChipLabel::Create(chipGrid->node, id); }, kWithoutAnimation);
  co_await m_heroLabels.Fill(
      heroGrid, starSkills,
      [=](const StarSkill& skill) { return UIHeroStarLabel::Create(heroGrid->node, skill.id, skill.star, false); },
      kWithoutAnimation);
}

// ---- leaving the battle

Task<> UIPause::Exit() {
  // Marks the exit as in progress until the coroutine ends. Another press while the dialog is open
  // gets a guard that tests false and returns, so there is never a second dialog or a second log
  // entry.
  const BusyGuard guard(m_asking);
  if (!guard) co_return;
  const auto fight = m_sceneFight.lock();
  // The scene may be gone already, and then there is no battle to leave.
  if (!fight) co_return;
  if (!fight->won()) { // after a victory, the player loses nothing
    // The window can be disposed while the dialog waits for an answer. In that case, as after a
    // refusal, nothing is logged and the mission goes on.
    if (!co_await UIDialog::Show(G::R("退出会失去当前进度和奖励, 是否继续?")) || disposed) co_return;
    logExit(*fight);
  }
  close();
  // The local shared pointer keeps the scene alive for this call, even though the window has been
  // closed.
  fight->DoMissionEnd(0, false);
}
