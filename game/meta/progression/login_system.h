// Loads the player's record at the start, and uploads it to the player's account.
#pragma once

#include "engine/async/task.h"

#include <string>

struct LoginSystem {
  static inline bool m_inited = false; // the player is logged in

  static engine::Task<> DoLogin();
  static void ReadLocalSaveData();                         // loads the record of this device, or creates one
  static engine::Task<> TryReadCloudData(std::string uid); // replaces the local record with the account's save
  // Replaces the local record. Returns false and changes nothing if `text` can't be read.
  static bool ReplaceWithCloudRecord(const std::string& text);

  // ---- uploads. SyncDataToCloud uploads immediately, SyncDataToCloudWait at most once in SYNC_CD seconds
  // Returns 1 on success, 0 on failure, and -1 if the player isn't signed in or has declined the upload. Set `force`
  // only for uploads that the player requested: they may overwrite a save that this device doesn't know.
  static engine::Task<int> SyncDataToCloud(bool force = true);
  static bool IsAutoSyncDisabled(); // whether automatic uploads are off, because the player chose to keep both saves
  static void SyncDataToCloudWait();
  // Called after a sign-in: the local record or the account's save replaces the other one. Returns false if the player
  // was signed out again.
  static engine::Task<bool> LinkWithCloud();
  static void ReportSyncFailure(); // tells the player why an upload failed

  static void Update(float dt);
  static void Dispose(); // resets the state, so that the next lobby logs in again

private:
  static void OnLoginSuccess();
  static engine::Task<> DoWaitSync(); // runs an automatic upload
  static engine::Task<int> Upload(std::string uid, bool force);
  // Returns whether the local record may replace the account's save. 1: yes, 0: failed, -1: no, or the player has
  // signed out. If both have progress, the player decides. He is asked only once, and only in the main city, so that
  // the question interrupts no battle.
  static engine::Task<int> ResolveCloudSave();
  // Offers to load the account's save. Returns false if it wasn't loaded.
  static engine::Task<bool> ReplaceDamagedRecord();

  static constexpr double SYNC_CD = 60; // seconds between automatic uploads
  // m_bToCloud: an automatic upload is due. m_isResolving: ResolveCloudSave is running.
  static inline bool m_bToCloud = false, m_isSyncing = false, m_isResolving = false;
  static inline bool m_refusalReported = false; // the player was told that automatic uploads are refused
  static inline double m_lastSyncTime = -SYNC_CD;
};
