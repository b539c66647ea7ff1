#include "garage/vehicles/VehicleFittings.h"
#include "social/titles/TitleNameManager.h"

// What the player wears counts for whatever they drive.
void TitleFitting(const AVehicle&, VehicleSetup& setup) {
  using namespace PROTO_TITLE;
  for (const auto kind : {eTitleType_Title, eTitleType_HeadPic, eTitleType_HeadFrame})
    if (const std::uint32_t worn = TitleNameManager::Ins().Worn(kind))
      setup.All<TTitleData>().push_back({.title_id = worn});
}
