/*
 * Turns the drop texts of a mission into data for item cells. One overload parses a text, the
 * other picks one of the mode's six by difficulty and victory.
 */
#include "widgets/rewards/PveDrops.h"

#include "tables/helpers.h"
#include "tables/rows_item.h"
#include "tables/rows_match.h"
#include "tables/store.h"

#include <algorithm>
#include <array>

std::vector<PublicItemData> PveDrops(std::string_view text) {
  std::vector<PublicItemData> drops;
  // "1000|6" becomes a cell with kPlainCount, "1001|0" one with kNoCount.
  for (const ItemCount& one : ReadItems(text))
    if (GetMetaData<StdItem>(one.id))
      drops.push_back({.ID = std::uint32_t(one.id),
                       .Count = std::uint32_t(one.count),
                       .MaxCount = one.count ? PublicItemUI::kPlainCount : PublicItemUI::kNoCount});
  return drops;
}

std::vector<PublicItemData> PveDrops(const StdPveMode& mode, int difficulty, PveVictory victory) {
  const std::array first{&mode.FDifficulty1Drop, &mode.FDifficulty2Drop, &mode.FDifficulty3Drop};
  const std::array each{&mode.Difficulty1Drop, &mode.Difficulty2Drop, &mode.Difficulty3Drop};
  // Difficulties count from 1. Values outside 1 to 3 are clamped, so 5 reads the third text.
  return PveDrops(*(victory == PveVictory::First ? first : each)[std::size_t(std::clamp(difficulty, 1, 3) - 1)]);
}
