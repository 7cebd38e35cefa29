/*
 * Presents one skill, or one skill standing for a whole series, as a card that starts covered and
 * is turned over later. Both factories pack their input into Args, and OnAwake picks m_dp from it
 * and fills the texts, colours and buttons. DoFlip comes second: it builds the tree and the type
 * labels from the stored m_args and m_dp, then starts the turning animation. Call it once per
 * card, because each call adds labels to the grid and draws the tree again.
 */
#include "game/screens/battle/ui_skill_select_label.h"

#include "game/scenes/scene_fight.h"
#include "game/screens/battle/ui_skill_select_icon.h"
#include "game/screens/battle/ui_skill_select_type.h"
#include "game/screens/battle/ui_skill_tree.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "game/shell/ui_sound.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/ui_ani_helper.h"

using namespace engine;

WINDOW(UISkillSelectLabel, "UI/Battle/UISkillSelectLabel")

namespace {

// Returns the skill that represents a series on its card: the rarest one. If several are equally rare, it is the last
// of them in the skill tree.
const SkillSelectDeploy* representativeOf(const std::vector<int>& series) {
  // Stays null if the list is empty or none of its ids is in the table. OnAwake then stops before
  // it fills the card.
  const SkillSelectDeploy* representative = nullptr;
  int rarity = 0, index = 0;
  for (const int id : series) {
    const SkillSelectDeploy* skill = SkillSelectDeploy::GetDeploy(id);
    if (!skill) continue;
    if (skill->Rarity > rarity) {
      representative = skill;
      rarity = skill->Rarity;
    } else if (skill->Rarity == rarity && skill->Index > index) {
      representative = skill;
      index = skill->Index;
    }
  }
  return representative;
}

} // namespace

std::shared_ptr<UISkillSelectLabel> UISkillSelectLabel::Create(Node parent, const Fight& fight, int skillId, int chrId,
                                                               Handler<> onClick) {
  // `fight` must not be null, since it is read here. The single id becomes a list of one, which
  // OnAwake reads as skills[0].
  const Args args{.skills = {skillId}, .learned = fight->GetChrLearnSkillList(chrId), .onClick = onClick};
  return G::UIManager->ShowWidget<UISkillSelectLabel>(parent, args);
}

std::shared_ptr<UISkillSelectLabel> UISkillSelectLabel::CreateFullMode(Node parent, const std::vector<int>& skillList,
                                                                       Handler<> onClick, bool isAd) {
  // `learned` stays empty here, because ShowTree passes the series itself as the learned skills in
  // full mode.
  const Args args{.skills = skillList, .fullMode = true, .isAd = isAd, .onClick = onClick};
  return G::UIManager->ShowWidget<UISkillSelectLabel>(parent, args);
}

void UISkillSelectLabel::Bind() {
  m_root = findObject("Root");
  m_cover = findObject("Cover");
  m_btnOk = findButton("Root/Top/BtnOk");
  m_btnAd = findButton("Root/Top/UIBtnAd");
  m_name = findText("Root/Top/Name");
  m_desc = findText("Root/Top/Desc");
  m_border = findImage("Root/Border");
  m_bg = findImage("Root/Top/Bg");
  m_typeGrid = findRect("Root/Grid");
  m_icon = bindWidget<UISkillSelectIcon>("Root/Top/UISkillIcon");
  m_tree = bindWidget<UISkillTree>("Root/SkillTree");
}

void UISkillSelectLabel::OnAwake(const Args& args) {
  // Stored because ShowTree needs the skill lists later, when DoFlip runs.
  m_args = args;
  m_cover->SetActive(true);
  m_btnOk->SetActive(!args.isAd);
  m_btnAd->SetActive(args.isAd);
  // Both buttons get the handler, though only one of them is visible, so the callback does not
  // depend on isAd.
  for (const Ref<UIButton>& button : {m_btnOk, m_btnAd}) button->clicks.set(args.onClick);

  // Outside full mode `skills` must not be empty. Create ensures that by passing exactly one id.
  m_dp = args.fullMode ? representativeOf(args.skills) : SkillSelectDeploy::GetDeploy(args.skills[0]);
  // The buttons are set up before this exit, so a card with an unknown skill can still be clicked.
  if (!m_dp) return;
  m_name->setText(G::R(m_dp->name));
  m_desc->setText(args.isAd ? G::R("一次学会整个系列") + "\n" + m_dp->GetDesc() : m_dp->GetDesc());
  m_icon->Refresh(*m_dp);
  m_border->color = UIColorHelper::GetRarityColorFightCS(m_dp->Rarity);
  m_bg->color = UIColorHelper::GetRarityColorBgFightCS(m_dp->Rarity);
}

// Creates the skill tree only now, to spread the work for several cards over several frames.
Task<> UISkillSelectLabel::DoFlip() {
  // DoFlip is an ordinary function and not a coroutine, so the tree, the labels and the sound are
  // handled during the call itself, even before the caller awaits the returned task.
  ShowTree();
  RefreshTypeIcons();
  UISound::Play(EUISound::Scroll);
  return UIAniHelper::doFlipCardX(m_cover->node, m_root->node);
}

void UISkillSelectLabel::ShowTree() {
  if (!m_dp) return;
  // The series is passed as the learned list, so each of its skills is drawn as learned. If it
  // holds both skills of a step, neither is marked as excluded. The representative is highlighted
  // as the offered skill.
  if (m_args.fullMode) return m_tree->Refresh(m_args.skills, m_dp->id, *m_dp, ESkillTreeStyle::FullMode);
  if (!m_dp->IsDebris && !m_dp->IsFull) m_tree->Refresh(m_args.learned, m_dp->id, *m_dp, ESkillTreeStyle::Select);
}

void UISkillSelectLabel::RefreshTypeIcons() {
  const SkillClassDeploy* skillClass = m_dp ? SkillClassDeploy::GetDeploy(m_dp->Class) : nullptr;
  if (!skillClass) return;
  // A class has up to two types. Bullet with None gives one label, Bullet with Element gives two.
  for (const ESkillClassType type : {skillClass->type, skillClass->type2})
    if (type != ESkillClassType::None) UISkillSelectType::Create(m_typeGrid, type, m_dp->Rarity);
}
