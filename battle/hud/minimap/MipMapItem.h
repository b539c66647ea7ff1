#pragma once

#include "battle/vehicle/VehicleBase.h"
#include "engine/ui/label.h"

class MapMarker;

// A vehicle on the map: an icon of its kind in the colour of its side, with an arrow for its heading.
class MipMapItem {
public:
  MipMapItem(const Ref<engine::Node>& instance, const Ref<VehicleBase>& vehicle);
  void Update();
  void ShowName(bool shown);
  void Remove() const;
  const Ref<VehicleBase>& GetVehicle() const { return vehicle_; }
  enum class Layer { Wreck, Teammate, Enemy, Followed };  // from the lowest on
  Layer DrawnIn() const;
  void MoveTo(int sibling) const { uiObj_->SetSiblingIndex(sibling); }

  static bool IsShown(const VehicleBase& vehicle);  // the player knows its position

private:
  engine::Color Color() const;

  Ref<engine::Node> uiObj_, arrow_;
  Ref<VehicleBase> vehicle_;
  Ref<MapMarker> marker_;
  Ref<engine::Sprite> icon_, heading_;
  Ref<engine::Label> name_;
};
