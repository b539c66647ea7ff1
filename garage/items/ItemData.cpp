/*
 * Builds an ItemData from a server record or from a bare id and count, and returns null if the
 * item table has no row for that id.
 */
#include "garage/items/ItemData.h"

#include "tables/store.h"

std::shared_ptr<ItemData> ItemData::CreatItemData(const PROTO_ITEMPACK::stItem& Item, std::uint32_t times) {
  const StdItem* row = GetMetaData<StdItem>(Item.ItemStdID);
  return row ? std::make_shared<ItemData>(ItemData{times, Item, row}) : nullptr;
}
std::shared_ptr<ItemData> ItemData::CreatItemData(std::uint32_t StdItemID, std::uint32_t Count, std::uint32_t times) {
  PROTO_ITEMPACK::stItem item;
  item.ItemStdID = StdItemID;
  item.Num = Count;
  return CreatItemData(item, times);
}
