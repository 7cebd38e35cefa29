// Saves on the web service: that of the player's account, and reports of those that can't be read any more.
#pragma once

#include "engine/async/task.h"

#include <string>

struct CloudResult {
  bool Success = false; // there is a save
  std::string Data;
  bool Answered = false; // the service has said whether there is one
};

struct CloudSdk {
  // To the last request about an account's save. It refuses whoever has not the account's password.
  enum class Answer { None, Refusal, Other };
  static inline Answer LastAnswer = Answer::None;

  static bool IsCloudActive(); // the player has an account, and is no guest

  static engine::Task<CloudResult> LoadCloud(std::string uid); // empty: of the player
  // 1 when the service has taken it, 0 when not, -1 when the player has no account, 2 when the account has a save that
  // is not among the known ones; without any, whatever it has is replaced.
  static engine::Task<int> SaveCloudDataAsync(std::string save, std::string deviceId, std::string known = {});
  static engine::Task<int> ReportErrorSaves(std::string text, std::string deviceId);
};
