// The player's records on this device: one text for each key. A stored text can be read immediately, and is written to
// disk in the background; failed writes are repeated. The previous text remains as a backup in case the current file
// can't be read.
#pragma once

#include <functional>
#include <string>
#include <string_view>

// The result of a read. Only None means that there is no record: never replace an unreadable record with a new one.
struct StoredText {
  enum class State { None, Unreadable, Text } state = State::None;
  std::string text;

  explicit operator bool() const { return state == State::Text; }
};

struct WriteOptions {
  std::string after = {};                    // key whose pending text must be written first
  std::function<void()> onWritten = nullptr; // called when the text is on disk
};

struct LocalStorage {
  // Returns the newest text of the key, or the newest that `accept` returns true for.
  static StoredText Read(std::string_view key, const std::function<bool(const std::string&)>& accept = {});

  // Stores a text and returns immediately. An empty text removes the key; "null" stores an empty record. Both delete
  // the backup, so that no older text reappears.
  static void Put(std::string_view key, std::string text, WriteOptions options = {});
  // Writes all pending texts now. Returns false if any of them failed; these are tried again later.
  [[nodiscard]] static bool Flush();
  // Put followed by Flush. Returns false if this text is not on disk yet.
  [[nodiscard]] static bool Write(std::string_view key, std::string text, WriteOptions options = {});

  static bool Contains(std::string_view key);
  static bool Remove(std::string_view key);            // false if there was no such key
  static void RenameDamagedFile(std::string_view key); // renames an unreadable file to KEY.damaged
  static void Clear();                                 // deletes all records, including pending ones

  // Hook that warns the player that progress can't be saved. Returns false if the warning can't be shown yet. After a
  // warning was shown, the hook isn't called again for a minute.
  static inline std::function<bool(bool diskFull)> OnWriteFailed;
  // Sets the folder for the records; the default is "localstorage" in the player's folder. Discards pending texts.
  static void SetFolder(std::string folder);
};
