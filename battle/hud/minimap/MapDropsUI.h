#pragma once

#include "battle/hud/HudPanel.h"

#include <vector>

class DropBoxBullet;
class MapMarker;

// Marks the boxes on the map that drones have let down, and the way of a drone that still flies.
class MapDropsUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  void ShowPath(const DropBoxBullet& box);

  Ref<engine::Node> mTemplate;
  Ref<engine::Sprite> mPath;
  std::vector<Ref<MapMarker>> mMarkers;
};
