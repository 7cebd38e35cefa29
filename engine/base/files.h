// Files of one folder. Reading tells a missing file from one that can't be read; writing replaces a file as a whole or
// not at all.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct FileRead {
  enum class State { None, Unreadable, Bytes } state = State::None;
  std::string bytes;
  int error = 0; // the system's code when unreadable

  explicit operator bool() const { return state == State::Bytes; }
};

struct [[nodiscard]] FileWrite {
  enum class State { Done, DiskFull, Failed } state = State::Done; // full: no room left on the disk
  int error = 0;

  explicit operator bool() const { return state == State::Done; }
};

// Names hold no "/", "\" or "..": a name that does is never there and can't be written.
class Folder {
public:
  explicit Folder(std::string path) : path_(std::move(path)) {}
  const std::string& path() const { return path_; }

  FileRead read(std::string_view name) const;
  // Makes the folder when it is missing. With flush the file has reached the disk before it takes the old one's place.
  // With a name to keep the old one under, there is at every moment one of the two.
  FileWrite write(std::string_view name, std::string_view bytes, bool flush, std::string_view backupName = {}) const;
  bool exists(std::string_view name) const;
  bool remove(std::string_view name) const; // true when no such file is left
  std::vector<std::string> list() const;    // plain files, by name

private:
  std::string path_;
};

// A file that belongs to one process at a time, for as long as this lives there. It is made when it is missing.
class FileLock {
public:
  explicit FileLock(const std::string& path);
  ~FileLock();
  FileLock(const FileLock&) = delete;
  bool heldElsewhere() const { return heldElsewhere_; } // another process has it

private:
  int file_;
  bool heldElsewhere_;
};

// A file by its full path, for packaged content and tools.
FileRead readFile(const std::string& path);

} // namespace engine
