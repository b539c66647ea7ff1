#pragma once

#include "engine/ui/widget.h"

#include <cstdint>

// What tells a vehicle at a glance: the sign of its class in the colour of how players get it, the flag of its nation
// and the number of its rank. Any row, card or screen can contain them, all or some: as a `VehicleSigns`
// (data/ui/common/VehicleSigns.ui), or each in its own place under the same name.
//
//   VehicleSigns(RootObj).Show(vehicle.BaseID, vehicle.CurRank);
class VehicleSigns {
public:
  explicit VehicleSigns(Ref<engine::Node> root) : RootObj(std::move(root)) {}
  void Show(std::uint32_t vehicle, int rank = 0) const;  // of StdVehicle; 0, as a rank too: there is none to show

private:
  Ref<engine::Node> RootObj;
};
