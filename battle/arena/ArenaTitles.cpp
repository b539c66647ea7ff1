#include "battle/arena/ArenaTitles.h"

#include "battle/arena/ArenaRoster.h"
#include "battle/vehicle/VehicleBase.h"
#include "widgets/people/TitleHeadControl.h"

const StdTitle* ArenaTitleOf(const VehicleBase& vehicle, PROTO_TITLE::ETitleType kind) {
  const LoadingPlayerInfo* driver = ArenaRoster::Ins().Player(std::uint32_t(vehicle.GetVehicleID()));
  return driver ? TitleHeadControl::OfKind(driver->Player.titles, kind) : nullptr;
}
