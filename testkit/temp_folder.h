// A temporary folder, deleted together with this object.
#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

struct TempFolder {
  const std::filesystem::path path;

  explicit TempFolder(const std::string& name)
      : path(std::filesystem::temp_directory_path() / (name + "-" + std::to_string(getpid()))) {
    std::filesystem::remove_all(path); // a run that was killed may have left the folder
    std::filesystem::create_directories(path);
  }
  ~TempFolder() { std::filesystem::remove_all(path); }
  TempFolder(const TempFolder&) = delete;
};
