#pragma once

#include "core/state/RunDatas.h"
#include "engine/assets/store.h"

#include <functional>
#include <memory>
#include <string>

// Lets code below the resource subsystem load assets. ResourceSubsystem fills both functions, so that downloaded
// updates replace the files that came with the program.
struct AssetLoads : RunDatas<AssetLoads> {
  using Asset = std::shared_ptr<engine::Asset>;

  std::function<Asset(const std::string& path, const engine::AssetKind&)> load =
      [](const std::string& path, const engine::AssetKind& kind) { return engine::assets::Store().Load(kind, path); };
  std::function<void(const std::string& path, const engine::AssetKind&, Callback<void(const Asset&)>)> request =
      [](const std::string& path, const engine::AssetKind& kind, Callback<void(const Asset&)> done) {
        engine::assets::Store().LoadAsync(kind, path, std::move(done));
      };
};
