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
    Shown("ClassSign", vehicle != nullptr);
    Shown("NationFlag", vehicle != nullptr);
    Shown("RankSign", vehicle && rank > 0);
    if (!vehicle) return;
    Look("ClassSign", AVehicleHelper::GetBgSourceTypeNameByVehicleRDType(vehicle->type, vehicle->have_type));
    Picture("NationFlag", UICommonUtil::CountryFlagPicture(vehicle->State));
    if (rank > 0) Look("RankSign", UICommonUtil::RankSign(rank));
  }
};

}  // namespace

void VehicleSigns::Show(std::uint32_t vehicle, int rank) const {
  if (RootObj) Signs(RootObj).Show(GetMetaData<StdVehicle>(int(vehicle)), rank);
}
