#pragma once

#include "ui/LooseCell.h"

#include <cstdint>
#include <memory>

class AVehicle;

// A vehicle, such as the one that an item brings, with its strengths as a chart and the way to its screen. Its object
// holds whichever of these the layout has: a `VehicleChart`, `VehicleSigns`, "VehicleName", "VehicleIcon",
// "VehicleTypeSprite", "VehicleGrade", "DetailsButton". It is hidden if there is no vehicle.
//
//   std::shared_ptr<VehicleIn> mVehicle;                need("Vehicle", mVehicle);
//   mVehicle->Show(bag.MainItem->ItemID);
class VehicleIn : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  bool Show(std::uint32_t item) { return Show(Of(item)); }
  bool Show(std::shared_ptr<AVehicle> vehicle);  // false: there is none
  void Open() const;

  static std::shared_ptr<AVehicle> Of(std::uint32_t item);  // null: it contains none

private:
  std::shared_ptr<AVehicle> mVehicle;
};
