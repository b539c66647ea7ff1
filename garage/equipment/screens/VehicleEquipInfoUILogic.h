#pragma once

#include "garage/equipment/screens/EquipPanel.h"

// A weapon of a vehicle, in the garage: others can take its place.
class VehicleEquipInfoUILogic : public EquipPanel {
private:
  bool HasOthers() const override;
  void OnChangeEquip() override;  // the list of others comes, or goes again
};
