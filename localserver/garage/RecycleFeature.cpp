/*
 * Turns a vehicle, or the progress made on it, back into items. Both handlers work out the returns
 * from the vehicle's setup, then change the garage, and give the items last.
 */
#include "localserver/garage/Garage.h"
#include "rules/garage/VehicleReturns.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_VEHICLE;

// Players break up vehicles that they don't need, or reset them to the first rank.
void RecycleFeature(Lobby& lobby) {
  lobby.On([](Player& player, const TCM_VEHICLE_BREAK& request) {
    const Garage::Owned owned = Garage::FindToReplace(player, request.VehicleStdID);
    const auto* row = GetMetaData<StdVehicle>(owned.vehicle);
    if (!row || !row->can_break) throw Refused(eRoom_NotForSale);
    // Has to come before Remove, which takes away the vehicle that the setup describes.
    const Items returns = VehicleReturns(Garage::SetupOf(player, owned), true);
    Garage::Remove(player, owned.vehicle);
    player.Give(returns);
  });
  lobby.On([](Player& player, const TCM_VEHICLE_RESET& request) {
    const Garage::Owned owned = Garage::FindToReplace(player, request.VehicleStdID);
    const auto parts = Garage::PartsOf(player, owned.vehicle);
    // A vehicle of rank 1 can still be reset if one of its parts has reached rank 2.
    const bool raised =
        owned.rank > 1 || std::ranges::any_of(parts, [](const stBasePart& part) { return part.Rank > 1; });
    if (!raised) throw Refused(eGarage_Lowest);
    const Items returns = VehicleReturns(Garage::SetupOf(player, owned), false);
    Garage::Reset(player, owned.vehicle);
    player.Give(returns);
  });
}
