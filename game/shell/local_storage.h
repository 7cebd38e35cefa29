// The player's records on this device: one text under each key. What has once been written is never lost by a failed
// write, and the copy before the present one is kept for the case that the present one can't be read.
#pragma once

#include "engine/async/task.h"

#include <functional>
#include <string>
#include <string_view>

// What is found under a key. Only None means that there is no record: a new one may never take an unreadable one's
// place.
struct StoredText {
  enum class State { None, Unreadable, Text } state = State::None;
  std::string text;

  explicit operator bool() const { return state == State::Text; }
};

struct LocalStorage {
  // The newest text under the key; with `accept` the newest that it accepts.
  static StoredText Read(std::string_view key, const std::function<bool(const std::string&)>& accept = {});
  // An empty text removes the key. False when nothing was written: the caller keeps the change and tries again later.
  static bool Write(std::string_view key, std::string_view text);
  // The same without holding up the frame: the answer comes in a later one. Reading and writing keep their order.
  static engine::Task<bool> WriteSoon(std::string key, std::string text);
  static bool Contains(std::string_view key);
  static bool Remove(std::string_view key); // false when there was nothing
  static void Clear();

  // Tells the player that the disk is full, at most once a minute.
  static inline std::function<void()> OnDiskFull;
  // "localstorage" in the player's folder unless set.
  static void SetFolder(std::string folder);
};
