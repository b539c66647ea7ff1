#include "battle/arena/ArenaTitles.h"

#include "battle/arena/ArenaRoster.h"
#include "battle/vehicle/VehicleBase.h"
#include "tables/rows_battle.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "widgets/people/TitleHeadControl.h"

// The vehicle's record names what is shown on it. The list of players has all that they display.
const StdTitle* ArenaTitleOf(const VehicleBase& vehicle, PROTO_TITLE::ETitleType kind) {
  const std::uint32_t shown[] = {vehicle.Titles.title, vehicle.Titles.broadcast, vehicle.Titles.dieEffect};
  if (const StdTitle* title = TitleHeadControl::OfKind(shown, kind)) return title;
  const LoadingPlayerInfo* driver = ArenaRoster::Ins().Player(std::uint32_t(vehicle.GetVehicleID()));
  return driver ? TitleHeadControl::OfKind(driver->Player.titles, kind) : nullptr;
}

// The record names the row. In the game's own tables it has the number of its title.
static const StdTitlemodule* KillRowOf(const VehicleBase& vehicle) {
  if (const auto* named = GetMetaData<StdTitlemodule>(vehicle.Titles.broadcast)) return named;
  const StdTitle* title = ArenaTitleOf(vehicle, PROTO_TITLE::eTitleType_Broadcast);
  return title ? GetMetaData<StdTitlemodule>(title->ID) : nullptr;
}

const StdTitlemodule* KillBannerOf(const VehicleBase& vehicle) {
  const auto* row = KillRowOf(vehicle);
  return row && !row->module_1.empty() && !row->module_2.empty() && !row->module_3.empty() ? row : nullptr;
}

std::string KillIconOf(const VehicleBase* killer) {
  const auto* row = killer ? KillRowOf(*killer) : nullptr;
  return row && !row->iconresource.empty() ? row->iconresource : "tp_jisha_0";
}
