/*
 * Tells from a card's five pairs of mode and difficulty where it applies, and from the table of
 * offers whether it is sold.
 */
#include "rules/activities/MissionCards.h"

#include "tables/rows_battle.h"
#include "tables/rows_match.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

bool MissionCards::CountsIn(const StdDouble& card, std::uint32_t mode, int difficulty) {
  // For any other mode an empty pair matches nothing, so a card with only empty pairs is found
  // just by asking with 0.
  if (mode == 0) return card.Pattern1 == 0;
  const std::pair<std::int64_t, std::int64_t> places[] = {{card.Pattern1, card.difficulty1},
                                                          {card.Pattern2, card.difficulty2},
                                                          {card.Pattern3, card.difficulty3},
                                                          {card.Pattern4, card.difficulty4},
                                                          {card.Pattern5, card.difficulty5}};
  // A difficulty of 0 on either side fits: a pair of 4 and 2 counts in mode 4 at 2 and at 0, but
  // not at 3.
  return std::ranges::any_of(places, [&](const auto& place) {
    return place.first == mode && (place.second == 0 || difficulty == 0 || place.second == difficulty);
  });
}

bool MissionCards::IsForSale(const StdDouble& card) {
  const auto& offers = GetMetaDataMap<StdmobilizationPve>();
  return std::ranges::find(offers, card.ID, &StdmobilizationPve::StdDoubleID) != offers.end();
}
