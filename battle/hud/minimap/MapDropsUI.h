#pragma once

#include "battle/hud/HudPanel.h"

#include <vector>

class DropBoxBullet;
class MapMarker;
struct StdMeleeMapDrop;

// Marks the boxes that drones have dropped on the map, and the paths of drones that still carry one.
class MapDropsUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  void ShowPath(const DropBoxBullet& box);
  static void Dress(const Ref<engine::Node>& marker, const StdMeleeMapDrop* look);  // null: of no known kind

  Ref<engine::Node> mTemplate;
  Ref<engine::Sprite> mPath;
  std::vector<Ref<MapMarker>> mMarkers;
};
