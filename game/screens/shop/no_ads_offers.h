// The two offers to remove ads: "Lite" for some of them, "Endless" for all. Used by the shop page and by a window.
#pragma once

#include "engine/async/task.h"
#include "engine/scene/node.h"

#include <string_view>

struct NoAdsOffers {
  // `panels` is a node with the children "Lite" and "Endless".
  static void Fill(engine::Node panels, std::string_view liteTitle, std::string_view endlessTitle);
  // Buy an offer and show the result. Return whether the purchase succeeded.
  static engine::Task<bool> BuyLite();
  static engine::Task<bool> BuyEndless();
};
