#include "state/garage/vehicles/VehicleFittings.h"
#include "state/social/titles/TitleNameManager.h"

// The player's title, portrait and frame apply to all vehicles.
void TitleFitting(const AVehicle&, VehicleSetup& setup) {
  using namespace PROTO_TITLE;
  for (const auto kind : {eTitleType_Title, eTitleType_HeadPic, eTitleType_HeadFrame})
    if (const std::uint32_t worn = TitleNameManager::Ins().Worn(kind))
      setup.All<TTitleData>().push_back({.title_id = worn});
}
