// Purchases in the platform's store: the catalogue of all products, their prices, and the function that buys one.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/item_struct.h"
#include "game/services/ports.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// A product in the catalogue.
struct Offer {
  std::string productId;
  EOfferKind kind{};
  // Grants the product and returns the granted items; nullopt if it can't be granted.
  std::function<std::optional<std::vector<ItemStruct>>()> grant;
};

struct PurchaseSystem {
  static constexpr int kRefused = -100; // the purchase was cancelled or refused
  // Logs a failed call. Skips kRefused, because the player has already been told.
  static void LogFailure(std::string_view action, int code);

  static std::vector<Offer> GetOffers(); // the catalogue, built from the tables
  static std::optional<Offer> GetOffer(std::string_view productId);
  static std::string GetPrice(const std::string& productId); // logs an error and returns "???" for an unknown product

  // Buys the product, grants it and records the order. Returns 1 with the granted items, or kRefused. The caller checks
  // before whether the player may buy it. Continues if the caller's window closes; a second tap buys nothing.
  static engine::Task<RpcResult> Buy(std::string productId);
  // Grants purchases that were paid but not granted, because the game ended in between. Returns the granted items.
  static engine::Task<std::vector<ItemStruct>> GrantUnfinished();
};
