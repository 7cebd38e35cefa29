/*
 * Shows the achievements with their total progress and lets the player claim rewards one by one or
 * all at once. OnAwake sets up the task list and fills it. A single claim goes through TaskList,
 * which updates its own rows, so only the progress is refreshed here. Claiming everything fills
 * the list again.
 */
#include "game/screens/activities/ui_achievement.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/achievement_system.h"
#include "game/screens/city/city_modules.h"
#include "game/shell/ui_sound.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>

using namespace engine;

WINDOW(UIAchievement, "UI/Lobby/UIAchievement")
CITY_WINDOW(Achievement, UIAchievement::Show)

void UIAchievement::Show() { G::UIManager->ShowWindow<UIAchievement>(UILayer::view); }

void UIAchievement::Bind() {
  m_claimRedDot = findObject("Bottom/BtnClaim/RedPoint");
  m_progressText = findText("TotalBg/Total");
  findButton("Bottom/BtnBack")->clicks.add([this] { close(); });
  findButton("Bottom/BtnClaim")->clicks.add([this] { ClaimAll(); });
}

void UIAchievement::OnAwake() {
  findText("title/txt")->setText(ItemsDeploy::NameOf(static_cast<int>(EModule::Achievement)));
  findButton("Bottom/BtnClaim")->setText(G::R("一键领取"));
  // Init has to precede Refresh, because filling the list uses the grid and options set here.
  m_tasks.Init(findObject("Scroll View/Viewport/Content"),
               {.From = UITaskItem::EFromType::Achievement,
                .Claim = AchievementSystem::RpcGetAchievementRewardOne,
                .Error = "AchievementSystem.RpcGetAchievementRewardOne error, ret:",
                .OnClaimed = [this](const std::vector<ItemStruct>& rewards) {
                  UIRewardPanel::Show(rewards);
                  RefreshProgress();
                }});
  Refresh(true);
  UISound::Play(EUISound::OpenView);
}

void UIAchievement::Refresh(bool showAni) {
  m_tasks.Fill(AchievementSystem::GetAchievementList(), showAni);
  RefreshProgress();
}

void UIAchievement::RefreshProgress() {
  const Records<TaskItemStruct> all = AchievementSystem::GetAchievementList();
  // Counts by `fin` alone and doesn't ask whether the reward was claimed. With 3 of 10
  // achievements at 1 or more, the text shows 3/10.
  const auto doneCount = std::ranges::count_if(all, [](const auto& task) { return task->fin >= 1; });
  m_progressText->setText(formatText(G::R("累计进度:{0}/{1}"), doneCount, all.size()));
  m_claimRedDot->SetActive(AchievementSystem::NeedRedTips());
}

void UIAchievement::ClaimAll() {
  const RpcResult result = AchievementSystem::RpcGetAchievementReward();
  // Any result other than 1 shows this tip and leaves the list as it is.
  if (result.Ret != 1) return UITips::Show(G::R("没有奖励可以领取"));
  UIRewardPanel::Show(result.Rewards);
  // The rows are already on screen, so they are rebuilt without the opening animation.
  Refresh(false);
}
