// Fakes of third-party services. A test defines how the next calls end: late, with an error or never.
//
//   auto accounts = std::make_shared<ScriptedAccounts>();
//   accounts->nextOutcomes.push_back({.delay = 3, .error = "no network"});
//   Ports::Accounts = accounts;
#pragma once

#include "game/services/ports.h"

#include <deque>
#include <utility>

// How a call ends. Calls without a scripted outcome succeed in the next frame.
struct ScriptedOutcome {
  float delay = 0; // game seconds
  std::string error;
  // The call then stays suspended, and delay and error have no effect.
  bool neverCompletes = false;
};

// Base of the fakes, with one queue of outcomes for all calls of a port. Outcomes are taken in the
// order of the calls, whatever their name: with two entries, a signIn followed by an unlock uses
// the first for signIn and the second for unlock.
class ScriptedPort {
public:
  std::deque<ScriptedOutcome> nextOutcomes;
  std::vector<std::string> calls;

protected:
  // Records the call and waits as long as scripted. Returns the scripted error, empty on success.
  engine::Task<std::string> play(std::string call) {
    // The call is recorded before the first wait, so a test sees it even if it never completes.
    calls.push_back(std::move(call));
    ScriptedOutcome outcome;
    if (!nextOutcomes.empty()) {
      outcome = std::move(nextOutcomes.front());
      nextOutcomes.pop_front();
    }
    if (outcome.neverCompletes) co_await neverCompleted_;
    // A delay of 0 still waits for the next frame, so no answer arrives inside the call itself.
    co_await engine::wait(outcome.delay);
    co_return outcome.error;
  }
  template<class T> engine::Task<Result<T>> answer(std::string call, T value) {
    std::string error = co_await play(std::move(call));
    if (!error.empty()) co_return Result<T>{{}, std::move(error)};
    co_return Result<T>{std::move(value), {}};
  }

private:
  engine::CompletionSource<> neverCompleted_;
};

struct ScriptedAccounts : Accounts, ScriptedPort {
  std::optional<User> user;
  std::string nextUid = "name"; // uid of the next user who signs in with a provider
  std::string nonceHash;        // the hash that was last passed to providerLogin
  Credential credential;        // the credential that was last passed to signInWith

  engine::Task<std::string> prepare() override { return play("prepare"); }
  std::optional<User> current() const override { return user; }
  std::string token() const override { return user ? "token of " + user->uid : ""; }
  bool offers(EProvider) const override { return true; }
  engine::Task<Result<User>> signInAnonymously() override {
    return completeSignIn("signInAnonymously", {.uid = "guest"});
  }
  engine::Task<Result<Credential>> providerLogin(EProvider provider, std::string hash) override {
    nonceHash = std::move(hash);
    // The uid travels as the token: with nextUid "name", signInWith gets a credential with the
    // token "name" and makes it the uid of the new user.
    return answer("providerLogin", Credential{.provider = provider, .token = nextUid});
  }
  engine::Task<Result<User>> signInWith(Credential newCredential) override {
    credential = std::move(newCredential);
    return completeSignIn("signInWith", {credential.token, false, {credential.provider}});
  }
  void signOut() override {
    ++signOuts_;
    user.reset();
  }

private:
  // Sets the user only if nobody signed out during the wait. If signOuts_ was 0 at the start and
  // is 1 when the answer comes, user stays empty, but the caller still gets the successful result.
  engine::Task<Result<User>> completeSignIn(std::string call, User newUser) {
    const int signOuts = signOuts_;
    Result<User> result = co_await answer(std::move(call), std::move(newUser));
    if (result && signOuts == signOuts_) user = result.value;
    co_return result;
  }
  int signOuts_ = 0;
};

// Slots live in a vector and are never removed, so an id keeps its meaning: create appends a slot,
// load marks it as loaded, show uses up the load and one scripted ad, and destroy empties the
// slot.
struct ScriptedAds : AdNetwork, ScriptedPort {
  struct TimedEvent {
    float at = 0; // game seconds after show()
    AdEvent event;
  };
  std::deque<std::vector<TimedEvent>> nextAds; // events of each of the next ads; if empty, no ad can be shown
  // Keys and values that were passed to setPrivacy.
  std::vector<std::pair<std::string, std::string>> privacy;
  bool gamePaused = false, createsSlots = true;

  engine::Task<Result<std::string>> start(std::string) override { return answer("start", std::string("ready")); }
  AdSlot create(EAdType, const std::string& unitId, std::function<void(const AdEvent&)> callback) override {
    calls.push_back("create " + unitId);
    if (!createsSlots) return {};
    slots_.push_back({std::move(callback)});
    // Ids start at 1, as the size after the insertion: the first slot has index 0 and id 1.
    return {static_cast<int>(slots_.size())};
  }
  engine::Task<Result<std::string>> load(AdSlot slot) override {
    Result<std::string> loaded = co_await answer("load", std::string("scripted"));
    // The slot is searched only after the wait, because it may have been destroyed or the vector
    // may have moved. A failed load also resets the flag.
    if (Slot* openSlot = find(slot)) openSlot->loaded = bool(loaded);
    co_return loaded;
  }
  bool canShow(AdSlot slot) const override {
    const Slot* openSlot = find(slot);
    return openSlot && openSlot->loaded && !nextAds.empty();
  }
  bool show(AdSlot slot) override {
    if (!canShow(slot)) return false;
    find(slot)->loaded = false;
    // Each event gets its own coroutine, which owns its data, so the script can be removed right
    // after the loop.
    for (TimedEvent& timed : nextAds.front()) sendLater(slot, std::move(timed));
    nextAds.pop_front();
    return true;
  }
  void destroy(AdSlot slot) override {
    // Without its callback, find no longer returns the slot, so events and loads still on their
    // way are dropped.
    if (Slot* openSlot = find(slot)) *openSlot = {};
  }
  void setPauseGame(bool on) override { gamePaused = on; }
  void setPrivacy(const std::string& key, const std::string& value) override { privacy.emplace_back(key, value); }

private:
  struct Slot {
    std::function<void(const AdEvent&)> callback; // empty after destroy()
    bool loaded = false;
  };
  const Slot* find(AdSlot slot) const {
    // An id of 0 wraps to the largest index and fails the range check below, like an unknown id.
    const auto index = static_cast<std::size_t>(slot.id) - 1;
    return index < slots_.size() && slots_[index].callback ? &slots_[index] : nullptr;
  }
  Slot* find(AdSlot slot) { return const_cast<Slot*>(std::as_const(*this).find(slot)); }
  engine::Task<> sendLater(AdSlot slot, TimedEvent timed) {
    co_await engine::wait(timed.at);
    if (const Slot* openSlot = find(slot)) openSlot->callback(timed.event);
  }
  std::vector<Slot> slots_;
};

struct ScriptedGameCentre : GameCentre, ScriptedPort {
  std::map<std::string, int64_t> leaderboards;
  std::vector<Achievement> unlocked;
  bool isSignedIn = false;

  engine::Task<Result<std::string>> signIn() override {
    Result<std::string> player = co_await answer("signIn", std::string("player"));
    // A failed attempt also ends an earlier sign-in.
    isSignedIn = bool(player);
    co_return player;
  }
  bool signedIn() const override { return isSignedIn; }
  engine::Task<bool> unlock(std::string achievement) override {
    const std::string error = co_await play("unlock");
    if (error.empty()) unlocked.push_back({achievement, true});
    co_return error.empty();
  }
  engine::Task<std::vector<Achievement>> achievements() override {
    const std::string error = co_await play("achievements");
    co_return error.empty() ? unlocked : std::vector<Achievement>();
  }
  engine::Task<bool> submit(std::string board, int64_t score) override {
    const std::string error = co_await play("submit");
    // Keeps the best score: 300 followed by 200 stays 300. A new board starts at 0, so a negative
    // first score is stored as 0.
    if (error.empty()) leaderboards[board] = std::max(leaderboards[board], score);
    co_return error.empty();
  }
  engine::Task<std::optional<Score>> myScore(std::string board) override {
    const std::string error = co_await play("myScore");
    const auto found = leaderboards.find(board);
    if (!error.empty() || found == leaderboards.end()) co_return std::nullopt;
    co_return Score{1, found->second};
  }
  void showBoard(const std::string& board) override { calls.push_back("showBoard " + board); }
};

struct ScriptedReview : ReviewFlow, ScriptedPort {
  engine::Task<Result<std::string>> request() override { return answer("request", std::string("info")); }
  void launch(const std::string& info) override { calls.push_back("launch " + info); }
};

// A store that charges the player immediately, even if its response comes late or never. A purchase stays unfinished
// until the game acknowledges it.
struct ScriptedStore : OfferStore, ScriptedPort {
  std::vector<StorePurchase> unfinishedPurchases;
  std::function<void()> onAcknowledge;

  std::string price(const std::string&) const override { return "1.00"; }
  engine::Task<Result<StorePurchase>> buy(std::string productId, EOfferKind) override {
    const StorePurchase purchase{productId, "order " + std::to_string(++orders_)};
    // The next outcome is only looked at here, and answer takes it from the queue afterwards. The
    // purchase is stored before any wait, so it also exists if the call never completes. Only a
    // scripted error prevents it.
    if (nextOutcomes.empty() || nextOutcomes.front().error.empty()) unfinishedPurchases.push_back(purchase);
    return answer("buy " + productId, purchase);
  }
  void acknowledge(const StorePurchase& purchase) override {
    std::erase_if(unfinishedPurchases, [&](const StorePurchase& known) { return known.orderId == purchase.orderId; });
    if (onAcknowledge) onAcknowledge();
  }
  engine::Task<std::vector<StorePurchase>> unfinished() override {
    // This call ignores the script: it takes no outcome and isn't recorded.
    co_await engine::frames(1);
    co_return unfinishedPurchases;
  }

private:
  int orders_ = 0;
};
