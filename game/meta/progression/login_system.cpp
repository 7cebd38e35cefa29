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

constexpr int kUnknownSave = 2; // result of an upload: the account has a save that this device doesn't know
constexpr float kTimeout = 20;  // seconds to wait for the service

void clearSavedFight() { Lobby::Fight::SetData(nullptr); }

// How the account's save is related to the local record.
enum class SaveRelation {
  Unknown,     // the service doesn't answer, or the save can't be read
  Replaceable, // no save, or an earlier state of the local record
  Diverged,    // the same player, who has continued on another device
  Unrelated,   // a record that was created separately
};

bool isSamePlayer(const PlayerStruct& one, const PlayerStruct& other) {
  return one.createTime == other.createTime && one.id == other.id;
}

std::unique_ptr<PlayerData> parseRecord(const CloudResult& cloud) {
  try {
    if (auto record = cloud.Success ? Player::ParseJson(cloud.Data) : nullptr; record && record->player) return record;
  } catch (const JsonError&) {}
  return nullptr;
}

SaveRelation compareSaves(const CloudResult& cloud, const PlayerData* cloudRecord, const CloudLink& link,
                          const PlayerData* localRecord) {
  if (!cloud.Answered) return SaveRelation::Unknown;
  if (!cloud.Success) return SaveRelation::Replaceable;
  if (localRecord && link.BelongsTo(*localRecord) && link.IsKnownSave(cloud.Data)) return SaveRelation::Replaceable;
  if (!cloudRecord) return SaveRelation::Unknown;
  return localRecord && localRecord->player && isSamePlayer(*localRecord->player, *cloudRecord->player)
             ? SaveRelation::Diverged
             : SaveRelation::Unrelated;
}

Task<CloudResult> loadCloud(std::string uid) {
  const auto cloud = co_await withTimeout(CloudSdk::LoadCloud(std::move(uid)), kTimeout, Clock::Game);
  co_return cloud.value_or(CloudResult{});
}

// Describes a record to the player: its level, and when it was last played.
std::string describeRecord(std::string_view textId, const PlayerData& record) {
  int experience = 0;
  for (const auto& item : record.items)
    if (item->itemId == static_cast<int>(EValueType::Exp)) experience = item->ct;
  // lastLoginTm is not a valid time if the device has always been offline.
  const PlayerStruct& player = *record.player;
  const int64_t last = TimeUtils::IsKnownTime(player.lastLoginTm) ? player.lastLoginTm : player.createTime;
  return formatText(G::R(textId), std::max(1, LevelSystem::GetLevel(experience)),
                    TimeUtils::FormatDate(last, "yyyy-MM-dd"));
}

Task<bool> askToLoadCloudRecord(const PlayerData* localRecord, const PlayerData& cloudRecord) {
  std::string text = G::R("该账号已有进度，是否覆盖当前本地进度并加载云端存档？") + "\n";
  if (localRecord) text += "\n" + describeRecord("本机进度: 等级{0}, {1}", *localRecord);
  text += "\n" + describeRecord("云端进度: 等级{0}, {1}", cloudRecord);
  return PlayerPrompts::Ask(text, false, "");
}

// Lets the player choose between the local record and the account's save. Returns 1: the local record may replace the
// save, 0: the save can't be read, -1: the save must not be replaced.
Task<int> chooseRecord(const std::string& uid, const std::string& save, const PlayerData& cloudRecord,
                       SaveRelation relation) {
  const auto isSameUser = [&] { return uid == FirebaseTools::CurrentUid(); };
  const bool useCloudRecord = co_await askToLoadCloudRecord(Player::data(), cloudRecord);
  if (!isSameUser()) co_return -1;
  if (useCloudRecord) {
    if (!LoginSystem::ReplaceWithCloudRecord(save)) co_return 0;
    LobbyManager::DelayRestart();
    co_return -1;
  }
  if (relation == SaveRelation::Unrelated) {
    FirebaseTools::Logout(); // both records stay unchanged
    co_return -1;
  }
  // Both records belong to the same player, who may want to overwrite the account's save.
  const bool replace =
      co_await PlayerPrompts::Ask(G::R("是否强制将本地存档覆盖至云端存档? 注意: 该操作无法回退!"), false, "");
  if (!isSameUser()) co_return -1;
  if (replace) CloudLink::Bind(uid, *Player::data(), save);
  else CloudLink::DisableAutoSync(uid, *Player::data());
  co_return replace ? 1 : -1;
}

// Returns whether the player is in the main city, where a question can't interrupt a battle.
bool isInCity() { return SceneBase::Current && SceneBase::Current->sceneName == ScenePath::MainCity; }

bool isLocalRecordDamaged() {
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
      if (linked && isLocalRecordDamaged()) {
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

// Called if the local record and its backup can't be read. Offers to load the save of the player's account.
Task<bool> LoginSystem::ReplaceDamagedRecord() {
  const CloudResult cloud = co_await loadCloud("");
  const auto cloudRecord = parseRecord(cloud);
  if (!cloudRecord) co_return false;
  GameInit::HideBg(true);
  const bool useCloudRecord = co_await askToLoadCloudRecord(nullptr, *cloudRecord);
  GameInit::HideBg(false);
  if (!useCloudRecord) co_return false;
  LocalStorage::RenameDamagedFile(G::SAVE_PLAYER);
  co_return ReplaceWithCloudRecord(cloud.Data);
}

void LoginSystem::ReadLocalSaveData() {
  if (!Player::data()) {
    Player::m_data = PlayerSystem::Create();
    const DeviceInfo& info = device().info;
    Lobby::Logger::LogReg(info.model, info.gpuMemory, info.system, info.gpu, info.memory, info.language);
    clearSavedFight();
  }
  Player::Save(false);
}

Task<> LoginSystem::TryReadCloudData(std::string uid) {
  const CloudResult cloud = co_await loadCloud(std::move(uid));
  if (!cloud.Success || !ReplaceWithCloudRecord(cloud.Data)) ReadLocalSaveData();
}

bool LoginSystem::ReplaceWithCloudRecord(const std::string& text) {
  try {
    if (!Player::FromCloud(text)) return false;
  } catch (const JsonError& error) {
    Dbg::LogError(formatText("The account's record can't be read: {0} ({1} bytes)", error.what(), text.size()));
    return false;
  }
  PlayerSystem::LoginFixData(); // open windows of the lobby need a complete record
  clearSavedFight();            // the saved fight belongs to the replaced record
  Player::Save(false);
  Player::Flush();
  CloudLink::Bind(FirebaseTools::CurrentUid(), *Player::m_data, text);
  return true;
}

void LoginSystem::OnLoginSuccess() {
  PlayerSystem::LoginFixData();
  PowerSystem::RefreshPower();
  Lobby::Logger::LoginLog("login");
}

void LoginSystem::Dispose() { m_inited = m_refusalReported = false; }

// ---- uploads

// Requests an automatic upload, unless the last one was less than SYNC_CD seconds ago.
void LoginSystem::SyncDataToCloudWait() {
  if (m_bToCloud || m_isSyncing) return;
  m_bToCloud = Loop::time() - m_lastSyncTime >= SYNC_CD;
}

void LoginSystem::Update(float) {
  if (!m_inited || !m_bToCloud || m_isSyncing) return;
  m_bToCloud = false;
  DoWaitSync();
}

// Runs an automatic upload.
Task<> LoginSystem::DoWaitSync() {
  const BusyGuard syncing(m_isSyncing);
  const bool failed = !IsAutoSyncDisabled() && co_await SyncDataToCloud(false) == 0;
  m_lastSyncTime = Loop::time();
  // Reports only a rejected password, and only once. Other failures are often temporary.
  if (!failed || CloudSdk::LastAnswer != CloudSdk::Answer::Refusal || std::exchange(m_refusalReported, true)) co_return;
  co_await until(isInCity);
  ReportSyncFailure();
}

void LoginSystem::ReportSyncFailure() {
  switch (CloudSdk::LastAnswer) {
  case CloudSdk::Answer::None: return FirebaseTools::ReportFailure();
  case CloudSdk::Answer::Refusal: return PlayerPrompts::ShowMessage(G::R("密码未被接受, 进度只保存在这台设备上"));
  case CloudSdk::Answer::Other: return PlayerPrompts::ShowMessage(G::R("读取云端存档失败"));
  }
}

bool LoginSystem::IsAutoSyncDisabled() {
  const CloudLink link = CloudLink::Read(FirebaseTools::CurrentUid());
  return link.apart && Player::data() && link.BelongsTo(*Player::data());
}

Task<int> LoginSystem::SyncDataToCloud(bool force) {
  const PlayerData* data = Player::data();
  if (!data) {
    Dbg::LogError("SyncDataToCloud error, player data is null");
    co_return 0;
  }
  if (!CloudSdk::IsCloudActive()) co_return -1;
  const std::string uid = FirebaseTools::CurrentUid();
  int result = CloudLink::Read(uid).BelongsTo(*data) ? co_await Upload(uid, force) : kUnknownSave;
  if (result == kUnknownSave) {
    result = co_await ResolveCloudSave();
    if (result == 1) result = co_await Upload(uid, force);
  }
  if (result == 0) Dbg::LogWarning("Uploading the player's record failed; it is only on this device");
  co_return result == kUnknownSave ? 0 : result;
}

Task<int> LoginSystem::Upload(std::string uid, bool force) {
  Player::Flush(); // saves the uploaded state on this device, too
  const std::string save = toJson(*Player::data()), known = force ? "" : CloudLink::Read(uid).KnownDigests();
  CloudLink::AddUpload(uid, save);
  const int result = co_await CloudSdk::SaveCloudDataAsync(save, XPlatform::GetDeviceId(), known);
  if (result == 1) CloudLink::ConfirmUpload(uid, save);
  co_return uid == FirebaseTools::CurrentUid() ? result : -1; // -1: another account has signed in meanwhile
}

Task<int> LoginSystem::ResolveCloudSave() {
  const std::string uid = FirebaseTools::CurrentUid();
  const auto isSameUser = [&] { return uid == FirebaseTools::CurrentUid(); };
  co_await until([&] { return !isSameUser() || (!m_isResolving && isInCity()); });
  const BusyGuard resolving(m_isResolving);
  if (!resolving || !isSameUser() || IsAutoSyncDisabled()) co_return -1;
  const CloudResult cloud = co_await loadCloud(uid);
  co_await until([&] { return !isSameUser() || isInCity(); }); // a battle may have started meanwhile
  if (!isSameUser()) co_return -1;
  const auto cloudRecord = parseRecord(cloud);
  const SaveRelation relation = compareSaves(cloud, cloudRecord.get(), CloudLink::Read(uid), Player::data());
  if (relation == SaveRelation::Unknown) co_return 0;
  if (relation == SaveRelation::Replaceable) {
    CloudLink::Bind(uid, *Player::data(), cloud.Data);
    co_return 1;
  }
  co_return co_await chooseRecord(uid, cloud.Data, *cloudRecord, relation);
}

Task<bool> LoginSystem::LinkWithCloud() {
  const BusyGuard syncing(m_isSyncing); // blocks automatic uploads
  const std::string uid = FirebaseTools::CurrentUid();
  if (IsAutoSyncDisabled()) CloudLink::Bind(uid, *Player::data()); // after a new sign-in the player is asked again
  const int resolved = co_await ResolveCloudSave();
  if (resolved == 0 && uid == FirebaseTools::CurrentUid()) {
    ReportSyncFailure();
    FirebaseTools::Logout();
  }
  // If this upload fails, a later one will send the record.
  if (resolved == 1) co_await withTimeout(SyncDataToCloud(false), kTimeout, Clock::Game);
  co_return FirebaseTools::IsLinked();
}
