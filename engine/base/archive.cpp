/*
 * Unpacks a whole zip archive from memory into a map from entry names to contents. openArchive
 * gives libzip a view of the caller's bytes, sets the password and lets readAll fetch one entry
 * after the other. The first failure ends the reading, and the result then carries the error but
 * no entries.
 */
#include "engine/base/archive.h"

#include <zip.h>

#include <memory>

namespace engine {

namespace {

constexpr zip_uint64_t kMaxEntrySize = 64u << 20, kMaxTotalSize = 256u << 20;

Archive::Error errorOf(int code) {
  return code == ZIP_ER_WRONGPASSWD || code == ZIP_ER_NOPASSWD ? Archive::Error::WrongPassword
                                                               : Archive::Error::Damaged;
}

Archive::Error readAll(zip_t* zip, std::unordered_map<std::string, std::string>& entries) {
  zip_uint64_t totalSize = 0;
  const zip_int64_t count = zip_get_num_entries(zip, 0);
  for (zip_int64_t i = 0; i < count; ++i) {
    const auto index = static_cast<zip_uint64_t>(i);
    zip_stat_t info;
    if (zip_stat_index(zip, index, 0, &info) != 0 || !(info.valid & ZIP_STAT_SIZE)) return Archive::Error::Damaged;
    totalSize += info.size;
    // The declared size is checked before memory for the entry is allocated. A huge size could
    // make the sum wrap around, but the first comparison refuses it anyway.
    if (info.size > kMaxEntrySize || totalSize > kMaxTotalSize) return Archive::Error::TooLarge;
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(zip, index, 0), zip_fclose);
    if (!file) return errorOf(zip_error_code_zip(zip_get_error(zip)));
    std::string content(info.size, '\0');
    // libzip verifies the checksum at the end of the entry, so read one byte more than its size.
    char extraByte;
    // A short read or a surplus byte can occur without a libzip error. The code is then 0, which
    // errorOf turns into Damaged.
    if (zip_fread(file.get(), content.data(), info.size) != static_cast<zip_int64_t>(info.size) ||
        zip_fread(file.get(), &extraByte, 1) != 0)
      return errorOf(zip_error_code_zip(zip_file_get_error(file.get())));
    entries[info.name] = std::move(content);
  }
  return Archive::Error::None;
}

} // namespace

Archive openArchive(std::string_view bytes, std::string_view password) {
  Archive archive;
  archive.error = Archive::Error::Damaged;
  if (bytes.empty()) return archive; // libzip would open this as an archive without entries
  zip_error_t error;
  zip_error_init(&error);
  const std::unique_ptr<zip_error_t, void (*)(zip_error_t*)> errorCleanup(&error, zip_error_fini);
  zip_source_t* source = zip_source_buffer_create(bytes.data(), bytes.size(), 0, &error);
  if (!source) return archive;
  const std::unique_ptr<zip_t, void (*)(zip_t*)> zip(zip_open_from_source(source, ZIP_RDONLY, &error), zip_discard);
  if (!zip) {
    // libzip takes over the source only if opening succeeds, so after a failure it is freed here.
    zip_source_free(source);
    return archive;
  }
  // The temporary string adds the terminating zero that a string_view may lack.
  if (!password.empty()) zip_set_default_password(zip.get(), std::string(password).c_str());
  archive.error = readAll(zip.get(), archive.entries);
  if (archive.error != Archive::Error::None) archive.entries.clear();
  return archive;
}

} // namespace engine
