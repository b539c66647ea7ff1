#pragma once

#include "state/garage/properties/PropertyChanges.h"
#include "state/garage/vehicles/AVehicle.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

// The values of the player's selected vehicle: a panel of the lobby's main screen.
class VehiclePropertyUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnDetailsButtonClicl();
  class PropertyItemButton : public Cell<> {
  public:
    using Cell<>::Cell;
    void Init(const PropertyChange& value);
  };
  void OnVehicle(std::uint32_t) { ReloadDatas(); }

  CellList<PropertyItemButton> mPropertyItems;
};
