#pragma once

#include "battle/hud/HudPanel.h"

#include <vector>

class DropBoxBullet;
class MapMarker;

// Marks the boxes that drones have dropped on the map, and the paths of drones that still carry one.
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
