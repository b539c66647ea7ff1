#pragma once

#include "garage/equipment/screens/EquipPanel.h"

// A weapon of a vehicle, in the garage: others can take its place.
class VehicleEquipInfoUILogic : public EquipPanel {
private:
  bool HasOthers() const override;
  bool HasBetter() const override;
  bool HasRecommended() const override { return mShown.IsOwn(); }
  void LoadResource() override;
  void OnChangeEquip() override;  // the list of others comes, or goes again
  void OnOpenRecommendEquip();    // and so does what is recommended
  template <class List> void Toggle();
};
