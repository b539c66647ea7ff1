/*
 * Builds the sectors of the paints' wheel from the tables, one for each drop group, with the items
 * that its drops can bring.
 */
#include "state/garage/paint/draw/PaintingLotteryManager.h"

#include "tables/helpers.h"
#include "tables/rows_item.h"
#include "tables/rows_paint.h"
#include "tables/store.h"

#include <algorithm>

static std::vector<const StdItem*> ItemsOfGroup(std::int64_t group) {
  std::vector<const StdItem*> items;
  for (const StdPaintingDrop& drop : GetMetaDataMap<StdPaintingDrop>()) {
    if (drop.drop_id != group) continue;
    // Several drops of a group may contain the same item, which is listed once. IDs without an
    // item row are left out.
    for (const ItemCount& one : ReadPairs(drop, "item{}", "count{}", PairRule::StopAtEmptyId))
      if (const auto* item = GetMetaData<StdItem>(one.id); item && !std::ranges::count(items, item))
        items.push_back(item);
  }
  return items;
}

std::vector<PaintingJackpotData> JackpotDataList() {
  std::vector<PaintingJackpotData> sectors;
  for (const StdPaintingDropGroup& group : GetMetaDataMap<StdPaintingDropGroup>()) {
    const bool special = group.spicaldropgroup == 1;
    sectors.push_back({group.id, group.Sort, special, group.item_icon, ItemsOfGroup(group.id)});
    // Only special sectors are sorted by item ID; the others keep the order of the tables, which
    // decides their FirstItem.
    if (special) std::ranges::sort(sectors.back().ItemList, {}, &StdItem::id);
  }
  // Groups with the same Sort are ordered by their ID.
  std::ranges::sort(sectors, {}, [](const PaintingJackpotData& one) { return std::pair(one.SortID, one.StdGroupID); });
  return sectors;
}
