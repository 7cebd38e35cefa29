// Loads and stores the save of the player's account on the web service, and reports saves that can't be read.
#pragma once

#include "engine/async/task.h"

#include <string>

struct CloudResult {
  bool Success = false; // the account has a save, which is in Data
  std::string Data;
  bool Answered = false; // the service has replied whether there is a save
};

struct CloudSdk {
  // Result of the last request about an account's save. None: no valid reply. Refusal: the service has rejected the
  // account's password. Other: any other reply.
  enum class Answer { None, Refusal, Other };
  static inline Answer LastAnswer = Answer::None;

  static bool IsCloudActive(); // the player is signed in, and not as a guest

  static engine::Task<CloudResult> LoadCloud(std::string uid); // an empty uid means the player's own
  // Uploads a save. `known` lists the digests of the saves that this device has seen. Returns 1 if the service has
  // stored the save, 0 if not, -1 if the player has no account, and 2 if the account has another save that is not in
  // `known`. If `known` is empty, any save is replaced.
  static engine::Task<int> SaveCloudDataAsync(std::string save, std::string deviceId, std::string known = {});
  // Sends a save that can't be read to the game's developers. Returns 1 if the service has stored it, else 0.
  static engine::Task<int> ReportErrorSaves(std::string text, std::string deviceId);
};
