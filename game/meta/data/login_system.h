// Finds the player's record at the start, and takes it to his account when that is asked for.
#pragma once

#include "engine/async/task.h"

#include <string>

struct LoginSystem {
  static inline bool m_inited = false; // the player is logged in

  static engine::Task<> DoLogin();
  static void ReadLocalSaveData(); // the record of this device, or a new one when there has never been one
  static engine::Task<> TryReadCloudData(std::string uid); // takes the record of the account in place of this one

  // ---- to the account: now, or when the last time is long enough ago
  static engine::Task<int> SyncDataToCloud(); // 1 done, 0 failed, -1 nobody is signed in
  static void SyncDataToCloudWait();

  static void Update(float dt);
  static void Dispose(); // nobody is logged in any more

private:
  static void OnLoginSuccess();
  static engine::Task<> DoWaitSync();
  static engine::Task<bool> SettleWithCloud();
  static engine::Task<bool> ReplaceDamagedRecord();

  static constexpr double SYNC_CD = 60; // seconds
  static inline bool m_bToCloud = false, m_isSyncing = false;
  static inline double m_lastSyncTime = -SYNC_CD;
};
