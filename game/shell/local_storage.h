// The player's records on this device: one text under each key. What is put here counts at once for whoever reads, and
// is written beside the frames; what can't be written is kept and tried again. The copy before the present one stays
// for the case that the present one can't be read.
#pragma once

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

struct WriteOptions {
  std::string after = {};                    // not before what waits under that key
  std::function<void()> onWritten = nullptr; // called when it has reached the disk
};

struct LocalStorage {
  // The newest text under the key; with `accept` the newest that it accepts.
  static StoredText Read(std::string_view key, const std::function<bool(const std::string&)>& accept = {});

  // An empty text removes the key. "null" says that there is nothing: no older text comes back in its place.
  static void Put(std::string_view key, std::string text, WriteOptions options = {});
  // Writes all that waits, now. False when something could not be written; it stays and is tried again.
  [[nodiscard]] static bool Flush();
  // Both in one: false when this text is not on the disk yet.
  [[nodiscard]] static bool Write(std::string_view key, std::string text, WriteOptions options = {});

  static bool Contains(std::string_view key);
  static bool Remove(std::string_view key);   // false when there was nothing
  static void SetAside(std::string_view key); // keeps a file that nobody can read, out of the way
  static void Clear();                        // forgets everything, also what waits

  // Tells the player that his progress can't be written, at most once a minute. False when he can't be told now.
  static inline std::function<bool(bool diskFull)> OnWriteFailed;
  // "localstorage" in the player's folder unless set. What waits is forgotten.
  static void SetFolder(std::string folder);
};
