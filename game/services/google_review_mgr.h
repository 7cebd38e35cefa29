// Opens the store's rating window over the game.
#pragma once

#include <functional>

struct GoogleReviewMgr {
  // Passes to the callback whether the window was opened. A new request cancels a running one, whose callback is then
  // never called.
  static void Review(std::function<void(bool)> callback);
};
