/*
 * Answers questions about the material draws from the static tables; apart from the player's
 * vehicles it reads no changing state and stores nothing. Rows are grouped by a key made of
 * vehicle type and subtype, which leads to a draw, its name or its preview items. Previews go from
 * a draw's row through up to two item groups to the items, and are then filtered, freed of
 * duplicates and sorted. The ownership check follows the same path, but gathers the vehicles of
 * all draws for one vehicle type.
 */
#include "economy/draws/material/ShopMaterialNewLotteryManager.h"

#include "base/Format.h"
#include "core/util/AssetLoads.h"
#include "core/util/ItemType.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Vehicles.h"
#include "rules/economy/PreviewItems.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/helpers.h"
#include "tables/row_names.h"
#include "tables/rows_equip.h"
#include "tables/rows_shop.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/offers/NotToday.h"

#include <algorithm>
#include <iterator>

namespace {

using PROTO_ITEMPACK::ItemType_Equip;

// The items of a preview's groups of type `kind`, or of all groups if it is 0.
std::vector<const StdPreviewItem*> ItemsOf(int preview, int kind) {
  std::vector<const StdPreviewItem*> items;
  const auto* row = GetMetaData<StdPreview>(preview);
  if (!row) return items;
  // A group number of 0 or less means that the slot is empty. An item in both groups is returned
  // twice, so callers remove duplicates themselves.
  for (const auto& [group, type] : {std::pair(row->itemgroup1, row->type1), {row->itemgroup2, row->type2}})
    if (group > 0 && (!kind || type == kind)) std::ranges::copy(PreviewItems(group), std::back_inserter(items));
  return items;
}

void AddPreview(std::vector<ShopMaterialPreviewData>& list, const StdPreviewItem& shown) {
  const auto* item = GetMetaData<StdItem>(shown.itemID);
  // The first entry for an item wins. Items without a preview icon or a row are left out.
  if (shown.icon.empty() || !item || std::ranges::count(list, shown.itemID, &ShopMaterialPreviewData::ID)) return;
  const bool vehicle = GameUtil::IsVehicleType(item) && GetMetaData<StdVehicle>(item->item_to_param2);
  // What remains is either a vehicle with its own row or something that turns into equipment;
  // other items have no place in the preview.
  if (!vehicle && !TurnsInto(item, ItemType_Equip)) return;
  const std::string own = GamePathHelper::GetShopPreviewPath(shown.icon);  // of vehicles: larger than their icon
  // Not every vehicle has a large picture, so its existence is checked before the path is used;
  // the icon is the fallback.
  const bool has = vehicle && AssetLoads::Exists<engine::Texture>(own);
  const auto* equip = vehicle ? nullptr : GetMetaData<StdEquip>(item->item_to_param2);
  list.push_back(
      {.ID = shown.itemID,
       .CustomID = vehicle ? item->item_to_param2 : 0,
       .SortKey = shown.sortID,
       .Picture =
           has ? own : GamePathHelper::GetIconPath(equip ? UICommonUtil::GetEquipIcon(*equip) : item->item_icon)});
}

}  // namespace

// CustomID is 0 for equipment, which therefore never counts as owned.
bool ShopMaterialPreviewData::IsOwned() const { return CustomID && VehicleDatas::Ins().IsOwnVehicleById(CustomID); }

namespace ShopMaterialNewLotteryManager {

// Type 2 with subtype 3 gives 303, and type 0 with subtype 3 gives 103. Keys stay distinct as long
// as subtypes are below 100.
int KeyOf(int vehicleType, int subtype) { return vehicleType * 100 + 100 + subtype; }
int KeyOf(const StdShopLotteryDrop& row) { return KeyOf(row.VehicleType, row.Subtypes); }
std::string OwnNameOf(const StdShopLotteryDrop& row) {
  return row.des.starts_with("ID_Shop_Materiel_") ? L(row.des) : "";  // other publishers explain the draw there
}
std::string NameOf(const StdShopLotteryDrop& row) {
  const std::string own = OwnNameOf(row);
  // Without a name of its own, a draw is named after its subtype, so draws of different vehicle
  // types can share a name.
  return own.empty() ? L(Format("ID_Shop_Materiel_{0}", row.Subtypes)) : own;
}

// Calls `call` for each row of the materials shop that has a subtype, in table order. It can't be
// stopped early, which is why the searches below test `found` to keep the first match.
template <class F> static void Each(F&& call) {
  for (const StdShopLotteryDrop& row : GetMetaDataMap<StdShopLotteryDrop>())
    if (std::uint32_t(row.shopID) == DrawShopId::Materials && row.Subtypes) call(row);
}

std::vector<std::shared_ptr<CommonTabData>> GetTabDataList(int subtype) {
  std::vector<std::shared_ptr<CommonTabData>> tabs;
  Each([&](const StdShopLotteryDrop& row) {
    const auto type = std::uint32_t(row.VehicleType);
    // Several rows can have the same vehicle type, and the first one makes its tab. Tickets aren't
    // divided by vehicle type, so they get no tabs.
    if (row.Subtypes != subtype || subtype == kTickets ||
        std::ranges::any_of(tabs, [type](const auto& tab) { return tab->CustomID == type; }))
      return;
    tabs.push_back(
        std::make_shared<CommonTabData>(CommonTabData{.TabIndex = row.VehicleType,
                                                      .CustomID = type,
                                                      .TabName = L(Format("ID_VehicleType_{0}", row.VehicleType)),
                                                      .IconName = UICommonUtil::GetVehicleType(row.VehicleType)}));
  });
  std::ranges::sort(tabs, {}, &CommonTabData::CustomID);
  return tabs;
}

// Returns the table's own row, or null if no draw has this key.
const StdShopLotteryDrop* GetStdShopLotteryDrop(int key) {
  const StdShopLotteryDrop* found = nullptr;
  Each([&](const StdShopLotteryDrop& row) {
    if (!found && KeyOf(row) == key) found = &row;
  });
  return found;
}

std::vector<ShopMaterialPreviewData> GetStdPreviewDataList(int key) {
  std::vector<ShopMaterialPreviewData> list;
  // All rows with this key contribute, so the list can combine the previews of several draws.
  Each([&](const StdShopLotteryDrop& row) {
    if (KeyOf(row) != key) return;
    for (const StdPreviewItem* item : ItemsOf(row.preview, 0)) AddPreview(list, *item);
  });
  // Lowest key first; items with equal keys stay in the order of the tables. Callers rely on this
  // when they take the front as the draw's main item.
  std::ranges::stable_sort(list, {}, &ShopMaterialPreviewData::SortKey);
  return list;
}

const StdShopLotteryDrop* GetLotteryAllStdShopLotteryDrop(int lotteryType) {
  const StdShopLotteryDrop* found = nullptr;
  Each([&](const StdShopLotteryDrop& row) {
    // Tickets are told apart by lotteryType, since the key holds only vehicle type and subtype.
    if (!found && row.Subtypes == kTickets && row.lotteryType == lotteryType) found = &row;
  });
  return found;
}

// `row` is the ID of a draw, not a key. Draws that aren't for vehicles give an empty pool.
std::vector<int> GetLotteryPoolVehicleID(std::uint32_t row) {
  constexpr int kVehicleGroup = 1;  // StdPreview.type1, type2
  std::vector<int> pool;
  const auto* draw = GetMetaData<StdShopLotteryDrop>(row);
  if (!draw || draw->Subtypes != kVehicles) return pool;
  // Looks beyond the given draw: two vehicle draws for the same vehicle type yield one common
  // pool, in which each vehicle appears once.
  for (const StdShopLotteryDrop& other : GetMetaDataMap<StdShopLotteryDrop>())
    if (other.Subtypes == kVehicles && other.VehicleType == draw->VehicleType)
      for (const StdPreviewItem* shown : ItemsOf(other.preview, kVehicleGroup))
        if (const auto* item = GetMetaData<StdItem>(shown->itemID); GameUtil::IsVehicleType(item))
          if (!std::ranges::count(pool, item->item_to_param2)) pool.push_back(item->item_to_param2);
  return pool;
}

bool IsAllOwned(std::uint32_t row) {
  const auto pool = GetLotteryPoolVehicleID(row);
  // all_of is true for an empty range, so without this test every draw that isn't for vehicles
  // would count as fully owned.
  return !pool.empty() &&
         std::ranges::all_of(pool, [](int vehicle) { return VehicleDatas::Ins().IsOwnVehicleById(vehicle); });
}

void AskIfAllOwned(std::uint32_t row, VoidFunctionCallback draw) {
  // With even one vehicle of the pool missing, the draw starts at once and no question appears.
  if (!IsAllOwned(row)) return draw();
  NotToday::Ask("LotteryOwnerPrefs", L("ID_LotteryAllOwerDes"), std::move(draw));
}

}  // namespace ShopMaterialNewLotteryManager
