/*
 * Reads and replaces whole files with POSIX calls, so that errno can tell callers why something
 * failed. A Folder checks the name first, then joins it to its path and hands the work to readFile
 * or writeFile. A replacement goes in steps: the bytes go to a temporary file, an optional rename
 * sets the old file aside, and a last rename puts the new one in place. Descriptor closes what
 * these functions open, whichever way they return.
 */
#include "engine/base/files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <utility>

namespace engine {

namespace {

class Descriptor {
public:
  explicit Descriptor(int fd) : fd_(fd) {}
  ~Descriptor() { close(); }
  Descriptor(const Descriptor&) = delete;
  explicit operator bool() const { return fd_ >= 0; }
  int get() const { return fd_; }
  // Sets fd_ to -1 before the system call, so that the destructor can't close the same number
  // again after another open has reused it.
  int close() { return fd_ < 0 ? 0 : ::close(std::exchange(fd_, -1)); }

private:
  int fd_;
};

bool isPlainName(std::string_view name) {
  // The length 3 keeps the NUL in the search set. A NUL inside a name would end the path early at
  // c_str(), so "a\0b" would open "a".
  return !name.empty() && name != "." && name.find_first_of(std::string_view("/\\\0", 3)) == std::string_view::npos &&
         name.find("..") == std::string_view::npos;
}

// Returns whether errno means that the file does not exist. ENOTDIR: a parent in its path is a file.
bool isFileMissing() { return errno == ENOENT || errno == ENOTDIR; }

FileWrite failure(int error) {
  return {error == ENOSPC || error == EDQUOT ? FileWrite::State::DiskFull : FileWrite::State::Failed, error};
}

int flushToDisk(int fd) {
#ifdef __APPLE__
  // On macOS, fsync can leave data in the drive's cache. F_FULLFSYNC asks the drive to write it
  // out.
  return fcntl(fd, F_FULLFSYNC);
#else
  return fsync(fd);
#endif
}

// Returns 0 or errno.
int writeFile(const std::string& path, std::string_view bytes, bool flush) {
  Descriptor file(open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600));
  if (!file) return errno;
  while (!bytes.empty()) {
    // One call may take only part of the bytes, so the loop goes on with the rest. After EINTR the
    // same bytes are tried again.
    const ssize_t written = ::write(file.get(), bytes.data(), bytes.size());
    if (written < 0 && errno != EINTR) return errno;
    if (written > 0) bytes.remove_prefix(static_cast<std::size_t>(written));
  }
  if (flush && flushToDisk(file.get()) != 0) return errno;
  // Some file systems report a failed write only on close, so its result counts too.
  return file.close() == 0 ? 0 : errno;
}

} // namespace

FileRead readFile(const std::string& path) {
  Descriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
  if (!file) {
    if (isFileMissing()) return {};
    return {FileRead::State::Unreadable, {}, errno};
  }
  FileRead result;
  struct stat info {};
  // The size only saves reallocations. The loop below reads until the end, so a file that grows
  // meanwhile or reports size 0 is still read in full.
  if (fstat(file.get(), &info) == 0 && info.st_size > 0) result.bytes.reserve(static_cast<std::size_t>(info.st_size));
  for (char buffer[65536];;) {
    const ssize_t count = ::read(file.get(), buffer, sizeof buffer);
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) return {FileRead::State::Unreadable, {}, errno};
    if (count == 0) break;
    result.bytes.append(buffer, static_cast<std::size_t>(count));
  }
  result.state = FileRead::State::Done;
  return result;
}

FileRead Folder::read(std::string_view name) const {
  return isPlainName(name) ? readFile(path_ + "/" + std::string(name)) : FileRead{};
}

FileWrite Folder::write(std::string_view name, std::string_view bytes, bool flush, std::string_view backupName) const {
  if (!isPlainName(name) || !(backupName.empty() || isPlainName(backupName))) return failure(EINVAL);
  std::error_code ignored;
  std::filesystem::create_directories(path_, ignored);
  const std::string target = path_ + "/" + std::string(name), temporary = target + ".tmp";
  int error = writeFile(temporary, bytes, flush);
  // Runs only once the new content is written completely. On a first write there is no old file
  // and the rename fails, which doesn't matter.
  if (error == 0 && !backupName.empty()) std::rename(target.c_str(), (path_ + "/" + std::string(backupName)).c_str());
  if (error == 0 && std::rename(temporary.c_str(), target.c_str()) != 0) error = errno;
  if (error != 0) {
    unlink(temporary.c_str());
    return failure(error);
  }
  if (flush) {
    // Also flushes the folder, which holds the new name. The file is replaced already, so a failure is ignored.
    const Descriptor folder(open(path_.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (folder) flushToDisk(folder.get());
  }
  return {};
}

bool Folder::exists(std::string_view name) const {
  struct stat info {};
  return isPlainName(name) && stat((path_ + "/" + std::string(name)).c_str(), &info) == 0;
}

bool Folder::remove(std::string_view name) const {
  // errno is still that of unlink here, because isFileMissing runs only if unlink failed.
  return isPlainName(name) && (unlink((path_ + "/" + std::string(name)).c_str()) == 0 || isFileMissing());
}

std::vector<std::string> Folder::list() const {
  std::vector<std::string> names;
  std::error_code error;
  for (std::filesystem::directory_iterator entry(path_, error), end; !error && entry != end; entry.increment(error)) {
    std::error_code ignored;
    if (entry->is_regular_file(ignored)) names.push_back(entry->path().filename().string());
  }
  std::sort(names.begin(), names.end());
  return names;
}

// On file systems without locks, the lock always counts as free.
FileLock::FileLock(const std::string& path)
    : file_(open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)),
      heldElsewhere_(file_ >= 0 && flock(file_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {}

FileLock::~FileLock() {
  // Closing the descriptor releases the lock. The file itself stays.
  if (file_ >= 0) ::close(file_);
}

} // namespace engine
