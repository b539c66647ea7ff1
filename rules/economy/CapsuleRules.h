#pragma once

#include "rules/economy/Prices.h"
#include "tables/constants.h"
#include "tables/helpers.h"
#include "tables/rows_lottery.h"
#include "tables/store.h"

#include <cstdint>
#include <string_view>

// Prices and rewards of the capsule machine. The odds are in data/server/draws.tsv, "capsules0" to "capsules6".
namespace CapsuleRules {

inline constexpr int kTopLevel = 7;  // stars
// Another colour always leaves one star, so that there is something to protect from two stars on.
inline constexpr int kSafeFrom = 2;

inline std::uint32_t TicketItem() { return std::uint32_t(Constant(OtherRow::CapsuleTicket)); }

template <class Row> const Row* RowAt(int machine, int level) {
  for (const Row& row : GetMetaDataMap<Row>())
    if (row.StdCapsuletoysid == machine && row.Starlevel == level) return &row;
  return nullptr;
}
// Null: there is no further capsule.
inline const StdCapsuletoysPrice* PriceAt(int machine, int level) {
  return level < kTopLevel ? RowAt<StdCapsuletoysPrice>(machine, level) : nullptr;
}
// Null: the machine has no such level.
inline const StdCapsuletoysAward* AwardAt(int machine, int level) { return RowAt<StdCapsuletoysAward>(machine, level); }
inline Items RewardsOf(const StdCapsuletoysAward& award) {
  return ReadPairs(award, "Reward{}", "RewardNum{}", PairRule::StopAtEmptyPair);
}
// For the most stars the player chooses one of these.
inline Items ChoicesOf(const StdCapsuletoysAward& award) {
  return award.Starlevel < kTopLevel ? Items() : RewardsOf(award);
}
// Without a choice they get all of these.
inline Items BonusesOf(const StdCapsuletoysAward& award) {
  const Items bonuses = ReadPairs(award, "FixedBonus{}", "FixedBonusNum{}", PairRule::SkipEmptyPairs);
  return bonuses.empty() && award.Starlevel < kTopLevel ? RewardsOf(award) : bonuses;
}

// Tickets for play money, by their tag in charge.tsv.
inline const StdCapsuletoysTopup* PackOf(std::string_view tag) {
  for (const StdCapsuletoysTopup& row : GetMetaDataMap<StdCapsuletoysTopup>())
    if (row.Product == tag) return &row;
  return nullptr;
}

}  // namespace CapsuleRules
