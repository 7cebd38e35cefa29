#include "game/meta/data/login_system.h"

#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/scene/loop.h"
#include "game/meta/data/player.h"
#include "game/meta/data/player_system.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/power_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/services/cloud_sdk.h"
#include "game/services/firebase_tools.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/game_main.h"
#include "game/shell/local_storage.h"
#include "game/shell/x_platform.h"
#include "game/ui/widgets/ui_dialog.h"

using namespace engine;

namespace {

// There while nobody knows whether the player's account holds another record than the one that has been begun here.
// Until then nothing goes there by itself, also after a restart.
constexpr std::string_view kUnseen = "cloud_unseen";

void forgetFight() {
  Lobby::Fight::SetData(nullptr);
  FightTemp::SetData(nullptr);
}

bool takeCloudRecord(const std::string& text) {
  try {
    if (!Player::FromCloud(text)) return false;
  } catch (const JsonError& error) {
    Dbg::LogError(compose("The account's record can't be read: {0} ({1} bytes)", error.what(), text.size()));
    return false;
  }
  PlayerSystem::LoginFixData(); // the lobby's windows may be open still
  forgetFight();                // it belongs to the record that was here
  // Until it is written, a new start finds the record that was here, and that one must not take its place there.
  Player::Save(false);
  Player::Flush();
  LocalStorage::Put(kUnseen, "", {.after = std::string(G::SAVE_PLAYER)});
  return true;
}

// Whether the account's record is of another player than this one; nothing when that can't be said.
std::optional<bool> isOther(const CloudResult& cloud, const PlayerData* here) {
  if (!cloud.Answered) return std::nullopt;
  if (!cloud.Success) return false;
  try {
    const auto other = Player::ParseJson(cloud.Data);
    if (!other || !other->player) return std::nullopt;
    return !here || !here->player || other->player->createTime != here->player->createTime;
  } catch (const JsonError&) {
    return std::nullopt;
  }
}

bool isDamaged() {
  try {
    Player::data();
    return false;
  } catch (const std::exception&) {
    return true;
  }
}

} // namespace

// ---- the login

Task<> LoginSystem::DoLogin() {
  if (m_inited) co_return;
  bool restored = false;
  try {
    if (FirebaseTools::HasLocalUserCache()) {
      const std::string id = co_await FirebaseTools::SilentLogin();
      const bool linked = !id.empty() && FirebaseTools::IsLinked();
      if (linked && isDamaged()) {
        restored = co_await ReplaceDamagedRecord();
      } else if (linked && !Player::data()) {
        co_await TryReadCloudData("");
        restored = true;
      }
    }
  } catch (const std::exception& error) {
    Dbg::LogError(compose("Login Error: {0}", error.what()));
  }
  if (!restored) ReadLocalSaveData();
  OnLoginSuccess();
  m_inited = true;
}

// Neither the record of this device nor its copy can be read, but the player's account may have one.
Task<bool> LoginSystem::ReplaceDamagedRecord() {
  const CloudResult cloud = co_await CloudSdk::LoadCloud("");
  if (!isOther(cloud, nullptr).value_or(false)) co_return false;
  GameInit::HideBg(true);
  const bool take = co_await UIDialog::Show(G::R("该账号已有进度，是否覆盖当前本地进度并加载云端存档？"));
  GameInit::HideBg(false);
  if (!take) co_return false;
  LocalStorage::SetAside(G::SAVE_PLAYER);
  co_return takeCloudRecord(cloud.Data);
}

void LoginSystem::ReadLocalSaveData() {
  if (!Player::data()) {
    Player::m_data = PlayerSystem::Create();
    forgetFight();
    // The mark first: without it the new record would pass for the account's own.
    LocalStorage::Put(kUnseen, "1");
    LocalStorage::Put(G::SAVE_PLAYER, toJson(*Player::m_data), {.after = std::string(kUnseen)});
  }
  Player::Save(false);
}

Task<> LoginSystem::TryReadCloudData(std::string uid) {
  const CloudResult cloud = co_await CloudSdk::LoadCloud(std::move(uid));
  if (cloud.Success && takeCloudRecord(cloud.Data)) co_return;
  ReadLocalSaveData();
  if (cloud.Answered && !cloud.Success) LocalStorage::Remove(kUnseen); // there is none
}

void LoginSystem::OnLoginSuccess() {
  PlayerSystem::LoginFixData();
  PowerSystem::RefreshPower();
  PurchaseSystem::GrantUnfinished();
}

void LoginSystem::Dispose() { m_inited = false; }

// ---- to the account

void LoginSystem::SyncDataToCloudWait() {
  if (m_bToCloud || m_isSyncing) return;
  m_bToCloud = Loop::time() - m_lastSyncTime >= SYNC_CD;
}

void LoginSystem::Update(float) {
  if (!m_inited || !m_bToCloud || m_isSyncing) return;
  m_bToCloud = false;
  DoWaitSync();
}

Task<> LoginSystem::DoWaitSync() {
  struct Syncing { // also when the lobby ends meanwhile
    Syncing() { m_isSyncing = true; }
    ~Syncing() { m_isSyncing = false; }
  } syncing;
  if (CloudSdk::IsCloudActive() && LocalStorage::Contains(kUnseen) && !co_await SettleWithCloud()) co_return;
  co_await SyncDataToCloud();
  m_lastSyncTime = Loop::time();
}

// Before the first upload of a record that was begun here: the account may hold another one, of the same player.
Task<bool> LoginSystem::SettleWithCloud() {
  const CloudResult cloud = co_await CloudSdk::LoadCloud("");
  m_lastSyncTime = Loop::time();
  const std::optional<bool> other = isOther(cloud, Player::data());
  if (!other) co_return false;
  if (*other) {
    const bool take = co_await UIDialog::Show(G::R("该账号已有进度，是否覆盖当前本地进度并加载云端存档？"));
    if (take && takeCloudRecord(cloud.Data)) LobbyManager::DelayRestart();
    if (!take) FirebaseTools::Logout(); // both records stay what they are
    co_return false;
  }
  LocalStorage::Remove(kUnseen);
  co_return true;
}

Task<int> LoginSystem::SyncDataToCloud() {
  const PlayerData* data = Player::data();
  if (!data) {
    Dbg::LogError("SyncDataToCloud error, player data is null");
    co_return 0;
  }
  const int result = co_await CloudSdk::SaveCloudDataAsync(toJson(*data), XPlatform::GetDeviceId());
  if (result == 0) Dbg::LogWarning("The account did not take the player's record; it is on this device alone");
  if (result == 1) LocalStorage::Remove(kUnseen);
  co_return result;
}
