/*
 * Rebuilds products only when their inputs differ from those of the last successful build.
 * addProduct compares a digest of the inputs with the one stored in the cache folder and queues
 * the function if it has to run; run then shares the queue among threads and records each digest
 * once its product is made. Errors from the queued functions are printed and counted, and the
 * remaining products are still built.
 */
#include "tools/pack/builder.h"

#include <openssl/evp.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <fstream>
#include <sstream>
#include <thread>

namespace pack {

std::string readFile(const fs::path& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) throw ContentError(path.string() + ": cannot be read");
  std::ostringstream bytes;
  bytes << file.rdbuf();
  return std::move(bytes).str();
}

void writeFile(const fs::path& path, std::string_view bytes) {
  if (fs::exists(path) && fs::file_size(path) == bytes.size() && readFile(path) == bytes) return;
  fs::create_directories(path.parent_path());
  // The bytes go to a temporary file beside the target, and the rename puts it in place, so a
  // reader of the target doesn't meet half of it.
  const fs::path temporary = path.string() + ".new";
  std::ofstream file(temporary, std::ios::binary);
  file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  // Closing flushes the stream, so the check below also notices a failure of the last write, such
  // as a full disk.
  file.close();
  if (!file) throw ContentError(path.string() + ": cannot be written");
  fs::rename(temporary, path);
}

std::string digest(std::string_view bytes) {
  unsigned char sum[EVP_MAX_MD_SIZE];
  unsigned int length = 0;
  EVP_Digest(bytes.data(), bytes.size(), sum, &length, EVP_sha256(), nullptr);
  std::string text;
  // Keeps 16 of the 32 bytes of SHA-256, which gives 32 hex digits.
  for (unsigned int i = 0; i < 16; ++i) {
    char hex[3];
    std::snprintf(hex, sizeof hex, "%02x", sum[i]);
    text += hex;
  }
  return text;
}

std::vector<fs::path> filesBelow(const fs::path& folder, std::string_view ending) {
  std::vector<fs::path> files;
  if (fs::exists(folder))
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder))
      if (entry.is_regular_file() && entry.path().string().ends_with(ending)) files.push_back(entry.path());
  // Directory iterators promise no order, but inputs built from this list must be the same in each
  // run.
  std::sort(files.begin(), files.end());
  return files;
}

void Builder::addProduct(std::string name, std::string inputs, std::vector<fs::path> files,
                         std::function<void()> make) {
  std::string sum = digest(inputs);
  // True for an empty list too; then the digest alone decides.
  const bool filesExist =
      std::all_of(files.begin(), files.end(), [](const fs::path& file) { return fs::exists(file); });
  if (filesExist && lastDigest(name) == sum) return;
  pending_.push_back({std::move(name), std::move(sum), std::move(make)});
}

std::string Builder::lastDigest(const std::string& name) const {
  const fs::path file = cache / name;
  return fs::exists(file) ? readFile(file) : "";
}

void Builder::run() {
  std::atomic<size_t> next = 0;
  const auto work = [&] {
    // The atomic counter gives each index to one thread. The queued functions must not call
    // addProduct, because the others read pending_ without a lock.
    for (size_t i = next++; i < pending_.size(); i = next++) {
      try {
        pending_[i].make();
        // Comes after make, so that a product that throws keeps its old digest and is queued again
        // next time.
        writeFile(cache / pending_[i].name, pending_[i].digest);
        std::lock_guard lock(mutex_);
        ++builtCount_;
      } catch (const std::exception& error) {
        reportError(error.what());
      }
    }
  };
  std::vector<std::jthread> workers;
  // Counts from 1 because the calling thread works too. hardware_concurrency may return 0.
  for (unsigned i = 1; i < std::max(1u, std::thread::hardware_concurrency()); ++i) workers.emplace_back(work);
  work();
  // Destroying a jthread joins it, so nobody uses the queue when it is cleared.
  workers.clear();
  pending_.clear();
}

void Builder::reportError(const std::string& text) {
  std::lock_guard lock(mutex_);
  ++errorCount_;
  std::fprintf(stderr, "%s\n", text.c_str());
}

} // namespace pack
