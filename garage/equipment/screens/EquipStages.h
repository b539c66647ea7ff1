#pragma once

#include "protocol/PROTO_VEHICLE.h"
#include "widgets/growth/GrowthPanel.h"

// How weapons look in a GrowthPanel.
class EquipStages : public GrowthPanel {
protected:
  static Stage StepOf(const PROTO_VEHICLE::stEquip& equip);     // by rank and level
  static Stage VersionOf(const PROTO_VEHICLE::stEquip& equip);  // the version's stars
};
