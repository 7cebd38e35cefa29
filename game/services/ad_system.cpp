/*
 * Decides what a request for an ad yields: an error while ads are banned, an immediate reward for
 * a player without ads, otherwise the answer to a question. The ban is checked first, so it also
 * applies to players without ads. Rewarded ads count for the WatchAd task on both rewarding paths.
 */
#include "game/services/ad_system.h"

#include "game/meta/progression/task_system.h"
#include "game/meta/shop/no_ads_system.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

// The variable exists for its initializer, which installs the hook during static initialization;
// the comma expression then yields true.
[[maybe_unused]] static const bool known = (
    UIScreens::NoRewardedAds = [] { return AdSystem::IsNoAds(EAdType::Rewarded); }, true);

namespace {

// Where there are no ads, a question stands for them.
Task<EAdBackCode> simulate(EAdScene scene, EAdType type) {
  const bool seen = co_await UIDialog::Show(G::R("Cancel跳过广告，Confirm获取广告奖励"), false, G::R("模拟广告"));
  Dbg::Log("simulated ad " + std::string(enumName(scene)) + (seen ? ": seen" : ": skipped"));
  if (!seen) co_return EAdBackCode::OnSkip;
  if (type == EAdType::Rewarded) TaskSystem::OnTaskEvent(ETaskCondition::WatchAd, 1, 0, 0);
  co_return EAdBackCode::Reward;
}

} // namespace

bool AdSystem::IsNoAds(EAdType type) {
  if (NoAdsSystem::IsNoAdsEndless()) return true;
  // The lite variant removes interstitials without limit, but rewarded ads only while some of its
  // allowance is left; after that the player gets the question again.
  return NoAdsSystem::IsNoAdsLite() && (type == EAdType::Interstitial || NoAdsSystem::GetLiteNoAdsLeft() > 0);
}

Task<EAdBackCode> AdSystem::ShowAd(EAdScene scene, EAdType type) {
  if (G::Cfg.banAd) {
    UITips::Show(G::R("广告播放失败..."));
    co_return EAdBackCode::Error;
  }
  if (IsNoAds(type)) {
    if (type == EAdType::Interstitial) co_return EAdBackCode::Reward;
    if (NoAdsSystem::IsNoAdsLite()) NoAdsSystem::RpcAddLiteAdCount();
    TaskSystem::OnTaskEvent(ETaskCondition::WatchAd, 1);
    co_return EAdBackCode::Reward;
  }
  co_return co_await simulate(scene, type);
}

Task<> AdSystem::RaceInterstitial(EAdScene scene) {
  Task<EAdBackCode> ad = ShowAd(scene, EAdType::Interstitial);
  // The answer is dropped, so the caller goes on the same way whether the ad was seen, skipped or
  // cut off after 5 seconds.
  co_await within(std::move(ad), 5, Clock::Game);
}

// The question that stands for an ad needs no loading.
void AdSystem::PreloadReward() {}
void AdSystem::PreloadInter() {}
