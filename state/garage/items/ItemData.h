#pragma once

#include "protocol/PROTO_ITEMPACK.h"
#include "tables/rows_item.h"

#include <memory>

// An item and its count: in the bag, as a reward or as a price.
struct ItemData {
  std::uint32_t Times = 0;  // a count whose meaning depends on the list
  PROTO_ITEMPACK::stItem mItem;
  const StdItem* mItemData = nullptr;  // never null
  // The item that was replaced by this one, because the player already owned it or had no room:
  // PROTO_ITEMPACK::SourceType and its row. 0: none.
  std::uint32_t mSourceType = 0, mSourceID = 0;

  std::uint32_t ItemID() const { return mItem.ItemID; }  // ID of the stack on the server
  std::uint32_t ItemStdID() const { return mItem.ItemStdID; }

  // Null if there is no such item.
  static std::shared_ptr<ItemData> CreatItemData(const PROTO_ITEMPACK::stItem& Item, std::uint32_t times = 0);
  static std::shared_ptr<ItemData> CreatItemData(std::uint32_t StdItemID, std::uint32_t Count, std::uint32_t times = 0);
  // The same for a record that lists the items that the player has received: ItemData::Received(one, one.std_id,
  // one.count).
  template <class T, class... What> static std::shared_ptr<ItemData> Received(const T& record, const What&... what) {
    auto item = CreatItemData(what...);
    if (item) {
      item->mSourceType = record.SourceType;
      item->mSourceID = record.SourceID;
    }
    return item;
  }

  // Whether the player already owns what the item turns into, permanently: a vehicle, paint, commander or title. False
  // for a missing row.
  static bool ShowOwnTip(const StdItem* row);
};
