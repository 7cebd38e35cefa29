#include "game/meta/progression/login_system.h"

#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/scene/loop.h"
#include "game/meta/data/cloud_link.h"
#include "game/meta/data/player.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/player_system.h"
#include "game/meta/progression/power_system.h"
#include "game/services/cloud_sdk.h"
#include "game/services/firebase_tools.h"
#include "game/shell/busy.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/lobby_manager.h"
#include "game/shell/local_storage.h"
#include "game/shell/speech.h"
#include "game/shell/x_platform.h"

#include <algorithm>

using namespace engine;

[[maybe_unused]] static const bool known = (FirebaseTools::SignedIn = LoginSystem::LinkWithCloud, true);

namespace {

constexpr float kPatience = 10; // seconds that the player waits for the service

void forgetFight() {
  Lobby::Fight::SetData(nullptr);
  FightTemp::SetData(nullptr);
}

// What the account's save is to the record of this device.
enum class Meeting {
  Unclear,  // the service can't be asked, or nobody can read the save
  Known,    // there is none, or one that this record has grown from
  Advanced, // the same player has played on elsewhere
  Other,    // another beginning
};

bool isSame(const PlayerStruct& one, const PlayerStruct& other) {
  return one.createTime == other.createTime && one.id == other.id;
}

Meeting compare(const CloudResult& cloud, const CloudLink& link, const PlayerData* here) {
  if (!cloud.Answered) return Meeting::Unclear;
  if (!cloud.Success) return Meeting::Known;
  if (here && link.IsOf(*here) && link.Knows(cloud.Data)) return Meeting::Known;
  try {
    const auto there = Player::ParseJson(cloud.Data);
    if (!there || !there->player) return Meeting::Unclear;
    return here && here->player && isSame(*here->player, *there->player) ? Meeting::Advanced : Meeting::Other;
  } catch (const JsonError&) {
    return Meeting::Unclear;
  }
}

Task<bool> askForCloudRecord() {
  return Speech::Ask(G::R("该账号已有进度，是否覆盖当前本地进度并加载云端存档？"), false, "");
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
  if (compare(cloud, {}, nullptr) != Meeting::Other) co_return false;
  GameInit::HideBg(true);
  const bool take = co_await askForCloudRecord();
  GameInit::HideBg(false);
  if (!take) co_return false;
  LocalStorage::SetAside(G::SAVE_PLAYER);
  co_return TakeCloudRecord(cloud.Data);
}

void LoginSystem::ReadLocalSaveData() {
  if (!Player::data()) {
    Player::m_data = PlayerSystem::Create();
    const Facts& facts = device().facts;
    Lobby::Logger::LogReg(facts.model, facts.gpuMemory, facts.system, facts.gpu, facts.memory, facts.language);
    forgetFight();
  }
  Player::Save(false);
}

Task<> LoginSystem::TryReadCloudData(std::string uid) {
  const CloudResult cloud = co_await CloudSdk::LoadCloud(std::move(uid));
  if (!cloud.Success || !TakeCloudRecord(cloud.Data)) ReadLocalSaveData();
}

bool LoginSystem::TakeCloudRecord(const std::string& text) {
  try {
    if (!Player::FromCloud(text)) return false;
  } catch (const JsonError& error) {
    Dbg::LogError(compose("The account's record can't be read: {0} ({1} bytes)", error.what(), text.size()));
    return false;
  }
  PlayerSystem::LoginFixData(); // the lobby's windows may be open still
  forgetFight();                // it belongs to the record that was here
  Player::Save(false);
  Player::Flush();
  CloudLink::Settle(FirebaseTools::CurrentUid(), *Player::m_data, text);
  return true;
}

void LoginSystem::OnLoginSuccess() {
  PlayerSystem::LoginFixData();
  PowerSystem::RefreshPower();
  Lobby::Logger::LoginLog("login");
}

void LoginSystem::Dispose() {
  m_inited = false;
  m_keptApart.clear();
}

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
  const Busy syncing(m_isSyncing);
  if (!m_keptApart.empty() && m_keptApart == FirebaseTools::CurrentUid()) co_return;
  co_await SyncDataToCloud(false);
  m_lastSyncTime = Loop::time();
}

Task<int> LoginSystem::SyncDataToCloud(bool anyway) {
  const PlayerData* data = Player::data();
  if (!data) {
    Dbg::LogError("SyncDataToCloud error, player data is null");
    co_return 0;
  }
  if (!CloudSdk::IsCloudActive()) co_return -1;
  const std::string uid = FirebaseTools::CurrentUid();
  if (!CloudLink::Read(uid).IsOf(*data)) {
    if (const int settled = co_await SettleWithCloud(); settled != 1) co_return settled;
  }
  Player::Flush(); // what goes there is here, too
  const std::string save = toJson(*Player::data()), known = anyway ? "" : CloudLink::Read(uid).Known();
  CloudLink::Sending(uid, save);
  const int result = co_await CloudSdk::SaveCloudDataAsync(save, XPlatform::GetDeviceId(), known);
  if (result == 0) Dbg::LogWarning("The account did not take the player's record; it is on this device alone");
  if (result == 2) co_return std::min(co_await SettleWithCloud(), 0);
  if (result != 1) co_return result;
  CloudLink::Arrived(uid, save);
  if (anyway) m_keptApart.clear();
  co_return 1;
}

Task<int> LoginSystem::SettleWithCloud() {
  const std::string uid = FirebaseTools::CurrentUid();
  const auto cloud = co_await within(CloudSdk::LoadCloud(uid), kPatience, Clock::Game);
  if (!cloud || uid != FirebaseTools::CurrentUid()) co_return 0;
  const Meeting meeting = compare(*cloud, CloudLink::Read(uid), Player::data());
  if (meeting == Meeting::Unclear) co_return 0;
  if (meeting == Meeting::Known) {
    CloudLink::Settle(uid, *Player::data(), cloud->Data);
    co_return 1;
  }
  const bool take = co_await askForCloudRecord();
  if (uid != FirebaseTools::CurrentUid()) co_return 0;
  if (take) {
    if (!TakeCloudRecord(cloud->Data)) co_return 0;
    LobbyManager::DelayRestart();
  } else if (meeting == Meeting::Other) {
    FirebaseTools::Logout(); // both records stay what they are
  } else {
    CloudLink::Settle(uid, *Player::data());
    m_keptApart = uid; // until he takes his record there by hand
  }
  co_return -1;
}

Task<bool> LoginSystem::LinkWithCloud() {
  const Busy syncing(m_isSyncing); // nothing goes there by itself meanwhile
  const int settled = co_await SettleWithCloud();
  if (settled == 0) FirebaseTools::Logout();
  if (settled == 1) co_await within(SyncDataToCloud(false), kPatience, Clock::Game); // else a later one brings it
  co_return FirebaseTools::IsLinked();
}
