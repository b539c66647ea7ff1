/*
 * Creates ItemData from a server record or from a row ID and a count, and tells whether the player
 * already owns what an item turns into. Both ways of creation end in the same row lookup, so a
 * missing row gives null instead of an item without a row. The ownership test asks the manager for
 * the kind of thing that the item becomes.
 */
#include "state/garage/items/ItemData.h"

#include "rules/economy/ItemKind.h"
#include "rules/garage/VehicleWays.h"
#include "state/crew/commanders/CommanderDataManager.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/social/titles/TitleNameManager.h"
#include "tables/store.h"

std::shared_ptr<ItemData> ItemData::CreatItemData(const PROTO_ITEMPACK::stItem& Item, std::uint32_t times) {
  const StdItem* row = GetMetaData<StdItem>(Item.ItemStdID);
  return row ? std::make_shared<ItemData>(ItemData{times, Item, row}) : nullptr;
}
// Fills in only the row ID and the count. ItemID keeps its default, since the result stands for no
// particular stack in the bag.
std::shared_ptr<ItemData> ItemData::CreatItemData(std::uint32_t StdItemID, std::uint32_t Count, std::uint32_t times) {
  PROTO_ITEMPACK::stItem item;
  item.ItemStdID = StdItemID;
  item.Num = Count;
  return CreatItemData(item, times);
}

bool ItemData::ShowOwnTip(const StdItem* row) {
  using namespace PROTO_ITEMPACK;
  // The branches below read the row without a check, so they rely on TurnsInto being false for a
  // null row.
  const auto is = [row](PROTO_ITEMPACK::ItemType kind) { return TurnsInto(row, kind); };
  if (is(ItemType_Vehicle)) {
    // A lent one can be had again, unless the player has the vehicle itself: silver comes instead.
    const auto* item = GetMetaData<StdVehicle>(row->item_to_param2);
    const bool isLent = item && WayOf(*item) == VehicleWay::Lent;
    const auto vehicle = VehicleDatas::Ins().GetVehicleById(isLent ? item->fight_convert_id : row->item_to_param2);
    const auto* record = vehicle && vehicle->IsOwn() ? &*vehicle->ServerDataVehicle() : nullptr;
    // Permanent means neither an end date nor a number of uses: a vehicle with either one set
    // doesn't count as owned.
    return record && !record->DueTime && !record->UseCount;
  }
  if (is(ItemType_Painting)) return PaintDataManager::Ins().CheckIsForeveryHave(row->item_to_param2);
  if (is(ItemType_Commander)) return CommanderDataManager::Ins().GetIsHave(row->item_to_param2);
  return is(ItemType_Title) && TitleNameManager::Ins().IsGet(std::uint32_t(row->item_to_param2));
}
