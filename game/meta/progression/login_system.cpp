#include "game/meta/progression/login_system.h"

#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/scene/loop.h"
#include "game/meta/data/cloud_link.h"
#include "game/meta/data/player.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/level_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/player_system.h"
#include "game/meta/progression/power_system.h"
#include "game/services/cloud_sdk.h"
#include "game/services/firebase_tools.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/hook.h"
#include "game/shell/lobby_manager.h"
#include "game/shell/local_storage.h"
#include "game/shell/player_prompts.h"
#include "game/shell/scene_base.h"
#include "game/shell/time_utils.h"
#include "game/shell/x_platform.h"

#include <algorithm>

using namespace engine;

HOOK(FirebaseTools::OnSignedIn, LoginSystem::LinkWithCloud)

namespace {

constexpr int kUnknownSave = 2; // the account has one that this device doesn't know
constexpr float kPatience = 20; // seconds that the player waits for the service

void forgetFight() { Lobby::Fight::SetData(nullptr); }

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

std::unique_ptr<PlayerData> recordIn(const CloudResult& cloud) {
  try {
    if (auto record = cloud.Success ? Player::ParseJson(cloud.Data) : nullptr; record && record->player) return record;
  } catch (const JsonError&) {}
  return nullptr;
}

Meeting compare(const CloudResult& cloud, const PlayerData* there, const CloudLink& link, const PlayerData* here) {
  if (!cloud.Answered) return Meeting::Unclear;
  if (!cloud.Success) return Meeting::Known;
  if (here && link.IsOf(*here) && link.Knows(cloud.Data)) return Meeting::Known;
  if (!there) return Meeting::Unclear;
  return here && here->player && isSame(*here->player, *there->player) ? Meeting::Advanced : Meeting::Other;
}

Task<CloudResult> loadCloud(std::string uid) {
  const auto cloud = co_await withTimeout(CloudSdk::LoadCloud(std::move(uid)), kPatience, Clock::Game);
  co_return cloud.value_or(CloudResult{});
}

// How far he has come in a record, and when he last played in it.
std::string describe(std::string_view textId, const PlayerData& record) {
  int experience = 0;
  for (const auto& item : record.items)
    if (item->itemId == static_cast<int>(EValueType::Exp)) experience = item->ct;
  // Whoever has been offline from the first day on has no other day yet.
  const PlayerStruct& player = *record.player;
  const int64_t last = TimeUtils::IsDated(player.lastLoginTm) ? player.lastLoginTm : player.createTime;
  return formatText(G::R(textId), std::max(1, LevelSystem::GetLevel(experience)),
                    TimeUtils::FormatDate(last, "yyyy-MM-dd"));
}

Task<bool> askForCloudRecord(const PlayerData* here, const PlayerData& there) {
  std::string text = G::R("该账号已有进度，是否覆盖当前本地进度并加载云端存档？") + "\n";
  if (here) text += "\n" + describe("本机进度: 等级{0}, {1}", *here);
  text += "\n" + describe("云端进度: 等级{0}, {1}", there);
  return PlayerPrompts::Ask(text, false, "");
}

// The player says which of the two records counts: 1 when the account may have that of this device, and else 0 or -1 as
// for an upload.
Task<int> choose(const std::string& uid, const std::string& save, const PlayerData& there, Meeting meeting) {
  const auto isHis = [&] { return uid == FirebaseTools::CurrentUid(); };
  const bool take = co_await askForCloudRecord(Player::data(), there);
  if (!isHis()) co_return -1;
  if (take) {
    if (!LoginSystem::TakeCloudRecord(save)) co_return 0;
    LobbyManager::DelayRestart();
    co_return -1;
  }
  if (meeting == Meeting::Other) {
    FirebaseTools::Logout(); // both records stay what they are
    co_return -1;
  }
  // It is the same player, who may want what he has here to count from now on.
  const bool replace =
      co_await PlayerPrompts::Ask(G::R("是否强制将本地存档覆盖至云端存档? 注意: 该操作无法回退!"), false, "");
  if (!isHis()) co_return -1;
  if (replace) CloudLink::Settle(uid, *Player::data(), save);
  else CloudLink::KeepApart(uid, *Player::data());
  co_return replace ? 1 : -1;
}

// Where nobody is interrupted.
bool isInCity() { return SceneBase::Current && SceneBase::Current->sceneName == ScenePath::MainCity; }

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
    Dbg::LogError(formatText("Login Error: {0}", error.what()));
  }
  if (!restored) ReadLocalSaveData();
  OnLoginSuccess();
  m_inited = true;
}

// Neither the record of this device nor its copy can be read, but the player's account may have one.
Task<bool> LoginSystem::ReplaceDamagedRecord() {
  const CloudResult cloud = co_await loadCloud("");
  const auto there = recordIn(cloud);
  if (!there) co_return false;
  GameInit::HideBg(true);
  const bool take = co_await askForCloudRecord(nullptr, *there);
  GameInit::HideBg(false);
  if (!take) co_return false;
  LocalStorage::SetAside(G::SAVE_PLAYER);
  co_return TakeCloudRecord(cloud.Data);
}

void LoginSystem::ReadLocalSaveData() {
  if (!Player::data()) {
    Player::m_data = PlayerSystem::Create();
    const DeviceInfo& facts = device().info;
    Lobby::Logger::LogReg(facts.model, facts.gpuMemory, facts.system, facts.gpu, facts.memory, facts.language);
    forgetFight();
  }
  Player::Save(false);
}

Task<> LoginSystem::TryReadCloudData(std::string uid) {
  const CloudResult cloud = co_await loadCloud(std::move(uid));
  if (!cloud.Success || !TakeCloudRecord(cloud.Data)) ReadLocalSaveData();
}

bool LoginSystem::TakeCloudRecord(const std::string& text) {
  try {
    if (!Player::FromCloud(text)) return false;
  } catch (const JsonError& error) {
    Dbg::LogError(formatText("The account's record can't be read: {0} ({1} bytes)", error.what(), text.size()));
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

void LoginSystem::Dispose() { m_inited = m_toldRefusal = false; }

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
  const BusyGuard syncing(m_isSyncing);
  const bool failed = !KeepsApart() && co_await SyncDataToCloud(false) == 0;
  m_lastSyncTime = Loop::time();
  // Whatever else has failed may work the next time.
  if (!failed || CloudSdk::LastAnswer != CloudSdk::Answer::Refusal || std::exchange(m_toldRefusal, true)) co_return;
  co_await until(isInCity);
  TellFailure();
}

void LoginSystem::TellFailure() {
  switch (CloudSdk::LastAnswer) {
  case CloudSdk::Answer::None: return FirebaseTools::ReportFailure();
  case CloudSdk::Answer::Refusal: return PlayerPrompts::ShowMessage(G::R("密码未被接受, 进度只保存在这台设备上"));
  case CloudSdk::Answer::Other: return PlayerPrompts::ShowMessage(G::R("读取云端存档失败"));
  }
}

bool LoginSystem::KeepsApart() {
  const CloudLink link = CloudLink::Read(FirebaseTools::CurrentUid());
  return link.apart && Player::data() && link.IsOf(*Player::data());
}

Task<int> LoginSystem::SyncDataToCloud(bool anyway) {
  const PlayerData* data = Player::data();
  if (!data) {
    Dbg::LogError("SyncDataToCloud error, player data is null");
    co_return 0;
  }
  if (!CloudSdk::IsCloudActive()) co_return -1;
  const std::string uid = FirebaseTools::CurrentUid();
  int result = CloudLink::Read(uid).IsOf(*data) ? co_await Send(uid, anyway) : kUnknownSave;
  if (result == kUnknownSave) {
    result = co_await SettleWithCloud();
    if (result == 1) result = co_await Send(uid, anyway);
  }
  if (result == 0) Dbg::LogWarning("The account did not take the player's record; it is on this device alone");
  co_return result == kUnknownSave ? 0 : result;
}

Task<int> LoginSystem::Send(std::string uid, bool anyway) {
  Player::Flush(); // what goes there is here, too
  const std::string save = toJson(*Player::data()), known = anyway ? "" : CloudLink::Read(uid).Known();
  CloudLink::Sending(uid, save);
  const int result = co_await CloudSdk::SaveCloudDataAsync(save, XPlatform::GetDeviceId(), known);
  if (result == 1) CloudLink::Arrived(uid, save);
  co_return uid == FirebaseTools::CurrentUid() ? result : -1; // else another account has its own questions
}

Task<int> LoginSystem::SettleWithCloud() {
  const std::string uid = FirebaseTools::CurrentUid();
  const auto isHis = [&] { return uid == FirebaseTools::CurrentUid(); };
  co_await until([&] { return !isHis() || (!m_isSettling && isInCity()); });
  const BusyGuard settling(m_isSettling);
  if (!settling || !isHis() || KeepsApart()) co_return -1;
  const CloudResult cloud = co_await loadCloud(uid);
  co_await until([&] { return !isHis() || isInCity(); }); // he may have begun a battle meanwhile
  if (!isHis()) co_return -1;
  const auto there = recordIn(cloud);
  const Meeting meeting = compare(cloud, there.get(), CloudLink::Read(uid), Player::data());
  if (meeting == Meeting::Unclear) co_return 0;
  if (meeting == Meeting::Known) {
    CloudLink::Settle(uid, *Player::data(), cloud.Data);
    co_return 1;
  }
  co_return co_await choose(uid, cloud.Data, *there, meeting);
}

Task<bool> LoginSystem::LinkWithCloud() {
  const BusyGuard syncing(m_isSyncing); // nothing goes there by itself meanwhile
  const std::string uid = FirebaseTools::CurrentUid();
  if (KeepsApart()) CloudLink::Settle(uid, *Player::data()); // whoever signs in anew is asked anew
  const int settled = co_await SettleWithCloud();
  if (settled == 0 && uid == FirebaseTools::CurrentUid()) {
    TellFailure();
    FirebaseTools::Logout();
  }
  if (settled == 1) co_await withTimeout(SyncDataToCloud(false), kPatience, Clock::Game); // else a later one brings it
  co_return FirebaseTools::IsLinked();
}
