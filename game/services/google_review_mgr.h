// The store's own window for a rating, over the game.
#pragma once

#include <functional>

struct GoogleReviewMgr {
  // Whether it came up. A newer request takes the place of one that is still under way, which answers no more.
  static void Review(std::function<void(bool)> callback);
};
