/*
 * Scans the whole table on each call; an unknown group gives an empty list.
 */
#include "rules/economy/PreviewItems.h"

#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>

std::vector<const StdPreviewItem*> PreviewItems(int group) {
  std::vector<const StdPreviewItem*> items;
  for (const StdPreviewItem& item : GetMetaDataMap<StdPreviewItem>())
    if (item.previewID == group) items.push_back(&item);
  // Stable, so that equal sortIDs keep the table's order.
  std::ranges::stable_sort(items, {}, &StdPreviewItem::sortID);
  return items;
}
