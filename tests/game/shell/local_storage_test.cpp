/*
 * Checks the text storage against real files in a temporary folder named after the process id.
 * Tests write through LocalStorage, then use a second handle to the same folder to inspect, damage
 * or block the files behind its back. A record consists of a current file and a backup with the
 * suffix .bak, and new content goes through a .tmp file first. Several tests call SetFolder again
 * before they check what has reached the disk.
 */
#include "game/shell/local_storage.h"

#include "engine/async/task.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "game/shell/file_helper.h"

#include <gtest/gtest.h>

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>

using engine::Folder;
using State = StoredText::State;

namespace {

class LocalStorageTest : public testing::Test {
protected:
  std::filesystem::path directory =
      std::filesystem::temp_directory_path() / ("vantor-storage-" + std::to_string(getpid()));
  Folder folder{directory.string()};

  LocalStorageTest() {
    engine::logToConsole(false);
    // An earlier process with the same id may have left files, which would look like stored
    // records.
    std::filesystem::remove_all(directory);
    LocalStorage::SetFolder(directory.string());
  }
  ~LocalStorageTest() override {
    LocalStorage::Clear();
    std::filesystem::remove_all(directory);
    // The handler is static and may refer to locals of the finished test, so it must not stay set.
    LocalStorage::OnWriteFailed = {};
    engine::logToConsole(true);
  }
};

TEST_F(LocalStorageTest, StoresTextsAndRemovesEmptyOnes) {
  EXPECT_EQ(LocalStorage::Read("player").state, State::None);
  EXPECT_TRUE(LocalStorage::Write("player", "Zoë 狙击"));
  EXPECT_EQ(LocalStorage::Read("player").text, "Zoë 狙击");
  const std::string bytes = folder.read("player").bytes;
  // The stored bytes are a container: two letters, then the version number, here 4.
  EXPECT_EQ(bytes.substr(0, 3), "PK\x04");
  // This second write leaves the first text in the backup. Writing an empty text must delete both
  // files, or Read would bring back the first text. Remove then returns false because nothing is
  // left.
  EXPECT_TRUE(LocalStorage::Write("player", "newer"));
  EXPECT_TRUE(LocalStorage::Write("player", ""));
  EXPECT_EQ(LocalStorage::Read("player").state, State::None);
  EXPECT_FALSE(LocalStorage::Remove("player"));
}

// A file without the container header is returned as it is, except that a leading UTF-8 byte order
// mark is cut off.
TEST_F(LocalStorageTest, ReadsPlainFiles) {
  ASSERT_TRUE(folder.write("setting", "plain", false));
  EXPECT_EQ(LocalStorage::Read("setting").text, "plain");
  ASSERT_TRUE(folder.write("setting", "\xEF\xBB\xBFmarked", false));
  EXPECT_EQ(LocalStorage::Read("setting").text, "marked");
}

TEST_F(LocalStorageTest, ChecksumDetectsChangedContainer) {
  for (const int version : {3, 4, 5}) {
    std::string container = FileHelper::CopyFrom("some plain bytes", version);
    EXPECT_EQ(FileHelper::CopyTo(container), "some plain bytes");
    // Packing a container again returns it unchanged, so data can't be wrapped twice.
    EXPECT_EQ(FileHelper::CopyFrom(container, version), container);
    container.back() = static_cast<char>(container.back() ^ 1);
    // Flipping one bit of the last byte goes unnoticed in version 3, while versions 4 and 5 reject
    // the container.
    EXPECT_EQ(FileHelper::CopyTo(container).has_value(), version == 3);
  }
  // With a container header but too few bytes behind it, the result is nullopt, not the raw text.
  EXPECT_EQ(FileHelper::CopyTo("PK\x05short"), std::nullopt);
}

TEST_F(LocalStorageTest, FallsBackToBackupWhenDamaged) {
  // The damages are an empty file, a file cut to its first half, and one whose four bytes after
  // the header (3 to 6) are overwritten.
  const auto emptied = [](std::string&) { return std::string(); };
  const auto cut = [](std::string& bytes) { return bytes.substr(0, bytes.size() / 2); };
  const auto garbled = [](std::string& bytes) { return bytes.replace(3, 4, "????"); };
  const std::function<std::string(std::string&)> damages[] = {emptied, cut, garbled};
  for (const auto& damage : damages) {
    // Each damage must start without a backup, so that the first damaged read has nothing to fall
    // back to and reports Unreadable.
    LocalStorage::Clear();
    EXPECT_TRUE(LocalStorage::Write("player", "old record"));
    const auto damageFile = [&] {
      std::string bytes = folder.read("player").bytes;
      ASSERT_TRUE(folder.write("player", damage(bytes), false));
    };
    damageFile();
    EXPECT_EQ(LocalStorage::Read("player").state, State::Unreadable);
    // The first write replaces the damaged file, the second one moves "old record" to the backup.
    // After the next damage, Read must find it there.
    EXPECT_TRUE(LocalStorage::Write("player", "old record") && LocalStorage::Write("player", "new record"));
    damageFile();
    EXPECT_EQ(LocalStorage::Read("player").text, "old record");
    // A damaged file must not replace the valid backup.
    EXPECT_TRUE(LocalStorage::Write("player", "newer record"));
    damageFile();
    EXPECT_EQ(LocalStorage::Read("player").text, "old record");
  }
  // Both files are intact here, but the newer text isn't JSON. Read applies the caller's check to
  // the current text and takes the backup when the check refuses it.
  EXPECT_TRUE(LocalStorage::Write("fight", "{\"ok\":1}") && LocalStorage::Write("fight", "no longer JSON"));
  const auto accept = [](const std::string& text) { return text.starts_with('{'); };
  EXPECT_EQ(LocalStorage::Read("fight", accept).text, "{\"ok\":1}");
}

TEST_F(LocalStorageTest, RetriesFailedWrites) {
  ASSERT_TRUE(LocalStorage::Write("player", "old"));
  // Writing fails, because a folder has the name of the temporary file.
  std::filesystem::create_directory(directory / "player.tmp");
  std::string warnings;
  // The handler's result tells whether the warning could be shown. While it returns false, the
  // failure counts as unreported and is passed on again at the next attempt.
  bool canWarn = false;
  LocalStorage::OnWriteFailed = [&](bool full) {
    if (canWarn) warnings += full ? "full " : "failed ";
    return canWarn;
  };
  EXPECT_FALSE(LocalStorage::Write("player", "new"));
  canWarn = true;
  // The first Flush returns false, so the second one runs too. Both fail, but the handler is told
  // just once.
  EXPECT_FALSE(LocalStorage::Flush() || LocalStorage::Flush());
  EXPECT_EQ(warnings, "failed ") << "reported at most once a minute, retried until it could be shown";
  // The unwritten text is kept in memory and is what Read returns, although the file still
  // contains "old".
  EXPECT_EQ(LocalStorage::Read("player").text, "new");
  EXPECT_TRUE(LocalStorage::Write("setting", "others can"));
  std::filesystem::remove(directory / "player.tmp");
  std::filesystem::create_symlink("/dev/full", directory / "player.tmp"); // simulates a full disk
  EXPECT_FALSE(LocalStorage::Flush());
  // The failed writes must leave the old file complete. It holds a version 4 container, whose
  // content starts with a byte order mark.
  EXPECT_EQ(engine::readFile(directory / "player").bytes, FileHelper::CopyFrom("\xEF\xBB\xBFold", 4));
  EXPECT_TRUE(LocalStorage::Flush()); // the failed write has removed the link
  LocalStorage::SetFolder(directory.string());
  EXPECT_EQ(LocalStorage::Read("player").text, "new");
  std::filesystem::create_symlink("/dev/full", directory / "player.tmp");
  EXPECT_FALSE(LocalStorage::Write("player", "newer"));
  // A full disk is reported even though another failure was reported within the same minute. The
  // two writes that hit the full disk add one warning together.
  EXPECT_EQ(warnings, "failed full ");
}

// A settled fight must never be restored, and its rewards must be written before the fight is deleted.
TEST_F(LocalStorageTest, WritesDependentRecordsInOrder) {
  // Two writes are needed to create a backup. Deleting the fight must cover it as well, or the
  // older fight could come back.
  ASSERT_TRUE(LocalStorage::Write("fight", "first") && LocalStorage::Write("fight", "second"));
  std::filesystem::create_directory(directory / "player.tmp");
  LocalStorage::Put("player", "rewarded");
  // The option makes this record wait for the player record. As that one can't be written yet,
  // Flush leaves the files of the fight alone, including the backup, while Read already returns
  // the new text.
  LocalStorage::Put("fight", "null", {.after = "player"});
  EXPECT_FALSE(LocalStorage::Flush());
  EXPECT_TRUE(folder.exists("fight.bak"));
  EXPECT_EQ(LocalStorage::Read("fight").text, "null");
  std::filesystem::remove(directory / "player.tmp");
  // The disk gets full after the rewards are written.
  std::filesystem::create_symlink("/dev/full", directory / "fight.tmp");
  // Flush must succeed although fight.tmp can't take any data. Afterwards the fight is gone from
  // the disk, so ending it must not depend on free space.
  EXPECT_TRUE(LocalStorage::Flush());
  LocalStorage::SetFolder(directory.string());
  EXPECT_EQ(LocalStorage::Read("player").text, "rewarded");
  EXPECT_EQ(LocalStorage::Read("fight").state, State::None);
}

TEST_F(LocalStorageTest, BackgroundWriteKeepsNewestText) {
  int writtenCount = 0;
  for (const char* text : {"first", "second", "third"}) {
    // Put returns before the text is written, but Read sees it at once. Texts that are replaced
    // quickly may share one write, so the callback is expected at least once and not three times.
    LocalStorage::Put("player", text, {.onWritten = [&] { ++writtenCount; }});
    EXPECT_EQ(LocalStorage::Read("player").text, text);
  }
  LocalStorage::Put("setting", "loud");
  // Runs frames until the callback was called and the second record exists, with a limit of 1000
  // rounds of about 1 ms.
  for (int i = 0; i < 1000 && !(writtenCount && folder.exists("setting")); ++i) {
    engine::beginFrame(0.01f, 0.01f);
    engine::resumeWaits();
    usleep(1000);
  }
  EXPECT_GE(writtenCount, 1);
  LocalStorage::SetFolder(directory.string());
  EXPECT_EQ(LocalStorage::Read("player").text, "third");
  EXPECT_EQ(LocalStorage::Read("setting").text, "loud");
}

// Kills a process that writes records in a loop. Afterwards, the last finished record or the one being written must be
// readable.
TEST_F(LocalStorageTest, KilledWriterLosesNoFinishedRecord) {
  // The counter must be in shared memory. After fork, an ordinary variable would be a separate
  // copy, and the test would not see the progress of the writer.
  auto* finished =
      static_cast<volatile int*>(mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  ASSERT_NE(finished, MAP_FAILED);
  *finished = 0;
  engine::Random random = engine::Random::seeded(7);
  // The number identifies the record, and the 20000 dots make it long enough to show a cut or
  // mixed text when the whole record is compared.
  const auto makeRecord = [](int number) { return std::to_string(number) + std::string(20000, '.'); };
  const auto begin = std::chrono::steady_clock::now();
  for (int i = 0; i < 4; ++i) EXPECT_TRUE(LocalStorage::Write("player", makeRecord(0)));
  // The time of four writes is the upper limit for the random delay before the kill, so that the
  // kills hit different moments of a write on fast and slow machines.
  const std::chrono::microseconds fourWrites =
      std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now() - begin);
  // A busy machine needs more runs to finish 20 records.
  for (int run = 0; run < 200 || (run < 5000 && *finished <= 20); ++run) {
    const int first = *finished;
    const pid_t writer = fork();
    // The child never leaves this loop, so it can't return into the test framework. It raises the
    // counter after Write has succeeded, not before.
    if (writer == 0)
      for (int number = first + 1;; ++number)
        if (LocalStorage::Write("player", makeRecord(number))) *finished = number;
    usleep(static_cast<useconds_t>(random.range(0, static_cast<int>(fourWrites.count()))));
    kill(writer, SIGKILL);
    waitpid(writer, nullptr, 0);
    const StoredText savedRecord = LocalStorage::Read("player");
    ASSERT_TRUE(savedRecord) << "run " << run;
    // The number may be one higher than the counter: if record 8 is in place but the writer dies
    // before storing 8, the counter still says 7. The counter is then set to 8, and the next
    // writer starts with 9.
    const int number = std::stoi(savedRecord.text);
    ASSERT_EQ(savedRecord.text, makeRecord(number));
    // The writer first renames the current file to the backup, then the new file to the current one. If it is killed in
    // between, Read returns the backup, which is the last finished record.
    ASSERT_GE(number, *finished) << "run " << run;
    *finished = number;
  }
  EXPECT_GT(*finished, 20);
  munmap(const_cast<int*>(finished), sizeof(int));
}

} // namespace
