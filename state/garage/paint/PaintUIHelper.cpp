/*
 * Answers what screens ask about paints: their names and pictures, the vehicles they are for, the
 * tabs of a vehicle and the order of the paints in a tab. The answers combine the table rows with
 * PaintDataManager, which knows what the player has, and with the vehicle's weapons and applied
 * paints. Nothing is cached, so a screen has to ask again after a change.
 */
#include "state/garage/paint/PaintUIHelper.h"

#include "base/Enum.h"
#include "base/Format.h"
#include "core/util/AssetLoads.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Vehicles.h"
#include "rules/garage/PaintRules.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_equip.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <tuple>

namespace {

// The types of paint, in the order of their tabs.
constexpr struct {
  // A type needs a row here to get a name, a sprite and a tab. CanWear goes by the tabs, so no
  // vehicle could wear a type that is missing.
  EPaintType kind;
  std::string_view name, sprite;
} kPaintKinds[] = {{EPaintType::Paint, "ID_Paint", "paint_btn_type1"},
                   {EPaintType::Flag, "ID_Paint_Flag", "paint_btn_type2"},
                   {EPaintType::Applique, "ID_Paint_Applique", "paint_btn_type3"},
                   {EPaintType::Mascot, "ID_Paint_Mascot", "paint_btn_type4"},
                   {EPaintType::Theme, "ID_Theme", "paint_btn_type19"},
                   {EPaintType::MainCannon, "ID_Artillery", "paint_btn_type11"},
                   {EPaintType::Rocket, "ID_Rocket", "paint_btn_type15"},
                   {EPaintType::CassetteCannon, "ID_Cannon", "paint_btn_type12"},
                   {EPaintType::CassetteArtillery, "ID_RocketVehicle", "paint_btn_type17"},
                   {EPaintType::Artillery, "ID_EquipSlotName_19", "paint_btn_type18"},
                   {EPaintType::CassetteGun, "ID_Machine", "paint_btn_type13"},
                   {EPaintType::Mine, "ID_Mine", "paint_btn_type16"},
                   {EPaintType::Missile, "ID_Missile", "paint_btn_type14"},
                   {EPaintType::Ammo, "ID_Paint_AmmunitionTips", "paint_btn_type8"}};

bool IsOfSuit(const StdPaint& paint, std::int64_t suit) {
  // Reads suit_id1, suit_id2 and so on until one yields nothing, so the numbers must have no gap.
  for (int i = 1; const auto one = paint.GetIntProperty(Format("suit_id{0}", i)); ++i)
    if (one == suit) return true;
  return false;
}

// Both numbers delimit a range of StdPaintExtra rows, each of which names a vehicle (see
// NamesOfExtras).
bool IsForSingleVehicles(const StdPaint& paint) { return paint.FloorPaint != 0 || paint.CeilPaint != 0; }

bool IsWorn(const StdPaint& paint, const AVehicle& vehicle) {
  return std::ranges::count(vehicle.PaintIds, std::uint32_t(paint.id)) > 0;
}

// Sort key: applied paints (0), owned ones that fit, the most special first (1 to 3), obtainable ones for just this
// vehicle (4), owned ones that don't fit (5), other obtainable ones (6, 7).
int GroupOf(const StdPaint& paint, const AVehicle& vehicle) {
  // This comes first, so that an applied paint stays in front even if the player doesn't own it or
  // it doesn't fit.
  if (IsWorn(paint, vehicle)) return 0;
  const bool fits = PaintFits(paint, *vehicle.VehicleData());
  if (!PaintDataManager::Ins().GetOwnPaint(paint.id)) return !fits ? 7 : IsForSingleVehicles(paint) ? 4 : 6;
  // A range of single vehicles outweighs a vehicle type: a paint that has both is in group 1. For
  // paints that aren't owned, the type makes no difference: if they fit and have no range, they
  // are in group 6.
  return !fits ? 5 : IsForSingleVehicles(paint) ? 1 : paint.extra_vehicletype ? 2 : 3;
}

}  // namespace

std::string PaintUIHelper::GetPaintTypeName(EPaintType kind) {
  for (const auto& one : kPaintKinds)
    if (one.kind == kind) return L(one.name);
  return {};
}
std::string PaintUIHelper::GetPaintTypeSpriteName(EPaintType kind) {
  for (const auto& one : kPaintKinds)
    if (one.kind == kind) return std::string(one.sprite);
  return {};
}

// The decal's texture, or the icon if the paint replaces the model.
std::string PaintUIHelper::GetPaintPicture(const StdPaint& paint) {
  // The first texture that exists wins. The icon's path is returned without such a check.
  for (std::string path : {GamePathHelper::GetDecalPath(paint.icon), GamePathHelper::GetDecalMainPath(paint.icon)})
    if (AssetLoads::Exists<engine::Texture>(path)) return path;
  return GamePathHelper::GetIconPath(paint.icon);
}

// `all`: also variants, which mostly have the name of another vehicle.
static std::vector<std::string> NamesOfExtras(const StdPaint& paint, bool all) {
  constexpr int kVariants = 900000, kVariantsEnd = 1000000;
  std::vector<std::string> names;
  // Both ends belong to the range: 5 and 7 read the rows 5, 6 and 7. Starting at 1 or later means
  // that a paint without a range, with 0 and 0, reads none.
  for (std::int64_t id = std::max<std::int64_t>(paint.FloorPaint, 1); id <= paint.CeilPaint; ++id) {
    const auto* one = GetMetaData<StdPaintExtra>(id);
    // Variants are the IDs from 900000 to 999999; 1000000 is an ordinary vehicle again.
    if (!one || (!all && one->ExtraVehicle >= kVariants && one->ExtraVehicle < kVariantsEnd)) continue;
    const auto* vehicle = GetMetaData<StdVehicle>(one->ExtraVehicle);
    // Different vehicles may have the same name in the player's language, so the translated names
    // are compared, not the IDs.
    if (vehicle && !std::ranges::count(names, L(vehicle->name))) names.push_back(L(vehicle->name));
  }
  // Only a paint without any named vehicle falls back to its vehicle type. If it has none either,
  // the list stays empty, which callers read as "all vehicles".
  if (names.empty() && paint.extra_vehicletype)
    names.push_back(UICommonUtil::GetVehicleTypeName(int(paint.extra_vehicletype)));
  return names;
}
std::string PaintUIHelper::GetExtraName(const StdPaint& paint) {
  std::string all;
  for (const std::string& name : NamesOfExtras(paint, false)) AppendAnd(all, name);
  return all;
}
std::string PaintUIHelper::GetShortExtraName(const StdPaint& paint) {
  const auto names = NamesOfExtras(paint, true);
  return names.empty() ? "" : names.size() == 1 ? names.front() : names.front() + " …";
}

std::vector<PaintUIHelper::PaintTab> PaintUIHelper::GetVehiclePaintTabs(const AVehicle& vehicle) {
  std::vector<PaintTab> tabs;
  for (const auto& one : kPaintKinds) {
    // Types from kPaintsOfParts on belong to a weapon, and the difference is that weapon's type.
    // Types below it get a tab on every vehicle. A weapon that the vehicle has no slot for gets no
    // tab, while a slot that is still locked gets one with EquipState false.
    const int weapon = Num(one.kind) - kPaintsOfParts;
    if (weapon < 0)
      tabs.push_back({one.kind});
    else if (std::ranges::count(vehicle.EquipList(), weapon, &StdEquipSlot::equip_weapontype))
      tabs.push_back({one.kind, vehicle.EquipSlotIsUnlock(weapon)});
  }
  return tabs;
}

std::shared_ptr<AVehicle> PaintUIHelper::VehicleFor(const StdPaint& paint) {
  // False for null, so without a selected vehicle the search goes on with the player's own ones.
  const auto fits = [&paint](const auto& vehicle) { return vehicle && PaintFits(paint, *vehicle->VehicleData()); };
  if (auto selected = SelectedVehicle::Ins().Get(); fits(selected)) return selected;
  const auto& own = VehicleDatas::Ins().CurVehiclesHaveList;
  if (const auto one = std::ranges::find_if(own, fits); one != own.end()) return *one;
  // The last resort takes the first row in the table that fits, whether or not the player owns
  // that vehicle.
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
    if (PaintFits(paint, row)) return VehicleDatas::Ins().Of(std::uint32_t(row.id));
  return nullptr;
}

bool PaintUIHelper::CanWear(const AVehicle& vehicle, const StdPaint& paint) {
  // PaintFits goes by the table rows alone. The tabs add that the slot for this type must exist
  // and be open, so a vehicle from VehicleFor may still be unable to wear the paint.
  return PaintFits(paint, *vehicle.VehicleData()) &&
         std::ranges::any_of(GetVehiclePaintTabs(vehicle),
                             [&](const PaintTab& tab) { return tab.EquipState && Num(tab.PaintType) == paint.type; });
}

std::vector<const StdPaint*> PaintUIHelper::ListPaints(const AVehicle& vehicle, EPaintType kind) {
  const PaintDataManager& own = PaintDataManager::Ins();
  std::vector<const StdPaint*> list;
  for (const StdPaint& paint : GetMetaDataMap<StdPaint>())
    if (paint.type == Num(kind) &&
        (own.GetOwnPaint(paint.id) || (own.GetPaint(paint.id) && paint.audit_id <= 0 && paint.painting_display > 0) ||
         IsWorn(paint, vehicle)))  // a vehicle may come with it
      list.push_back(&paint);
  const std::int64_t suit = vehicle.VehicleData()->recommend_suit;
  // The parts of the key are compared in turn, and smaller ones come first. False sorts before
  // true, so paints of the recommended suit lead their group; with no suit, that part is the same
  // for all. The minus signs turn the order round: quality 5 becomes -5 and comes before quality
  // 3. The ID at the end settles ties, so the order is the same each time although the sort isn't
  // stable.
  std::ranges::sort(list, {}, [&](const StdPaint* paint) {
    return std::tuple(GroupOf(*paint, vehicle), suit == 0 || !IsOfSuit(*paint, suit), -paint->newskin,
                      paint->buymode_moneytype_1, -paint->painting_quality, paint->id);
  });
  return list;
}
