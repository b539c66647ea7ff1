#pragma once

#include "base/Bytes.h"

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

// The asset files of one place: a folder with all below it, or a bundle. A name finds its file in any letter case.
// Reading is safe from any thread.
class AssetFiles {
public:
  static AssetFiles InFolder(const std::filesystem::path& folder);   // empty when there is none
  static AssetFiles InBundle(const std::filesystem::path& archive);  // throws std::runtime_error when it is damaged

  struct File {
    std::string place;                     // on disk, or "archive: name"; for log lines too
    std::shared_ptr<const Bytes> content;  // of a file in a bundle
    Bytes Read() const;                    // throws std::runtime_error
  };
  const File* Find(std::string_view name) const;        // "Common/Models/Tank.obj"
  std::string PathOf(std::string_view bareName) const;  // "common/models/tank" of "Tank"; empty when there is none

private:
  std::map<std::string, File> files_;  // by name in lower case
};

std::string LowerCase(std::string_view path);

}  // namespace engine
