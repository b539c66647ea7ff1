#pragma once

#include "core/state/RunDatas.h"
#include "engine/assets/store.h"

#include <functional>
#include <memory>
#include <string>

// Loads assets at once, and lets code below the resource subsystem load them. ResourceSubsystem fills the functions, so
// that downloaded updates replace the files that came with the program; engine::assets knows only the latter.
//
//   AssetLoads::Load<engine::Material>("Common/Line")
struct AssetLoads : RunDatas<AssetLoads> {
  using Asset = std::shared_ptr<engine::Asset>;

  std::function<Asset(const std::string& path, const engine::AssetKind&)> load =
      [](const std::string& path, const engine::AssetKind& kind) { return engine::assets::Store().Load(kind, path); };
  std::function<void(const std::string& path, const engine::AssetKind&, Callback<void(const Asset&)>)> request =
      [](const std::string& path, const engine::AssetKind& kind, Callback<void(const Asset&)> done) {
        engine::assets::Store().LoadAsync(kind, path, std::move(done));
      };
  std::function<bool(const std::string& path, const engine::AssetKind&)> exists =
      [](const std::string& path, const engine::AssetKind& kind) { return engine::assets::Store().Exists(kind, path); };

  template <class T> static std::shared_ptr<T> Load(const std::string& path) {
    return std::dynamic_pointer_cast<T>(Ins().load(path, engine::KindOf<T>()));
  }
  template <class T> static bool Exists(const std::string& path) { return Ins().exists(path, engine::KindOf<T>()); }
};
