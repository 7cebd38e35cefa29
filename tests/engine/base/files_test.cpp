/*
 * Checks file access, the resource cache, archives and text encodings. The file tests work on a
 * real temporary folder, directly through Folder and then through Resources, which is pointed at
 * the folder above it. The archive tests build their zip files in memory, damage some of them, and
 * compare the error and the entries that openArchive returns.
 */
#include "engine/base/archive.h"
#include "engine/base/codecs.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/resources.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>
#include <zip.h>

#include <filesystem>

using namespace engine;
using testing::ElementsAre;

namespace {

class Files : public testing::Test {
protected:
  std::filesystem::path root = std::filesystem::temp_directory_path() / ("vantor-files-" + std::to_string(getpid()));
  // Built from root, so it must be declared after it.
  Folder folder{(root / "deep").string()};

  ~Files() override { std::filesystem::remove_all(root); }
};

TEST_F(Files, WriteReplacesWholeFileOrNothing) {
  EXPECT_EQ(folder.read("a").state, FileRead::State::Missing);
  // The explicit length keeps the zero byte and what follows it, which a plain C string would
  // lose.
  EXPECT_TRUE(folder.write("a", std::string_view("one\0two", 7), true));
  EXPECT_EQ(folder.read("a").bytes, std::string_view("one\0two", 7));
  EXPECT_TRUE(folder.write("a", "", false, "a.old"));
  // Reading an empty file succeeds, which keeps it distinct from a missing one.
  EXPECT_TRUE(folder.read("a"));
  EXPECT_EQ(folder.read("a").bytes, "");
  EXPECT_THAT(folder.list(), ElementsAre("a", "a.old"));
  // New content goes to a.tmp first. The link leads that write to a device that always reports a
  // full disk, and afterwards neither the file list nor its two names may have changed.
  std::filesystem::create_symlink("/dev/full", root / "deep/a.tmp");
  EXPECT_EQ(folder.write("a", "more", false).state, FileWrite::State::DiskFull);
  EXPECT_THAT(folder.list(), ElementsAre("a", "a.old"));
  // Removing a file that is already gone counts as success.
  EXPECT_TRUE(folder.remove("a") && folder.remove("a"));
  EXPECT_FALSE(folder.exists("a"));

  // A folder in place of a file is an error of its own, not a missing file.
  std::filesystem::create_directory(root / "deep/b");
  EXPECT_EQ(folder.read("b").state, FileRead::State::Unreadable);
  EXPECT_EQ(folder.write("b", "x", false).state, FileWrite::State::Failed);
  // Names that could lead out of the folder or into another one, and a name with a zero byte,
  // which system calls would cut to "x". Reading them reports a missing file.
  const std::string refused[] = {"", ".", "..", "../a", "x/y", "x\\y", std::string("x\0y", 3)};
  for (const std::string& name : refused) {
    EXPECT_FALSE(folder.write(name, "x", false)) << name;
    EXPECT_EQ(folder.read(name).state, FileRead::State::Missing) << name;
  }
}

TEST_F(Files, ResourcesAreCachedAndSandboxed) {
  logToConsole(false);
  int errors = 0;
  const int logSinkId = addLogSink([&](Log, std::string_view) { ++errors; });
  ASSERT_TRUE(folder.write("slug.xml", "<node/>", false));
  Resources::setFolder(root.string());
  // The given extension replaces the one in the name, so this loads slug.xml.
  Resources::Bytes held = Resources::bytes("deep/slug.png", ".xml");
  ASSERT_TRUE(held);
  EXPECT_EQ(*held, "<node/>");
  // With the file gone from the disk, the bytes can only come from the cache. They survive
  // unloadUnused because held still refers to them; once it lets go, the next request fails.
  folder.remove("slug.xml");
  Resources::unloadUnused();
  EXPECT_EQ(Resources::bytes("deep/slug", ".xml"), held);
  held = nullptr;
  Resources::unloadUnused();
  EXPECT_FALSE(Resources::bytes("deep/slug", ".xml"));
  EXPECT_FALSE(Resources::bytes("deep/slug", ".xml"));
  // Two failed requests, but one line in the log.
  EXPECT_EQ(errors, 1);
  // The path leaves the folder and comes back to one that exists, so it must be refused for its
  // form.
  EXPECT_FALSE(Resources::exists("../" + root.filename().string() + "/deep"));
  removeLogSink(logSinkId);
  logToConsole(true);
}

std::string makeArchive(const std::vector<std::pair<std::string, std::string>>& entries, const char* password) {
  zip_error_t error;
  zip_source_t* result = zip_source_buffer_create(nullptr, 0, 0, &error);
  // zip_close gives up the archive's reference to the source. This extra one keeps the finished
  // bytes readable until zip_source_free below.
  zip_source_keep(result);
  zip_t* zip = zip_open_from_source(result, ZIP_TRUNCATE, &error);
  for (const auto& [name, content] : entries) {
    // The source does not copy the content, so the entries must live until zip_close has written
    // them.
    const zip_int64_t index =
        zip_file_add(zip, name.c_str(), zip_source_buffer(zip, content.data(), content.size(), 0), ZIP_FL_ENC_UTF_8);
    if (password) zip_file_set_encryption(zip, static_cast<zip_uint64_t>(index), ZIP_EM_AES_256, password);
  }
  zip_close(zip);
  zip_stat_t info;
  zip_source_stat(result, &info);
  std::string bytes(info.size, '\0');
  zip_source_open(result);
  zip_source_read(result, bytes.data(), bytes.size());
  zip_source_close(result);
  zip_source_free(result);
  return bytes;
}

TEST(Archive, DamageOrWrongPasswordYieldsNoEntries) {
  // One byte more than 64 MB. Spaces compress well, so the archive itself stays small.
  const std::string large((64u << 20) + 1, ' ');
  const std::string good = makeArchive({{"a", "first"}, {"b/c", ""}}, "secret");
  std::string cut = good.substr(0, good.size() - 10), changed = good;
  // Flips one bit, in the text if it can be found, otherwise at byte 60, since encryption hides
  // the text.
  changed[good.find("first") == std::string::npos ? 60 : good.find("first")] ^= 1;
  using Error = Archive::Error;
  const struct {
    const char* what;
    std::string bytes;
    const char* password;
    Error error;
  } cases[] = {{"good", good, "secret", Error::None},
               {"plain", makeArchive({{"a", "first"}, {"b/c", ""}}, nullptr), "", Error::None},
               {"wrong password", good, "Secret", Error::WrongPassword},
               {"no password", good, "", Error::WrongPassword},
               {"cut", cut, "secret", Error::Damaged},
               {"changed", changed, "secret", Error::Damaged},
               {"nothing", "", "secret", Error::Damaged},
               {"large entry", makeArchive({{"a", "first"}, {"large", large}}, nullptr), "", Error::TooLarge}};
  for (const auto& c : cases) {
    const Archive opened = openArchive(c.bytes, c.password);
    EXPECT_EQ(opened.error, c.error) << c.what;
    // An error leaves no entries at all, even where the first one is intact, as in the archive
    // with the large entry.
    EXPECT_EQ(opened.entries.size(), opened ? 2u : 0u) << c.what;
    EXPECT_EQ(opened.entries.contains("a") ? opened.entries.at("a") : "", opened ? "first" : "") << c.what;
  }
}

TEST(Codecs, ConvertBetweenEncodings) {
  EXPECT_EQ(md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(sha256(""), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
  EXPECT_NE(randomBytes(16), randomBytes(16));
  EXPECT_EQ(gbkToUtf8("\xBE\xD1"), "狙");
  // One invalid byte rejects the whole text, including the valid letter before it.
  EXPECT_EQ(gbkToUtf8("a\xFF"), std::nullopt);
  // The low byte comes first, so 59 72 is U+7259.
  EXPECT_EQ(utf16leToUtf8(std::string_view("\x59\x72", 2)), "牙");
  EXPECT_EQ(toUtf16("a狙😀"), u"a狙😀");
  EXPECT_EQ(toUtf8(u"a狙😀"), "a狙😀");
  // Half of a surrogate pair becomes the replacement character, and the letter after it is kept.
  EXPECT_EQ(toUtf8(std::u16string{0xD83D, u'a'}), "\uFFFDa");
  // The invalid texts are an overlong zero, an encoded surrogate, a cut sequence, a lone
  // continuation byte and a value above U+10FFFF.
  const std::pair<const char*, bool> texts[] = {{"a狙😀\uFFFD", true}, {"\xC0\x80", false}, {"\xED\xA0\x80", false},
                                                {"\xE7\x8B", false},  {"\x80", false},     {"\xF5\x80\x80\x80", false}};
  for (const auto& [text, valid] : texts) EXPECT_EQ(isUtf8(text), valid) << text;
}

} // namespace
