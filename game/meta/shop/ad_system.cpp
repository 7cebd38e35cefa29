/*
 * Decides whether a requested ad is refused, skipped, simulated or really shown, and turns the
 * outcome into one result code. The backend is created on first use, after the tracking permission
 * has been handled, and then kept. Preloading and showing both pass through that step, so either
 * may come first. Real ads run in the process scope, apart from the caller, and therefore do their
 * own logging and task counting.
 */
#include "game/meta/shop/ad_system.h"

#include "engine/base/text.h"
#include "game/meta/data/setting.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/shop/no_ads_system.h"
#include "game/services/ad_backend.h"
#include "game/services/idfa_helper.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/player_prompts.h"
#include "game/shell/x_game_setting.h"
#include "game/shell/x_platform.h"

using namespace engine;

bool AdSystem::IsDebugAd() { return !XPlatform::isMobile(); }

// The endless variant covers each ad type. The lite variant covers interstitials without limit,
// but other types only while its allowance lasts.
bool AdSystem::IsNoAds(EAdType type) {
  if (NoAdsSystem::IsNoAdsEndless()) return true;
  return NoAdsSystem::IsNoAdsLite() && (type == EAdType::Interstitial || NoAdsSystem::GetLiteNoAdsLeft() > 0);
}

// ---- choice of the ad network

// Russian players get ads only through the mediation service.
void AdSystem::Init() {
  const bool isRussian = Setting::GetLanguageId() == "ru_RU" || XGameSetting::GetSystemLanguage() == "Russian";
  const bool isTrackingAllowed = IDFAHelper::ATTrackingStatusOK();
  // Refused tracking alone is not enough for mediation; attLevelPlay must be set too. The status
  // has to be settled before this line, which is why TryInit awaits ProcessIDFA first.
  UsingLevelPlay = G::Cfg.levelPlay || isRussian || (!isTrackingAllowed && G::Cfg.attLevelPlay);
  Dbg::Log(formatText("Ad network: {0}", UsingLevelPlay ? "mediation" : "mobile ads"));
  if (UsingLevelPlay) Backend = std::make_shared<LevelPlaySdk>();
  else Backend = std::make_shared<AdSdk>();
}

Task<> AdSystem::TryInit() {
  // With endless ad removal no backend is created, so Backend can still be null after this call.
  if (Backend || NoAdsSystem::IsNoAdsEndless()) co_return;
  // A second call can arrive while the first one waits below. It returns at once instead of
  // creating another backend, so callers have to check Backend afterwards.
  const BusyGuard initing(_initing);
  if (!initing) co_return;
  co_await IDFAHelper::ProcessIDFA();
  Init();
}

Task<> AdSystem::Preload(EAdType type) {
  co_await TryInit();
  if (Backend) Backend->load(type);
}

// Loading continues when the scene that requested it ends.
void AdSystem::PreloadReward() {
  if (!IsDebugAd() && !IsNoAds(EAdType::Rewarded)) Scope::process().start([] { return Preload(EAdType::Rewarded); });
}
void AdSystem::PreloadInter() {
  if (!IsDebugAd() && !IsNoAds(EAdType::Interstitial))
    Scope::process().start([] { return Preload(EAdType::Interstitial); });
}

// ---- showing an ad

Task<EAdBackCode> AdSystem::ShowAd(EAdScene scene, EAdType type) {
  // Comes before the check for ad removal, so the ban also applies to players who would get the
  // reward without an ad.
  if (G::Cfg.banAd) {
    ShowAdTips(type, "广告播放失败...");
    co_return EAdBackCode::Error;
  }
  if (IsNoAds(type)) {
    // Only rewarded ads are counted, because IsNoAds lets lite players skip interstitials without
    // looking at the allowance.
    if (type == EAdType::Rewarded && NoAdsSystem::IsNoAdsLite()) NoAdsSystem::RpcAddLiteAdCount();
    OnWatchedAd(type);
    co_return EAdBackCode::Reward;
  }
  co_return co_await (IsDebugAd() ? OnShowDebugAd(scene, type) : OnShowRealAd(scene, type));
}

Task<EAdBackCode> AdSystem::OnShowDebugAd(EAdScene scene, EAdType type) {
  const bool watched =
      co_await PlayerPrompts::Ask(G::R("Cancel跳过广告，Confirm获取广告奖励"), false, G::R("模拟广告"));
  Dbg::Log(formatText("simulated ad {0}: {1}", enumName(scene), watched ? "seen" : "skipped"));
  // Leaves before OnWatchedAd, so a skipped simulation doesn't advance the player's tasks.
  if (!watched) co_return EAdBackCode::OnSkip;
  OnWatchedAd(type);
  co_return EAdBackCode::Reward;
}

Task<EAdBackCode> AdSystem::OnShowRealAd(EAdScene scene, EAdType type) {
  // The open ad belongs to another request, so a double tap is not rewarded twice.
  if (Backend && Backend->isShowing(type)) co_return EAdBackCode::OnSkip;
  switch (co_await Scope::process().start([&] { return Show(scene, type); })) {
  case EAdEvent::AdPaid: co_return EAdBackCode::Reward;
  case EAdEvent::AdClose: co_return EAdBackCode::OnSkip;
  case EAdEvent::AdLoadError: ShowAdTips(type, "广告还未准备好, 请稍等..."); break;
  case EAdEvent::AdFullScreenContentFailed: ShowAdTips(type, "广告播放失败..."); break;
  }
  co_return EAdBackCode::Error;
}

// Shows the ad to its end, even if the caller stops waiting as RaceInterstitial does.
Task<EAdEvent> AdSystem::Show(EAdScene scene, EAdType type) {
  // This value remains if there is no backend, and the player then reads that the ad is not ready
  // yet.
  EAdEvent outcome = EAdEvent::AdLoadError;
  try {
    co_await TryInit();
    if (Backend) outcome = co_await Backend->show(type);
  } catch (...) {
    Dbg::LogException(std::current_exception());
    // An exception becomes an ordinary playback failure, so callers get Error instead of having to
    // catch it.
    outcome = EAdEvent::AdFullScreenContentFailed;
  }
  // Ads closed early are neither logged nor counted.
  if (outcome == EAdEvent::AdClose) co_return outcome;
  const EAdBackCode result = outcome == EAdEvent::AdPaid ? EAdBackCode::Reward : EAdBackCode::Error;
  Lobby::Logger::LogAd(enumName(scene), enumName(result), UsingLevelPlay);
  // Counted here and not in OnShowRealAd, so that a paid ad counts even if the caller has stopped
  // waiting.
  if (outcome == EAdEvent::AdPaid) OnWatchedAd(type);
  co_return outcome;
}

// Waits for the end of the ad, but not longer than 5 s.
Task<> AdSystem::RaceInterstitial(EAdScene scene) {
  Task<EAdBackCode> ad = ShowAd(scene, EAdType::Interstitial);
  co_await withTimeout(std::move(ad), 5, Clock::Game);
}

void AdSystem::OnWatchedAd(EAdType type) {
  if (type == EAdType::Rewarded) TaskSystem::OnTaskEvent(ETaskCondition::WatchAd, 1);
}

// Reports only failures of rewarded ads, because the player didn't request the others.
void AdSystem::ShowAdTips(EAdType type, std::string_view textId) {
  if (type != EAdType::Rewarded) return;
  // The text is looked up now and stored in the callback, because the characters behind textId may
  // be gone half a second later.
  callLater(0.5f, Clock::Real, [text = G::R(textId)] { PlayerPrompts::ShowMessage(text); });
}
