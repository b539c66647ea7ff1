#pragma once

#include "garage/equipment/screens/EquipPanel.h"

// A mounted weapon in the garage, which can be replaced.
class VehicleEquipInfoUILogic : public EquipPanel {
private:
  bool HasOthers() const override;
  bool HasBetter() const override;
  bool HasRecommended() const override { return mShown.IsOwn(); }
  void LoadResource() override;
  void OnChangeEquip() override;  // opens or closes the list of other weapons
  void OnOpenRecommendEquip();    // opens or closes the recommendations
  template <class List> void Toggle();
};
