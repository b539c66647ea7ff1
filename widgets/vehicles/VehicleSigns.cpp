/*
 * Looks up the row of a vehicle and sets the class, flag and rank nodes by their names, hiding
 * those that have nothing to show.
 */
#include "widgets/vehicles/VehicleSigns.h"

#include "resources/looks/Players.h"
#include "resources/looks/Quality.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/LooseCell.h"

namespace {

struct Signs : LooseCell<> {
  using LooseCell::LooseCell;
  void Show(const StdVehicle* vehicle, int rank) {
    // Visibility is set before the early return, so a row that is filled again without a vehicle
    // loses its old signs.
    UpdateActive("ClassSign", vehicle != nullptr);
    UpdateActive("NationFlag", vehicle != nullptr);
    UpdateActive("RankSign", vehicle && rank > 0);
    if (!vehicle) return;
    UpdateSprite("ClassSign", AVehicleHelper::GetBgSourceTypeNameByVehicleRDType(vehicle->type, vehicle->have_type));
    UpdateTexture("NationFlag", UICommonUtil::CountryFlagPicture(vehicle->State));
    // At rank 0 the node is hidden already, and no sprite is looked up for it.
    if (rank > 0) UpdateSprite("RankSign", UICommonUtil::RankSign(rank));
  }
};

}  // namespace

void VehicleSigns::Show(std::uint32_t vehicle, int rank) const {
  if (RootObj) Signs(RootObj).Show(GetMetaData<StdVehicle>(int(vehicle)), rank);
}
