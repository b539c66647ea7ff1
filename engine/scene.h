#pragma once

#include "base/Callback.h"
#include "engine/engine.h"

#include <memory>
#include <string>
#include <string_view>

namespace engine {

class AssetRequest;
class AssetStore;

extern const AssetKind kSceneKind;  // of scene files

enum class LoadMode {
  Single,  // ends all other scenes and earlier loads first; only persistent nodes stay
  Additive,
};

// A scene that is being loaded. It always ends in Done or Failed.
class SceneLoad : public Shared {
public:
  enum class State { Loading, Done, Failed };
  State Current() const { return state_; }
  float Progress() const;  // 0 … 1

private:
  friend std::shared_ptr<const SceneLoad> LoadScene(std::string name, LoadMode mode, std::shared_ptr<AssetStore> from);
  void Enter(const std::string& name, LoadMode mode, Asset* file);
  std::weak_ptr<const AssetRequest> request_;
  std::uint64_t number_ = 0;
  State state_ = State::Loading;
};

// Loads "Scenes/NAME" of the game's files, or of a bundle: the files on other threads, its nodes at the end of a frame.
// Null if there is no such scene. An additive one becomes active only by SetActiveScene.
//
// The file: {"surroundings": {"fogStart": 100, "lightmaps": ["Scenes/Level01/Light0"]}, "nodes": [{…}, …]}, with nodes
// as in engine/assets/node_file.h.
std::shared_ptr<const SceneLoad> LoadScene(std::string name, LoadMode mode, std::shared_ptr<AssetStore> from = {});

// Called for each scene that was loaded, after its nodes were activated.
Callback<void(Scene&, LoadMode)>& OnSceneLoaded();

Scene* FindScene(std::string_view name);  // a loaded one
inline void SetActiveScene(Scene& scene) { Engine::Current().activeScene = &scene; }

}  // namespace engine
