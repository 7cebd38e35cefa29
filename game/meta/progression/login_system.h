// Finds the player's record at the start, and takes it to his account when that is asked for.
#pragma once

#include "engine/async/task.h"

#include <string>

struct LoginSystem {
  static inline bool m_inited = false; // the player is logged in

  static engine::Task<> DoLogin();
  static void ReadLocalSaveData(); // the record of this device, or a new one when there has never been one
  static engine::Task<> TryReadCloudData(std::string uid);     // takes the record of the account in place of this one
  static bool ReplaceWithCloudRecord(const std::string& text); // false, and nothing is changed, when it can't be read

  // ---- to the account: now, or when the last time is long enough ago
  // 1 done, 0 failed, -1 nobody is signed in, or the player has chosen otherwise. Only what he has asked for himself
  // replaces a save that this device doesn't know.
  static engine::Task<int> SyncDataToCloud(bool force = true);
  static bool IsAutoSyncDisabled(); // he wants the account's save to stay as it is; nothing goes there by itself
  static void SyncDataToCloudWait();
  // He has just signed in: one of the two records becomes that of both. False when he is signed out again.
  static engine::Task<bool> LinkWithCloud();
  static void ReportSyncFailure(); // why the account has not got his record

  static void Update(float dt);
  static void Dispose(); // nobody is logged in any more

private:
  static void OnLoginSuccess();
  static engine::Task<> DoWaitSync();
  static engine::Task<int> Send(std::string uid, bool force);
  // Whether the account may be given this record: 1, or 0 and -1 as above. Where both hold progress the player chooses,
  // in the city and once.
  static engine::Task<int> ResolveCloudSave();
  static engine::Task<bool> ReplaceDamagedRecord();

  static constexpr double SYNC_CD = 60; // seconds
  static inline bool m_bToCloud = false, m_isSyncing = false, m_isResolving = false;
  static inline bool m_refusalReported = false; // of an upload that he has not asked for
  static inline double m_lastSyncTime = -SYNC_CD;
};
