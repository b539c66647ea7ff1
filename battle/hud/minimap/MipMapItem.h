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
  const Ref<VehicleBase>& GetVehicle() const { return Vehicle; }
  enum class Layer { Wreck, Teammate, Enemy, Followed };  // from the lowest on
  Layer DrawnIn() const;
  void MoveTo(int sibling) const { UIObj->SetSiblingIndex(sibling); }

  static bool IsShown(const VehicleBase& vehicle);  // the player knows its position

private:
  engine::Color Color() const;

  Ref<engine::Node> UIObj, mArrow;
  Ref<VehicleBase> Vehicle;
  Ref<MapMarker> mMarker;
  Ref<engine::Sprite> mIcon, mHeading;
  Ref<engine::Label> mName;
};
