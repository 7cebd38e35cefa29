// The doors to services of other companies: ads, accounts, games services, reviews, stores, telemetry. A phone brings
// its own version of each; a door that is null leads nowhere, and whoever finds it so goes on as after a failure.
//
// An answer comes once, in the frame's wait step and never inside the call, or it never comes: callers limit their
// waiting with within(). Names in what a port tells are plain values; a slot that has gone answers "not ready".
#pragma once

#include "engine/async/task.h"
#include "engine/base/fields.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

template<class T> struct Result {
  std::optional<T> value;
  std::string error; // why there is none

  explicit operator bool() const { return value.has_value(); }
};

// ---- ads

enum class EAdType : int { Rewarded, Interstitial };
NAMES(EAdType, Rewarded, Interstitial)

struct AdEvent {
  enum class Kind { Opened, Impression, Clicked, Rewarded, Paid, Closed, Failed } kind{};
  double amount = 0; // of the reward, or of the money in units of the currency
  std::string currency, network, format, placement, precision;
  std::string text; // the kind of reward, or what failed
};
NAMES(AdEvent::Kind, Opened, Impression, Clicked, Rewarded, Paid, Closed, Failed)

struct AdSlot {
  int id = 0; // 0: none
};

struct AdNetwork {
  virtual ~AdNetwork() = default;
  virtual engine::Task<Result<std::string>> start(std::string key) = 0; // the adapters and their states, for the log
  virtual AdSlot create(EAdType type, const std::string& unitId, std::function<void(const AdEvent&)> on) = 0;
  virtual engine::Task<Result<std::string>> load(AdSlot slot) = 0; // where the ad comes from, for the log
  virtual bool canShow(AdSlot slot) const = 0;
  virtual bool show(AdSlot slot) = 0; // false: no event will come of it
  virtual void destroy(AdSlot slot) = 0;
  virtual void setPauseGame(bool) {}
  virtual void setPrivacy(const std::string&, const std::string&) {}
};

// ---- accounts

enum class EProvider : int { Google, Facebook, Apple };
NAMES(EProvider, Google, Facebook, Apple)

struct User {
  std::string uid;
  bool anonymous = true;
  std::vector<EProvider> providers;
};

struct Credential {
  EProvider provider{};
  std::string token, code;
  std::string nonce; // whose hash went to the provider
};

struct Accounts {
  virtual ~Accounts() = default;
  virtual engine::Task<std::string> prepare() = 0;   // an empty text, or what stands in the way
  virtual std::optional<User> current() const = 0;   // also from an earlier run
  virtual std::string token() const = 0;             // proves to the web service who the user is
  virtual bool offers(EProvider provider) const = 0; // whether providerLogin can succeed at all
  virtual engine::Task<Result<User>> signInAnonymously() = 0;
  virtual engine::Task<Result<Credential>> providerLogin(EProvider provider, std::string nonceHash) = 0;
  virtual engine::Task<Result<User>> signInWith(Credential credential) = 0;
  virtual void signOut() = 0; // of a sign-in that is still running, too
  virtual void update() {}    // once a frame, for those who answer only when they are asked
};

// ---- games services

struct GameCentre {
  struct Achievement {
    std::string id;
    bool done = false;
  };
  struct Score {
    int rank = 0;
    int64_t value = 0;
  };

  virtual ~GameCentre() = default;
  virtual engine::Task<Result<std::string>> signIn() = 0; // the player's id there
  virtual bool signedIn() const = 0;
  virtual engine::Task<bool> unlock(std::string achievement) = 0;
  virtual engine::Task<std::vector<Achievement>> achievements() = 0;
  virtual engine::Task<bool> submit(std::string board, int64_t score) = 0;
  virtual engine::Task<std::optional<Score>> myScore(std::string board) = 0;
  virtual void showBoard(const std::string& board) = 0;
};

// ---- reviews

struct ReviewFlow {
  virtual ~ReviewFlow() = default;
  virtual engine::Task<Result<std::string>> request() = 0; // what launch needs
  virtual void launch(const std::string& info) = 0;
};

// ---- the store

enum class EOfferKind : int { Consumable, NonConsumable }; // the player's record holds these numbers

struct StorePurchase {
  std::string productId, orderId;
};

// It checks the receipts of what it sells and sells one thing at a time: whoever asks meanwhile is refused. Unlike the
// other doors it may answer inside the call.
struct OfferStore {
  virtual ~OfferStore() = default;
  virtual std::string price(const std::string& productId) const = 0; // as the player reads it; empty: unknown
  virtual engine::Task<Result<StorePurchase>> buy(std::string productId, EOfferKind kind) = 0;
  // The player has what he bought, and it is on the disk. What nobody acknowledges is unfinished.
  virtual void acknowledge(const StorePurchase& purchase) = 0;
  virtual engine::Task<std::vector<StorePurchase>> unfinished() = 0;
};

// ---- telemetry

struct Telemetry {
  using Parameters = std::map<std::string, std::string>;

  virtual ~Telemetry() = default;
  virtual void event(std::string_view name) = 0;
  virtual engine::Task<bool> startAppEvents() = 0; // whether there will be any
  virtual void appEvent(std::string_view name, std::optional<double> value = {}, const Parameters& parameters = {}) = 0;
  // A fault, from any thread. It writes no line through Dbg, which calls it.
  virtual void report(std::string_view text) = 0;
};

// ----

struct Ports {
  static inline std::shared_ptr<AdNetwork> Ads, Mediation;
  static inline std::shared_ptr<::Accounts> Accounts;
  static inline std::shared_ptr<::GameCentre> GameCentre;
  static inline std::shared_ptr<ReviewFlow> Review;
  static inline std::shared_ptr<OfferStore> Store;
  static inline std::shared_ptr<::Telemetry> Telemetry;

  // Accounts that live on this machine, a store in which everything is free, and telemetry that never leaves it; no
  // ads, games services or reviews.
  static void OpenDesktop();
};
