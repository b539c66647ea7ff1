#pragma once

#include "engine/assets/store.h"

#include <filesystem>

namespace engine {

// An opened archive of asset files. Files that it lacks are loaded from the game's own store. When it is closed, loaded
// assets stay valid and running loads finish.
//
// A bundle is a zip with the files below the same paths as in data/assets, and an entry "main" that holds the path of
// the asset which it was made for.
class Bundle : public AssetStore {
public:
  // Null, after a log line, when the file is missing or damaged.
  static std::shared_ptr<Bundle> Open(const std::filesystem::path& archive);
  static void OpenAsync(std::filesystem::path archive, Callback<void(std::shared_ptr<Bundle>)> done);

  // The path of the asset of that bare name: the main one, if it is called so. Empty when there is none.
  std::string PathOf(std::string_view name) const;

  Bundle(AssetFiles files, std::shared_ptr<AssetStore> behind);

private:
  std::string main_;
};

}  // namespace engine
