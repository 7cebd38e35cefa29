// Interfaces to third-party services: ads, accounts, games services, reviews, stores, telemetry. Each platform provides
// its own implementations. A port may be null; treat that as a failed call.
//
// A task of a port completes in the wait step of a frame, never inside the call. It may also never complete, so limit
// the wait with withTimeout(). An AdSlot that was destroyed counts as not ready.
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
  std::string error; // error message if there is no value

  explicit operator bool() const { return value.has_value(); }
};

// ---- ads

enum class EAdType : int { Rewarded, Interstitial };
NAMES(EAdType, Rewarded, Interstitial)

struct AdEvent {
  // Rewarded: the player has earned the reward. Paid: reports the revenue of the ad.
  enum class Kind { Opened, Impression, Clicked, Rewarded, Paid, Closed, Failed } kind{};
  double amount = 0; // size of the reward, or revenue in `currency`
  std::string currency, network, format, placement, precision;
  std::string text; // name of the reward, or error message
};
NAMES(AdEvent::Kind, Opened, Impression, Clicked, Rewarded, Paid, Closed, Failed)

// Identifies an ad that AdNetwork::create has returned.
struct AdSlot {
  int id = 0; // 0: no slot
};

struct AdNetwork {
  virtual ~AdNetwork() = default;
  // Initializes the network. Returns the states of its mediation adapters (the SDKs of other ad networks), for the log.
  virtual engine::Task<Result<std::string>> start(std::string key) = 0;
  virtual AdSlot create(EAdType type, const std::string& unitId, std::function<void(const AdEvent&)> onEvent) = 0;
  virtual engine::Task<Result<std::string>> load(AdSlot slot) = 0; // returns the source of the ad, for the log
  virtual bool canShow(AdSlot slot) const = 0;
  virtual bool show(AdSlot slot) = 0; // false: failed, no events follow
  virtual void destroy(AdSlot slot) = 0;
  virtual void setPauseGame(bool) {}                                 // whether the network mutes the game during an ad
  virtual void setPrivacy(const std::string&, const std::string&) {} // name and value of a privacy flag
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
  std::string token, code; // issued by the provider to prove who the player is
  std::string nonce;       // the provider received only its hash
};

struct Accounts {
  virtual ~Accounts() = default;
  virtual engine::Task<std::string> prepare() = 0;   // returns an error message, empty on success
  virtual std::optional<User> current() const = 0;   // the signed-in user, also from an earlier run
  virtual std::string token() const = 0;             // proves the user's identity to the web service
  virtual bool offers(EProvider provider) const = 0; // whether providerLogin can succeed at all
  virtual engine::Task<Result<User>> signInAnonymously() = 0;
  // Lets the player sign in at the provider. The result is the argument for signInWith.
  virtual engine::Task<Result<Credential>> providerLogin(EProvider provider, std::string nonceHash) = 0;
  virtual engine::Task<Result<User>> signInWith(Credential credential) = 0;
  virtual void signOut() = 0; // also cancels a running sign-in
  virtual void update() {}    // called once a frame, for implementations that have to poll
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
  virtual engine::Task<Result<std::string>> signIn() = 0; // returns the player's id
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
  virtual engine::Task<Result<std::string>> request() = 0; // returns the argument for launch()
  virtual void launch(const std::string& info) = 0;
};

// ---- the store

enum class EOfferKind : int { Consumable, NonConsumable }; // saved as numbers in the player's record

struct StorePurchase {
  std::string productId, orderId;
};

// Verifies the receipts of its sales. Handles one purchase at a time and refuses others meanwhile. Unlike with other
// ports, a returned task may already be finished.
struct OfferStore {
  virtual ~OfferStore() = default;
  virtual std::string price(const std::string& productId) const = 0; // formatted for display; empty if unknown
  virtual engine::Task<Result<StorePurchase>> buy(std::string productId, EOfferKind kind) = 0;
  // Call this when the purchased items have been granted and saved. Until then the purchase is in the result of
  // `unfinished`.
  virtual void acknowledge(const StorePurchase& purchase) = 0;
  virtual engine::Task<std::vector<StorePurchase>> unfinished() = 0; // paid, but not acknowledged yet
};

// ---- telemetry

struct Telemetry {
  using Parameters = std::map<std::string, std::string>;

  virtual ~Telemetry() = default;
  virtual void event(std::string_view name) = 0;   // sends an analytics event
  virtual engine::Task<bool> startAppEvents() = 0; // returns whether app events can be sent
  // Sends an event to the social network that advertises the game.
  virtual void appEvent(std::string_view name, std::optional<double> value = {}, const Parameters& parameters = {}) = 0;
  // Reports an error, from any thread. Must not log through Dbg, because Dbg calls this function.
  virtual void report(std::string_view text) = 0;
};

// ---- the ports of this platform

struct Ports {
  static inline std::shared_ptr<AdNetwork> Ads, Mediation; // a single network, and a service for several
  static inline std::shared_ptr<::Accounts> Accounts;
  static inline std::shared_ptr<::GameCentre> GameCentre;
  static inline std::shared_ptr<ReviewFlow> Review;
  static inline std::shared_ptr<OfferStore> Store;
  static inline std::shared_ptr<::Telemetry> Telemetry;

  // Installs the desktop ports: accounts and telemetry that stay on this machine, and a store in which everything is
  // free. Ads, games services and reviews stay null.
  static void OpenDesktop();
};
