#pragma once

#include "base/Format.h"

#include <unistd.h>

#include <filesystem>
#include <string>

// A new, empty folder for one test, deleted afterwards. Tests can run in parallel.
//
//   const TempFolder folder("mails");
//   World world(loop, {.state = folder});
class TempFolder {
public:
  explicit TempFolder(const std::string& name)
      : path_(std::filesystem::temp_directory_path() / Format("{0}_{1}", name, getpid())) {
    std::filesystem::remove_all(path_);
    std::filesystem::create_directories(path_);
  }
  ~TempFolder() { std::filesystem::remove_all(path_); }
  TempFolder(const TempFolder&) = delete;
  TempFolder& operator=(const TempFolder&) = delete;

  operator const std::filesystem::path&() const { return path_; }
  std::filesystem::path operator/(const std::string& name) const { return path_ / name; }

private:
  const std::filesystem::path path_;
};
