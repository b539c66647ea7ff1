#pragma once

#include "base/Split.h"

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <string>

// The path of a program: its own path, or the first of that name in PATH. Empty if it can't be run.
inline std::string FindProgram(const std::string& name) {
  const auto runs = [](const std::string& path) {
    std::error_code error;
    return std::filesystem::is_regular_file(path, error) && access(path.c_str(), X_OK) == 0;
  };
  if (name.empty() || name.find('/') != name.npos) return runs(name) ? name : "";
  std::string found;
  const char* folders = std::getenv("PATH");
  ForEachPart(folders ? folders : "", ":", [&](std::string_view folder) {
    if (const std::string path = std::string(folder) + "/" + name; found.empty() && runs(path)) found = path;
  });
  return found;
}
