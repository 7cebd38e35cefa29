/*
 * Runs the window that raises a hero's level for two costs or resets it. OnAwake sets the fixed
 * texts and the figure, then Refresh derives all that depends on the level from HeroSystem and the
 * level table. LevelUp and ResetLevel first make their call to HeroSystem and, if it returns 1,
 * call Refresh again. The displayed attack is kept in m_atk, so that LevelUp can animate from the
 * old value to the new one.
 */
#include "game/screens/city/ui_hero_level_up.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/hero_system.h"
#include "game/screens/city/ui_cost.h"
#include "game/screens/city/ui_hero_level_label.h"
#include "game/shell/battle_tables.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/ui_sound.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/tween_helper.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_star.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

WINDOW(UIHeroLevelUp, "UI/Lobby/UIHeroLevelUp")

namespace {
std::string attackText(float value) { return "+" + UIHelper::toPercent(value); } // same format as on the hero page
} // namespace

void UIHeroLevelUp::Show(int heroItemId) {
  // Only a hero with data can be levelled, so for others no window opens.
  if (HeroSystem::GetHeroData(heroItemId)) G::UIManager->ShowWindow<UIHeroLevelUp>(UILayer::view, heroItemId);
}

void UIHeroLevelUp::Bind() {
  PopupWindow::Bind();
  m_btnOk = findButton("Bg/Bottom/BtnOk");
  m_btnReset = findButton("Bg/BtnReset");
  m_firstCost = bindWidget<UICost>("Bg/Bottom/Currency/A");
  m_secondCost = bindWidget<UICost>("Bg/Bottom/Currency/B");
  m_btnOk->clicks.add([this] { LevelUp(); });
  m_btnReset->clicks.add([this] { ResetLevel(); });
}

void UIHeroLevelUp::OnAwake(int heroItemId) {
  m_heroItemId = heroItemId;
  m_btnOk->setText(G::R("升级"));
  findText("Bg/Top/Text_Title")->setText(ItemsDeploy::GetDeploy(heroItemId)->GetName());
  findUIStar("Bg/Star")->SetStar(HeroSystem::GetStar(heroItemId));
  findText("Bg/Level/Title")->setText(G::R("等级"));
  findText("Bg/Atk/Title")->setText(G::R("攻击"));
  findText("Bg/Mid/Title2")->setText(G::R("达到特定等级激活词条"));
  m_model = UIHelper::CreateHeroModel(heroItemId, findRect("Bg/modelSlot"));
  Refresh();
}

void UIHeroLevelUp::Refresh() {
  const int level = HeroSystem::GetLevel(m_heroItemId);
  // The row of the current level holds the price of the next step. A missing row for level + 1
  // means that the table ends here, and the right-hand values become "/".
  const HeroLevelUpDeploy *row = HeroLevelUpDeploy::GetDeploy(level), *next = HeroLevelUpDeploy::GetDeploy(level + 1);
  m_atk = HeroSystem::GetHeroAtk(m_heroItemId).value;
  const auto nextText = [&](const std::string& text) { return next ? UIColorHelper::AddGreenLabel(text) : "/"; };
  m_btnReset->SetActive(level > 1);
  findText("Bg/Level/Left")->setText(toText(level));
  findText("Bg/Level/Right")->setText(nextText(toText(level + 1)));
  findText("Bg/Atk/Left")->setText(attackText(m_atk));
  findText("Bg/Atk/Right")->setText(nextText(attackText(HeroSystem::GetHeroAtkAfterLevelUp(m_heroItemId))));
  ShowPerks(level);

  // Two limits apply: the end of the table, and the cap from HeroSystem, which more stars can
  // raise. The text below tells the player which one was hit.
  const bool atLimit = !next || level >= HeroSystem::GetMaxLevelLimit(m_heroItemId);
  m_btnOk->SetActive(!atLimit);
  const std::string_view limitText = next ? "已达最大等级, 升星可提升最大等级" : "已达最高";
  findText("Bg/Bottom/Text")->setText(atLimit ? G::R(limitText) : "");
  // At the limit row may be null, so it is read only below it; both costs then get item 0 and
  // count 0.
  m_firstCost->Show(atLimit ? 0 : row->costItemId1, atLimit ? 0 : row->costItemCount1);
  m_secondCost->Show(atLimit ? 0 : row->costItemId2, atLimit ? 0 : row->costItemCount2);
  // The red point sits under the button and thus disappears with it at the limit, whatever CanPay
  // returns there.
  findObject("Bg/Bottom/BtnOk/RedPoint")->SetActive(m_firstCost->CanPay() && m_secondCost->CanPay());
}

void UIHeroLevelUp::ShowPerks(int level) {
  // Rows are rebuilt on each Refresh, so the old ones must be closed first or they would pile up
  // in the list.
  for (const auto& perk : m_perks) perk->close();
  m_perks.clear();
  // With perks at levels 3, 5 and 10 and a hero at level 4, the first is active, the second is
  // marked as next and the third is plainly locked.
  for (const auto& [from, skill] : ItemsDeploy::GetDeploy(m_heroItemId)->GetHeroDeploy()->GetLevelSkills())
    m_perks.push_back(UIHeroLevelLabel::Create(findRect("Bg/Mid/Vert"), skill, from, level < from, from == level + 1));
}

void UIHeroLevelUp::LevelUp() {
  // The second cost is checked only if the first is covered, so at most one shortage is handled
  // per tap.
  if (!m_firstCost->CheckEnough() || !m_secondCost->CheckEnough()) return;
  // Must be saved before Refresh, which overwrites m_atk with the new attack.
  const float before = m_atk;
  if (const int result = HeroSystem::RpcLevelUp(m_heroItemId); result != 1)
    return Dbg::LogError(formatText("HeroSystem.RpcLevelUp error, ret:{0}", result));
  UITips::Show(G::R("升级成功"), 2, true);
  UISound::Play(EUISound::Upgrade);
  UIAniHelper::PlayEffect("RewardEffect", findRect("Bg/effectSlot"));
  // Comes before Celebrate, which takes the end value of its count from m_atk.
  Refresh();
  Celebrate(before);
}

// Lets the figure jump and the attack value count up.
void UIHeroLevelUp::Celebrate(float atkBefore) {
  // In seconds. kJumpTime is also the height of the jump, relative to the figure's size.
  constexpr float kJumpTime = 0.3f, kCountTime = 0.4f;
  // No new jump starts while m_jumpTween is set, so quick upgrades don't stack jumps on a figure
  // that is already displaced.
  if (m_model && !m_jumpTween) m_jumpTween = TweenHelper::DoPunchPosition(m_model, {0, kJumpTime, 0}, kJumpTime, 1, 0);

  const Ref<UIText> atk = findText("Bg/Atk/Left");
  // An earlier count would keep writing its own values to the same label.
  m_countTween.kill();
  // Interpolates linearly: from 0.2 to 0.3, a progress of 0.5 shows 0.25 as a percentage. The end
  // value is copied, so a later change of m_atk doesn't disturb a running count.
  const auto count = [=, now = m_atk](float progress) {
    atk->setText(attackText(atkBefore + (now - atkBefore) * progress));
  };
  m_countTween = play(atk->node, {{.seconds = kCountTime, .step = count}}, {.clock = Clock::Real});
}

Task<> UIHeroLevelUp::ResetLevel() {
  // Holds m_busy until the coroutine ends, so a second tap during the dialog does not open another
  // one.
  const BusyGuard guard(m_busy);
  if (!guard) co_return;
  if (!co_await UIDialog::Show(G::R("将重置英雄为1级, 并返还所有消耗的升级材料, 是否继续?"))) co_return;
  const RpcResult result = HeroSystem::RpcResetLevel(m_heroItemId);
  if (result.Ret != 1) co_return Dbg::LogError(formatText("HeroSystem.RpcResetLevel error, ret:{0}", result.Ret));
  UIRewardPanel::Show(result.Rewards);
  // The window may have been closed during the dialog. The reset and its rewards still go through;
  // only the redraw is dropped.
  if (!disposed) Refresh();
}
