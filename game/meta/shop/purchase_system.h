// What the store sells: the catalogue of all offers, their prices, and the one way to take one.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/item_struct.h"
#include "game/services/ports.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct Offer {
  std::string productId;
  EOfferKind kind{};
  // Gives it and says what the player got; nothing when it can't be given any more.
  std::function<std::optional<std::vector<ItemStruct>>()> grant;
};

struct PurchaseSystem {
  static constexpr int kRefused = -100; // the store has not sold it, or the player did not want it after all
  // For whoever gets another answer than 1: an error line, unless it is the store's "no", which the player has heard.
  static void LogFailure(std::string_view action, int code);

  static std::vector<Offer> GetOffers(); // the catalogue, as the tables have it
  static std::optional<Offer> GetOffer(std::string_view productId);
  static std::string GetPrice(const std::string& productId); // "???", and an error line, for what is not on offer

  // Buys the offer, gives it and writes it down: 1 with what the player got, or kRefused. Whether he may have it is for
  // the caller to know. It goes on when the caller's window closes. A second tap buys nothing.
  static engine::Task<RpcResult> Buy(std::string productId);
  // Gives what was bought and never given, because the game ended in between: what the player got.
  static engine::Task<std::vector<ItemStruct>> GrantUnfinished();
};
