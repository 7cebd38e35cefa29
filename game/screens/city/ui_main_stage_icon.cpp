/*
 * Shows a mission's name, boss, progress, lock and rewards. Create chooses the template by
 * difficulty, and OnAwake only stores the parameters. The content is filled in by Refresh, at the
 * latest when SetModelVisible first shows the icon. Refresh reads the current progress and
 * replaces the model and reward icons, so it can be called again after a change. AnimateProgress
 * only replays the bar.
 */
#include "game/screens/city/ui_main_stage_icon.h"

#include "engine/base/text.h"
#include "engine/draw/atlas.h"
#include "engine/scene/tween.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/sweep_system.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_monster_model.h"
#include "game/ui/widgets/ui_reward_icon.h"

#include <algorithm>
#include <array>
#include <cmath>

using namespace engine;

WINDOW(UIMainStageIcon, "UI/Comps/UIMainStageIcon")
WINDOW(UIMainStageIconHard, "UI/Comps/UIMainStageIconHard")

namespace {

// Returns the background of a mission.
const Picture* backgroundOf(int missionNumber) {
  constexpr std::array kBackgrounds{"market", "garden", "harbour", "attic", "tower"};
  constexpr int kMissionsPerBackground = 4;
  // Missions count from 1, four to a background: 1 to 4 give index 0, 5 gives 4 / 4 = 1, and 20
  // gives 19 / 4 = 4. The clamp keeps later missions on the last background.
  const int index =
      std::clamp((missionNumber - 1) / kMissionsPerBackground, 0, static_cast<int>(kBackgrounds.size()) - 1);
  return findPicture(formatText("Stages/stage-{0}", kBackgrounds[static_cast<std::size_t>(index)]));
}

std::string nameOf(int missionItemId, EDifficult difficult) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(missionItemId);
  // A mission without an item row gets an empty name instead of a null access.
  const std::string name = item ? item->GetName() : "";
  return difficult == EDifficult::Normal ? name
                                         : formatText(G::R("{0}({1})"), name, StageSystem::GetDiffName(difficult));
}

} // namespace

std::shared_ptr<UIMainStageIcon> UIMainStageIcon::Create(Node parent, int missionItemId, EDifficult difficult,
                                                         int lockedBy) {
  if (difficult != EDifficult::Normal)
    return G::UIManager->ShowWidget<UIMainStageIconHard>(parent, missionItemId, difficult, lockedBy);
  return G::UIManager->ShowWidget<UIMainStageIcon>(parent, missionItemId, difficult, lockedBy);
}

void UIMainStageIcon::Bind() {
  m_name = findText("Name");
  m_waveSlider = findSlider("WaveSlider10");
  m_background = findImage("Scene");
  m_bossStatusText = findText("Map/Name");
  m_bossStatusIcon = findImage("Map/fore");
  m_modelSlot = findObject("ModelSlot");
  m_firstRewardTitle = findText("FirstRewardTitle");
  m_firstReward = findObject("FirstReward");
  findObject("Passed")->SetActive(false); // hidden, because the gray boss status marks passed missions
}

void UIMainStageIcon::OnAwake(int missionItemId, EDifficult difficult, int lockedBy) {
  m_missionItemId = missionItemId;
  m_diff = difficult;
  m_lockedBy = lockedBy;
}

void UIMainStageIcon::SetModelVisible(bool visible) {
  // Only the first showing fills the icon, and a direct call of Refresh counts as well. Later
  // calls just toggle the model.
  if (visible && !m_refreshed) Refresh();
  m_modelSlot->SetActive(visible);
}

void UIMainStageIcon::Refresh() {
  m_refreshed = true;
  m_name->setText(nameOf(m_missionItemId, m_diff));
  if (const ItemsDeploy* item = ItemsDeploy::GetDeploy(m_missionItemId))
    m_background->SetSprite(backgroundOf(item->sort));

  const bool passed = StageSystem::CheckPassed(m_missionItemId, m_diff);
  m_waveSlider->set(StageSystem::GetWavePassProgress(m_missionItemId, m_diff));
  m_bossStatusText->setText(G::R(passed ? "已击杀" : "通缉目标"));
  m_bossStatusText->SetGray(passed);
  m_bossStatusIcon->SetGray(passed);
  RefreshMonsterModels(passed);
  // Only unlocked missions show rewards. A locked one shows its unlock condition instead.
  if (m_lockedBy == 0) return RefreshFirstRewards();
  findObject("Locked")->SetActive(true);
  // Shows which mission must be passed: `m_lockedBy` at this difficulty, or at Normal if it is already passed at this
  // one.
  const EDifficult difficulty = StageSystem::CheckPassed(m_lockedBy, m_diff) ? EDifficult::Normal : m_diff;
  findText("Locked/Plate/Text")->setText(formatText(G::R("通过{0}解锁"), nameOf(m_lockedBy, difficulty)));
}

void UIMainStageIcon::AnimateProgress(float delay) {
  constexpr float kSteps = 10, kStepTime = 0.05f;
  const float passProgress = StageSystem::GetWavePassProgress(m_missionItemId, m_diff);
  m_waveSlider->set(0);
  const auto showStep = [=, slider = m_waveSlider](float progress) {
    // Rounds down to tenths while the bar runs, then shows the exact value. With passProgress
    // 0.65, progress 0.5 gives floor(3.25) / 10 = 0.3. Without the special case for 1, the bar
    // would end at 0.6.
    slider->set(progress == 1 ? passProgress : std::floor(progress * passProgress * kSteps) / kSteps);
  };
  // Ends an earlier run, which would otherwise move the same slider.
  killAll(m_waveSlider->node);
  // The duration grows with the progress, so each tenth takes 0.05 s: a progress of 0.65 takes
  // 0.325 s.
  play(m_waveSlider->node,
       {{.start = delay, .seconds = kStepTime * kSteps * passProgress, .ease = {Curve::Linear}, .step = showStep}},
       {.clock = Clock::Real});
}

void UIMainStageIcon::RefreshMonsterModels(bool passed) {
  // Refresh can run repeatedly, so the previous model must go before a new one is put into the
  // slot.
  m_model.destroy();
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(m_missionItemId);
  m_model = UIMonsterModel::Create(item ? UIAttrHelper::GetMissionBossId(item->tableId) : 0, m_modelSlot->node);
  const Ref<UIMonsterModel> model = m_model.get<UIMonsterModel>();
  // If there is no model, the slot simply gets no dead or locked look.
  if (!model) return;
  model->HideShadow(); // the background contains a shadow already
  if (passed) model->SetDead();
  if (m_lockedBy != 0) model->SetLock();
}

// Shows the rewards of the first victory until they are claimed. After that, shows the rewards of a sweep (collected
// without a battle), but only until sweeps are unlocked: then the sweep window shows them.
void UIMainStageIcon::RefreshFirstRewards() {
  // Removes the icons of the previous refresh; otherwise each call would add another set.
  for (const auto& icon : m_rewardIcons) icon->close();
  m_rewardIcons.clear();
  std::vector<ItemStruct> rewards;
  std::string title;
  // The player's claim decides here, not the victory: a passed mission keeps showing its first
  // rewards until they are collected.
  if (!StageSystem::CheckFirstRewardHasGet(m_missionItemId, m_diff)) {
    const MissionRewardDeploy* row = MissionRewardDeploy::GetDeploy(m_missionItemId);
    if (row) rewards = row->GetFirstRewards(m_diff);
    title = "首次过关奖励";
  } else if (!ItemsSystem::hasEnoughItem(EModule::Sweep, 1)) {
    rewards = SweepSystem::GetSweepReward(m_missionItemId, m_diff);
    title = "预计奖励";
  }
  // The title disappears with the rewards. This happens if the mission has no reward row, or if
  // the first rewards are claimed and sweeps are unlocked.
  m_firstRewardTitle->setText(rewards.empty() ? "" : G::R(title));
  for (const ItemStruct& reward : rewards) m_rewardIcons.push_back(UIRewardIcon::Create(m_firstReward->node, reward));
}
