// Reads and writes files. A write replaces the whole file or, if it fails, leaves the old one.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct FileRead {
  // Missing: the file does not exist. Unreadable: it exists, but reading failed.
  enum class State { Missing, Unreadable, Done } state = State::Missing;
  std::string bytes;
  int error = 0; // errno if unreadable

  explicit operator bool() const { return state == State::Done; }
};

struct [[nodiscard]] FileWrite {
  enum class State { Done, DiskFull, Failed } state = State::Done;
  int error = 0;

  explicit operator bool() const { return state == State::Done; }
};

// A folder of files. Names that contain "/", "\" or ".." are refused: they count as missing files and can't be written.
class Folder {
public:
  explicit Folder(std::string path) : path_(std::move(path)) {}
  const std::string& path() const { return path_; }

  FileRead read(std::string_view name) const;
  // Replaces a file and creates the folder if it is missing. With `flush` the new content is on the disk before it
  // replaces the old file. With `backupName` the old file is kept under that name, and at every moment one of the two
  // exists.
  FileWrite write(std::string_view name, std::string_view bytes, bool flush, std::string_view backupName = {}) const;
  bool exists(std::string_view name) const;
  bool remove(std::string_view name) const; // true if the file is gone or never existed
  std::vector<std::string> list() const;    // regular files, sorted by name

private:
  std::string path_;
};

// Locks a file for this process until destroyed. Creates the file if it is missing.
class FileLock {
public:
  explicit FileLock(const std::string& path);
  ~FileLock();
  FileLock(const FileLock&) = delete;
  bool heldElsewhere() const { return heldElsewhere_; } // another process holds the lock

private:
  int file_;
  bool heldElsewhere_;
};

// Reads a file by its full path, for packaged content and tools.
FileRead readFile(const std::string& path);

} // namespace engine
