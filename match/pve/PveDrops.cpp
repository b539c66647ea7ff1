/*
 * Converts an item text into display data, marking a count of 0 with kNoCount and others with
 * kPlainCount.
 */
#include "match/pve/PveDrops.h"

#include "tables/helpers.h"

std::vector<PublicItemData> PveDrops(std::string_view text) {
  std::vector<PublicItemData> drops;
  for (const ItemCount& one : ReadItems(text))
    drops.push_back({.ID = std::uint32_t(one.id),
                     .Count = std::uint32_t(one.count),
                     .MaxCount = one.count ? PublicItemUI::kPlainCount : PublicItemUI::kNoCount});
  return drops;
}
