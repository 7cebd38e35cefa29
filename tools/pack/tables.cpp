/*
 * Handles tab-separated tables in two separate ways. readTables parses them into rows keyed by
 * column name, which findTable then searches. addTables leaves their text unparsed and registers a
 * product whose step encrypts it into one archive and writes the password into the packaged
 * settings.
 */
#include "tools/pack/tables.h"

#include <nlohmann/json.hpp>
#include <openssl/rand.h>
#include <zip.h>

#include <algorithm>
#include <sstream>

namespace pack {

namespace {

// An empty cell between two tabs is kept, but one after a final tab is lost: "a\t\tb" gives three
// cells, "a\t" only one.
std::vector<std::string> splitCells(const std::string& line) {
  std::vector<std::string> all;
  std::istringstream in(line);
  for (std::string cell; std::getline(in, cell, '\t');) all.push_back(cell);
  return all;
}

// The mask keeps 6 bits, an index into exactly 64 characters, so each is equally likely. Byte 200
// gives 200 & 63 = 8, which is "I".
std::string makePassword() {
  unsigned char bytes[24];
  if (RAND_bytes(bytes, sizeof bytes) != 1) throw ContentError("cannot generate the archive's password");
  std::string text;
  for (const unsigned char byte : bytes)
    text += "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_"[byte & 63];
  return text;
}

void writeArchive(const fs::path& path, const std::vector<std::pair<std::string, std::string>>& entries,
                  const std::string& key) {
  fs::create_directories(path.parent_path());
  // Written under another name and renamed at the end, so a failed build leaves the previous
  // archive in place.
  const fs::path temporary = path.string() + ".new";
  int code = 0;
  zip_t* archive = zip_open(temporary.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &code);
  if (!archive) throw ContentError(path.string() + ": cannot be written");
  // Uses the old, weak zip encryption. AES would not be safer, because the password is beside the archive, and would
  // take the game 1 ms per table.
  for (const auto& [name, text] : entries) {
    // The 0 means that libzip neither copies nor frees the text. It is read in zip_close, so the
    // entries must live until then.
    zip_source_t* source = zip_source_buffer(archive, text.data(), text.size(), 0);
    const zip_int64_t index = zip_file_add(archive, name.c_str(), source, ZIP_FL_ENC_UTF_8);
    if (index < 0 ||
        zip_file_set_encryption(archive, static_cast<zip_uint64_t>(index), ZIP_EM_TRAD_PKWARE, key.c_str()) != 0)
      throw ContentError(path.string() + ": " + name + ": " + zip_strerror(archive));
  }
  if (zip_close(archive) != 0) throw ContentError(path.string() + ": " + zip_strerror(archive));
  fs::rename(temporary, path);
}

} // namespace

std::vector<Table> readTables(const fs::path& folder) {
  std::vector<Table> tables;
  for (const fs::path& file : filesBelow(folder, ".tab")) {
    Table table;
    table.name = fs::relative(file, folder).replace_extension().generic_string();
    std::istringstream lines(readFile(file));
    for (std::string line; std::getline(lines, line);) {
      // Must come before the tests below, or the mark would become part of the first column's
      // name.
      if (line.starts_with("\xEF\xBB\xBF")) line.erase(0, 3);
      if (line.ends_with('\r')) line.pop_back();
      if (line.empty() || line[0] == '#') continue;
      const std::vector<std::string> values = splitCells(line);
      if (table.columns.empty()) {
        table.columns = values;
        continue;
      }
      // A short line leaves its last columns out of the map, and surplus cells are dropped.
      // Readers must expect missing keys.
      std::map<std::string, std::string>& row = table.rows.emplace_back();
      for (size_t i = 0; i < std::min(values.size(), table.columns.size()); ++i) row[table.columns[i]] = values[i];
    }
    tables.push_back(std::move(table));
  }
  return tables;
}

// The pointer leads into the vector, so it is valid only while the vector lives unchanged.
const Table* findTable(const std::vector<Table>& tables, std::string_view name) {
  const auto at = std::find_if(tables.begin(), tables.end(), [&](const Table& table) { return table.name == name; });
  return at == tables.end() ? nullptr : &*at;
}

// The archive's password is random. The first build creates it and stores it only in the packaged settings.
void addTables(Builder& builder) {
  const fs::path source = builder.content / "settings.json", settings = builder.out / "settings.json";
  const fs::path archive = builder.out / "Auto" / "vieslfier";
  std::vector<std::pair<std::string, std::string>> entries;
  std::string inputs = readFile(source);
  for (const fs::path& file : filesBelow(builder.content / "tables", ".tab")) {
    // "MonsterSpawn/Pool.tab" becomes "Tables_MonsterSpawn_Pool.tab".
    std::string name = "Tables_" + fs::relative(file, builder.content / "tables").generic_string();
    std::replace(name.begin(), name.end(), '/', '_');
    entries.emplace_back(name, readFile(file));
    inputs += name + entries.back().second;
  }
  if (entries.empty()) return;
  builder.addProduct("tables", inputs, {archive, settings}, [=] {
    nlohmann::json packaged = nlohmann::json::parse(readFile(source));
    std::string key = makePassword();
    // A password from an earlier build wins over the new one, so rebuilding keeps it.
    if (fs::exists(settings)) key = nlohmann::json::parse(readFile(settings)).value("archivePassword", key);
    packaged["archivePassword"] = key;
    writeArchive(archive, entries, key);
    writeFile(settings, packaged.dump(2) + "\n");
  });
}

} // namespace pack
