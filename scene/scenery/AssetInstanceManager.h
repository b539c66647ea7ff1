#pragma once

#include "engine/component.h"

#include <memory>

class HexagonTerrain;

namespace engine {
struct Scene;
}

// Shows the small scenery of a map by the cells of its ground. While the game computes a frame, the background thread
// picks what the camera sees and how finely; the next frame draws it. Without a window it is picked only for
// screenshots.
class AssetInstanceManager : public engine::Component {
public:
  // The scene's; created on first use.
  static AssetInstanceManager& Manager(engine::Scene& scene);

  // Both wait for the thread: afterwards it doesn't use the terrain.
  void RegistHexagonTerrain(HexagonTerrain& terrain);
  void UnregistHexagonTerrain(HexagonTerrain& terrain);

  AssetInstanceManager();
  void OnLateUpdate() override;  // the camera has moved
  void OnDisable() override;

private:
  struct Filling;
  void Look();                        // updates the camera's position and view
  std::shared_ptr<Filling> filling_;  // only while the thread rests
};
