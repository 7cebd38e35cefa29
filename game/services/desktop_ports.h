// Desktop implementations of the ports. They send nothing to other machines.
#pragma once

#include "engine/base/fields.h"
#include "game/services/ports.h"

#include <deque>
#include <mutex>

struct StoredAccount {
  std::string guest, uid; // `guest` keeps the guest's uid while the player is signed in with another account
  int provider = -1;      // an EProvider; -1: guest, or signed out
  FIELDS(StoredAccount, guest, uid, provider)
};

// Guest accounts with a random uid. If the settings contain an account name and password, the player can also sign in
// with each provider; the same name and provider give the same uid on every machine.
class LocalAccounts final : public Accounts, public engine::TaskOwner {
public:
  engine::Task<std::string> prepare() override;
  std::optional<User> current() const override;
  std::string token() const override;
  bool offers(EProvider provider) const override;
  engine::Task<Result<User>> signInAnonymously() override;
  engine::Task<Result<Credential>> providerLogin(EProvider provider, std::string nonceHash) override;
  engine::Task<Result<User>> signInWith(Credential credential) override;
  void signOut() override;

private:
  StoredAccount& stored() const;
  static std::string uidOf(EProvider provider); // uid of the account in the settings
  Result<User> setAccount(std::string uid, int provider);

  mutable std::optional<StoredAccount> stored_;
  mutable std::string token_, tokenUid_; // cached token, and the uid that it belongs to
  int signOutCount_ = 0;                 // lets a running sign-in notice a sign-out
};

// A store without payment: every purchase succeeds immediately.
class FreeStore final : public OfferStore {
public:
  std::string price(const std::string& productId) const override;
  engine::Task<Result<StorePurchase>> buy(std::string productId, EOfferKind kind) override;
  void acknowledge(const StorePurchase&) override {}
  engine::Task<std::vector<StorePurchase>> unfinished() override { co_return std::vector<StorePurchase>{}; }
};

// Keeps the last events and error reports in memory, for inspection.
class LocalTelemetry final : public Telemetry {
public:
  struct Entry {
    enum class Kind { Event, AppEvent, Report } kind{};
    std::string text;
    std::optional<double> value;
    Parameters parameters;
  };
  std::vector<Entry> entries() const;

  void event(std::string_view name) override;
  engine::Task<bool> startAppEvents() override;
  void appEvent(std::string_view name, std::optional<double> value, const Parameters& parameters) override;
  void report(std::string_view text) override;

private:
  void addEntry(Entry entry);

  mutable std::mutex mutex_;
  std::deque<Entry> entries_;
};
