/*
 * Shows a vehicle as a small card and leads to its screen. Of gets from an item to its vehicle,
 * Show fills the card and keeps the vehicle, and Open, also called by the details button, passes
 * the kept one on.
 */
#include "widgets/offers/VehicleIn.h"

#include "core/util/ItemType.h"
#include "core/util/Text.h"
#include "engine/ui/drawn.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Vehicles.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/garage/vehicles/VehicleProperties.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/vehicles/VehicleSigns.h"

#include <algorithm>
#include <utility>

class VehicleUpgradeUILogic;

std::shared_ptr<AVehicle> VehicleIn::Of(std::uint32_t id) {
  const auto* item = GetMetaData<StdItem>(id);
  // The type is checked first, because item_to_param2 is read as a vehicle's ID only for items
  // that are vehicles.
  return GameUtil::IsVehicleType(item) ? VehicleDatas::Ins().Of(std::uint32_t(item->item_to_param2)) : nullptr;
}

void VehicleIn::LoadUI() {
  AddWidgetClickCallback(Part<engine::Node>("DetailsButton"), {*this, [this](const Ref<engine::Node>&) { Open(); }});
}

bool VehicleIn::Show(std::shared_ptr<AVehicle> vehicle) {
  mVehicle = std::move(vehicle);
  UpdateActive(RootObj, mVehicle != nullptr);
  // The kept vehicle is null by now as well, so Open does nothing, rather than show the previous
  // one.
  if (!mVehicle) return false;
  const StdVehicle& row = *mVehicle->VehicleData();
  UpdateLabel("VehicleName", L(row.name));
  UpdateTexture("VehicleIcon", GamePathHelper::GetIconPath(row.item_icon));
  UpdateSprite("VehicleTypeSprite", UICommonUtil::GetVehicleType(row.type, "3"));
  // A row with rank_begin 0 is shown with rank 1.
  VehicleSigns(RootObj).Show(std::uint32_t(row.id), std::max(row.rank_begin, 1));  // at which it comes
  if (Part<engine::Node>("VehicleGrade")) {
    mVehicle->GetVehicleScore(false);
    UpdateLabel("VehicleGrade", GameUtil::Localized(mVehicle->GradeScore()));
  }
  if (const auto chart = Part<engine::UIGraphics>("Graphics")) {
    const auto radar = VehiclePropertyManager::GetRadarParam(mVehicle->Setup());
    // Replaces the old points, so a card that is shown again doesn't add to them.
    chart->PointValues.assign(radar.begin(), radar.end());
  }
  return true;
}

void VehicleIn::Open() const {
  if (mVehicle) UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, mVehicle);
}
