/*
 * Fills ZipTextCache with the bytes of the tables, either from an archive or from a folder of .tab
 * files, and returns single tables as UTF-8. One of the two sources must be loaded before
 * LoadTableText is called. The cache keeps the original encoding, so each LoadTableText decodes
 * the table again.
 */
#include "game/shell/x_resource.h"

#include "engine/base/archive.h"
#include "engine/base/codecs.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/resources.h"
#include "engine/base/text.h"
#include "game/shell/table.h"

#include <algorithm>
#include <filesystem>

using namespace engine;

namespace {

constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF", kUtf16Mark = "\xFF\xFE";

// Builds the flat key that both sources share: the table "A/B" becomes "Tables_A_B.tab". Entries
// in the archive must have such names to be found.
std::string entryName(std::string_view table) {
  std::string name = formatText("Tables_{0}.tab", table);
  std::replace(name.begin(), name.end(), '/', '_');
  return name;
}

} // namespace

bool XResource::CacheTableZip(std::string_view password) {
  constexpr std::string_view kFile = "Auto/vieslfier";
  const Resources::Bytes archive = Resources::bytes(kFile);
  if (!archive) TableDatabase::Report(formatText("Table archive not found: {0}", kFile));
  return archive && ZipFromBytes(*archive, password);
}

bool XResource::ZipFromBytes(std::string_view bytes, std::string_view password) {
  Archive archive = openArchive(bytes, password);
  if (!archive) {
    // Indexed by the number of the archive's error, so the order must match that enumeration.
    constexpr const char* reasons[] = {"", "the file is damaged", "wrong password", "the file is too large"};
    TableDatabase::Report(formatText("Can't open the table archive: {0}", reasons[static_cast<int>(archive.error)]));
    return false;
  }
  // Replaces entries of the same name, so the source loaded last wins.
  for (auto& [name, content] : archive.entries) ZipTextCache[name] = std::move(content);
  return true;
}

bool XResource::CacheTableFolder(const std::string& folder) {
  namespace fs = std::filesystem;
  std::error_code error;
  bool anyLoaded = false;
  // With the error code, a folder that can't be read ends the loop instead of throwing. Tables
  // read before that stay in the cache.
  for (fs::recursive_directory_iterator file(folder, error), end; !error && file != end; file.increment(error)) {
    if (file->path().extension() != ".tab") continue;
    // The path below the folder, without extension and with forward slashes on every platform,
    // since entryName replaces only those.
    const std::string table = file->path().lexically_relative(folder).replace_extension().generic_string();
    if (FileRead read = readFile(file->path().string())) {
      ZipTextCache[entryName(table)] = std::move(read.bytes);
      anyLoaded = true;
    }
  }
  if (!anyLoaded) log(Log::Error, formatText("No .tab files in {0}", folder));
  return anyLoaded;
}

std::string XResource::LoadTableText(std::string_view name) {
  const auto entry = ZipTextCache.find(entryName(name));
  if (entry == ZipTextCache.end())
    TableDatabase::Report(formatText("读取配置表缓存失败:Tables/{0}.tab filename:{1}", name, entryName(name)));
  // A missing entry becomes an empty text, as does one that can't be decoded, so the check below
  // covers both.
  std::string text = entry == ZipTextCache.end() ? std::string() : DecodeText(entry->second);
  if (text.empty()) TableDatabase::Report(formatText("GetTextResource failed:Tables/{0}.tab", name));
  return text;
}

// Chooses the encoding by the mark at the start, which is cut off. Bytes without a mark are taken
// as GBK, so a UTF-8 table with characters beyond ASCII needs its mark. Returns an empty string if
// the conversion fails.
std::string DecodeText(std::string_view bytes) {
  if (bytes.starts_with(kUtf8Mark)) return std::string(bytes.substr(kUtf8Mark.size()));
  const bool isUtf16 = bytes.starts_with(kUtf16Mark);
  std::optional<std::string> text = isUtf16 ? utf16leToUtf8(bytes.substr(kUtf16Mark.size())) : gbkToUtf8(bytes);
  if (!text)
    log(Log::Error,
        formatText("Can't decode a text of {0} bytes: invalid {1}", bytes.size(), isUtf16 ? "UTF-16" : "GBK"));
  return text ? std::move(*text) : std::string();
}
