/*
 * Turns a vehicle id into a filled panel and then plays the panel's animation. The texts and the
 * icon come from the vehicle's row.
 */
#include "widgets/obtain/GetVehicleUILogic.h"

#include "tables/enums.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

namespace {

constexpr struct {
  EVehicleType type;
  std::string_view icon;
} kIcons[] = {{EVehicleType::Vehicle_Razi, "tp_map_zaiju1"},
              {EVehicleType::Vehicle_Helicopter, "tp_map_zaiju3"},
              {EVehicleType::Vehicle_Vavova, "tp_map_zaiju2"},
              {EVehicleType::Vehicle_Artillery, "tp_map_zaiju8"}};

}  // namespace

void GetVehicleUILogic::ShowUI(const Param& vehicle) {
  // A parameter without a number changes nothing, so the panel stays as hidden or visible as it
  // was.
  if (!vehicle.Int()) return;
  UpdateActive(mRoot, true);
  UpdateLabel(mRoot, "TitleLabel", L("ID_GetVehicleTip"));
  const StdVehicle* row = GetMetaData<StdVehicle>(*vehicle.Int());
  if (!row) return;
  UpdateLabel(mRoot, "Name", L(row->name));
  const auto* icon = std::ranges::find(kIcons, EVehicleType(row->type), [](const auto& one) { return one.type; });
  // A type that the list lacks leaves the sprite as it was.
  if (icon != std::end(kIcons)) UpdateSprite(mRoot, "VehicleType", std::string(icon->icon));
  UICommonUtil::PlayAnimation(mRoot);
}
