// Builds what has changed, several things side by side, and collects what is wrong with the content.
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

// Something is wrong with the content; the text names file and place.
struct ContentError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

std::string readFile(const fs::path& path); // throws Problem
// Leaves a file alone that already holds these bytes, so that a running game sees only real changes.
void writeFile(const fs::path& path, std::string_view bytes);
std::string digest(std::string_view bytes);
// All files below a folder with this ending, sorted.
std::vector<fs::path> filesBelow(const fs::path& folder, std::string_view ending);

class Builder {
public:
  Builder(fs::path content, fs::path out) : content(std::move(content)), out(std::move(out)) {}

  const fs::path content, out;
  const fs::path cache = out.string() + "-parts"; // what the next run needs again, and the game never

  // Runs `make` unless the product was built from the same inputs before and still has its files.
  void addProduct(std::string name, std::string inputs, std::vector<fs::path> files, std::function<void()> make);
  // Stands for what the product was last made from; empty when it never was.
  std::string lastDigest(const std::string& name) const;
  // Runs the collected work on all cores.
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
