/*
 * Provides accounts, store and telemetry on the local machine and installs them as ports in
 * OpenDesktop. The account state is one StoredAccount, read on first use by stored() and written
 * by setAccount, through which sign-ins and sign-outs pass. The uid of a provider account comes
 * from the account name in the settings, and its token from the password and that uid. Purchases
 * succeed without payment, and telemetry goes to a bounded list behind a mutex.
 */
#include "game/services/desktop_ports.h"

#include "engine/base/codecs.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "game/shell/app_settings.h"
#include "game/shell/g.h"
#include "game/shell/local_storage.h"

using namespace engine;

namespace {

constexpr std::string_view kStorageKey = "accounts";
constexpr std::size_t kUidLength = 28, kOrderIdLength = 24, kMaxTelemetryEntries = 200;

} // namespace

void Ports::OpenDesktop() {
  Accounts = std::make_shared<LocalAccounts>();
  Store = std::make_shared<FreeStore>();
  Telemetry = std::make_shared<LocalTelemetry>();
}

StoredAccount& LocalAccounts::stored() const {
  if (!stored_) {
    // Starts from the defaults, so without stored data the player is signed out and has no guest
    // uid yet.
    stored_.emplace();
    LocalStorage::Read(kStorageKey, [&](const std::string& text) {
      return guarded("the accounts of this machine", [&] { stored_ = fromJson<StoredAccount>(text); });
    });
    // Signs out if the settings now contain another account name, because their password belongs to the new account.
    const bool signedIn = stored_->provider >= 0;
    if (signedIn && stored_->uid != uidOf(static_cast<EProvider>(stored_->provider)))
      stored_->uid.clear(), stored_->provider = -1;
  }
  return *stored_;
}

std::string LocalAccounts::uidOf(EProvider provider) {
  // The cut to 28 characters gives the same length as a guest's uid, which is 14 random bytes
  // written as 28 hex digits.
  return sha256(formatText("{0}:{1}", enumName(provider), AppSettings::Get().accountName)).substr(0, kUidLength);
}

Result<User> LocalAccounts::setAccount(std::string uid, int provider) {
  stored().uid = std::move(uid);
  stored().provider = provider;
  LocalStorage::Put(kStorageKey, toJson(stored()));
  return {current(), {}};
}

Task<std::string> LocalAccounts::prepare() {
  co_await frames(1);
  token(); // computes the slow password hash during the start, where the delay isn't noticed
  co_return "";
}

std::optional<User> LocalAccounts::current() const {
  const StoredAccount& stored = this->stored();
  // An empty uid means signed out. A uid with provider -1 is a guest, who is anonymous and gets an
  // empty provider list.
  if (stored.uid.empty()) return std::nullopt;
  User user{.uid = stored.uid, .anonymous = stored.provider < 0};
  if (!user.anonymous) user.providers.push_back(static_cast<EProvider>(stored.provider));
  return user;
}

std::string LocalAccounts::token() const {
  const std::string& password = AppSettings::Get().accountPassword;
  if (stored().provider < 0 || password.empty()) return "";
  // The uid goes into the hash, so a cached token is valid for that uid alone and is computed
  // again after a change of account.
  if (tokenUid_ != stored().uid) {
    token_ = hashPassword(password, stored().uid);
    tokenUid_ = stored().uid;
  }
  return token_;
}

bool LocalAccounts::offers(EProvider) const {
  const AppSettings& settings = AppSettings::Get();
  return !settings.accountName.empty() && !settings.accountPassword.empty();
}

Task<Result<User>> LocalAccounts::signInAnonymously() {
  // Remembers the count across the wait: if signOut raises it from 0 to 1 during that frame, the
  // sign-in gives up instead of undoing the sign-out.
  const int signOutCount = signOutCount_;
  co_await frames(1);
  if (signOutCount != signOutCount_) co_return Result<User>{{}, "signed out"};
  // Created once and left alone by signOut, so a returning guest gets the same uid and with it the
  // same account.
  if (stored().guest.empty()) stored().guest = hex(randomBytes(kUidLength / 2));
  co_return setAccount(stored().guest, -1);
}

Task<Result<Credential>> LocalAccounts::providerLogin(EProvider provider, std::string) {
  co_await frames(1);
  if (!offers(provider)) co_return Result<Credential>{{}, "not available"};
  co_return Result<Credential>{Credential{provider, AppSettings::Get().accountName, ""}, {}};
}

Task<Result<User>> LocalAccounts::signInWith(Credential credential) {
  const int signOutCount = signOutCount_;
  co_await frames(1);
  if (signOutCount != signOutCount_) co_return Result<User>{{}, "signed out"};
  // Only the provider is taken from the credential; uidOf reads the account name from the
  // settings.
  co_return setAccount(uidOf(credential.provider), static_cast<int>(credential.provider));
}

void LocalAccounts::signOut() {
  ++signOutCount_;
  setAccount("", -1);
}

std::string FreeStore::price(const std::string& productId) const {
  const auto& prices = AppSettings::Get().prices;
  const auto found = prices.find(productId);
  return G::R(found == prices.end() ? "免费" : found->second);
}

Task<Result<StorePurchase>> FreeStore::buy(std::string productId, EOfferKind) {
  // Each purchase gets a new random order id, 12 bytes as 24 hex digits, even for a product bought
  // before.
  co_return Result<StorePurchase>{StorePurchase{std::move(productId), hex(randomBytes(kOrderIdLength / 2))}, {}};
}

std::vector<LocalTelemetry::Entry> LocalTelemetry::entries() const {
  const std::lock_guard lock(mutex_);
  // Returns a copy, so the caller can read it after the lock is released while other threads add
  // entries.
  return {entries_.begin(), entries_.end()};
}

void LocalTelemetry::addEntry(Entry entry) {
  const std::lock_guard lock(mutex_);
  entries_.push_back(std::move(entry));
  // Entry 201 pushes out the oldest one.
  if (entries_.size() > kMaxTelemetryEntries) entries_.pop_front();
}

void LocalTelemetry::event(std::string_view name) {
  log(Log::Info, formatText("event {0}", name));
  addEntry({Entry::Kind::Event, std::string(name), {}, {}});
}
Task<bool> LocalTelemetry::startAppEvents() {
  co_await frames(1);
  co_return true;
}
void LocalTelemetry::appEvent(std::string_view name, std::optional<double> value, const Parameters& parameters) {
  log(Log::Info, formatText("event {0}", name));
  addEntry({Entry::Kind::AppEvent, std::string(name), value, parameters});
}
void LocalTelemetry::report(std::string_view text) { addEntry({Entry::Kind::Report, std::string(text), {}, {}}); }
