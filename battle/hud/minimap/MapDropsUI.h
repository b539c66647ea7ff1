#pragma once

#include "battle/hud/HudPanel.h"

#include <vector>

class MapMarker;

// Marks the boxes on the map that drones have let down.
class MapDropsUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  Ref<engine::Node> mTemplate;
  std::vector<Ref<MapMarker>> mMarkers;
};
