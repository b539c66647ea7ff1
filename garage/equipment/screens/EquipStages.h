#pragma once

#include "protocol/PROTO_VEHICLE.h"
#include "widgets/growth/GrowthPanel.h"

// Base of the panels that upgrade weapons: describes a weapon's stages for the GrowthPanel.
class EquipStages : public GrowthPanel {
protected:
  static Stage StepOf(const PROTO_VEHICLE::stEquip& equip);     // the stage for its rank and level
  static Stage VersionOf(const PROTO_VEHICLE::stEquip& equip);  // the stage for its version, with the version's stars
};
