// The two ways to be rid of ads, a little or for good, as the shop's page and a window of their own show them.
#pragma once

#include "engine/async/task.h"
#include "engine/scene/node.h"

#include <string_view>

struct NoAdsOffers {
  // `blocks` holds "Lite" and "Endless".
  static void Fill(engine::Node blocks, std::string_view liteTitle, std::string_view endlessTitle);
  // Whether he has it now. He is told.
  static engine::Task<bool> BuyLite();
  static engine::Task<bool> BuyEndless();
};
