/*
 * Waits for a rewarded ad while the window's input is blocked, then reports whether the reward may
 * be given.
 */
#include "game/screens/battle/watch_ad.h"

using namespace engine;

Task<bool> WatchAd(UIObject& window, EAdScene scene) {
  // Keeps the window in memory during the wait, because `disposed` is read afterwards. Declared
  // before the lock, so it is released after it.
  const auto keepAlive = window.shared_from_this();
  const InputLock lock(window);
  const EAdBackCode code = co_await AdSystem::ShowAd(scene, EAdType::Rewarded);
  co_return code == EAdBackCode::Reward && !window.disposed;
}
