// What stands behind the doors on a desktop: nothing that leaves the machine.
#pragma once

#include "engine/base/fields.h"
#include "game/services/ports.h"

#include <deque>
#include <mutex>

struct StoredAccount {
  std::string guest, uid; // the guest's number stays when he signs in elsewhere
  int provider = -1;
  FIELDS(StoredAccount, guest, uid, provider)
};

// A guest by a number of his own. With an account's name and password in the settings he can sign in with each provider
// as well; the same name is the same account on every machine.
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
  static std::string uidOf(EProvider provider);
  Result<User> setAccount(std::string uid, int provider);

  mutable std::optional<StoredAccount> stored_;
  mutable std::string secret_, secretUid_; // made once for each account
  int signOuts_ = 0;
};

// Nothing is charged on a desktop: whoever wants an offer has it at once.
class FreeStore final : public OfferStore {
public:
  std::string price(const std::string& productId) const override;
  engine::Task<Result<StorePurchase>> buy(std::string productId, EOfferKind kind) override;
  void acknowledge(const StorePurchase&) override {}
  engine::Task<std::vector<StorePurchase>> unfinished() override { co_return std::vector<StorePurchase>{}; }
};

// The last events and reports, to look at.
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
