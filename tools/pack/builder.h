// Builds parts of the game's content, such as a font or an atlas, if their inputs have changed. Works in parallel, and
// reports errors in the content.
#pragma once

#include <filesystem>
#include <functional>
#include <mutex>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace pack {

namespace fs = std::filesystem;

// An error in the content. The message names the file.
struct ContentError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

std::string readFile(const fs::path& path); // throws ContentError
// Writes only if the file has other bytes, so that a running game reloads only what has changed.
void writeFile(const fs::path& path, std::string_view bytes);
std::string digest(std::string_view bytes);
// Returns all files below a folder whose paths end with `ending`, sorted.
std::vector<fs::path> filesBelow(const fs::path& folder, std::string_view ending);

class Builder {
public:
  Builder(fs::path content, fs::path out) : content(std::move(content)), out(std::move(out)) {}

  const fs::path content, out;
  const fs::path cache = out.string() + "-parts"; // intermediate files for the next run; the game doesn't use them

  // Queues `make`, unless the product was built from the same inputs and its files still exist.
  void addProduct(std::string name, std::string inputs, std::vector<fs::path> files, std::function<void()> make);
  // Returns the digest of the inputs from which the product was last built; empty if it never was.
  std::string lastDigest(const std::string& name) const;
  // Runs the queued functions on all cores.
  void run();

  void reportError(const std::string& text);
  int errorCount() const { return errorCount_; }
  int builtCount() const { return builtCount_; }

private:
  struct Product {
    std::string name, digest;
    std::function<void()> make;
  };
  std::vector<Product> pending_;
  std::mutex mutex_;
  int errorCount_ = 0, builtCount_ = 0;
};

} // namespace pack
