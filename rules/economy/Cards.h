#pragma once

#include "base/Clock.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/store.h"

#include <cstdint>

// Cards are bought for play money and give something each day. These are the names of their records, of the goods
// (activity_tag) and of their lines in data/server/cards.tsv.
namespace Cards {

inline constexpr char kMonth[] = "yueka", kSecondMonth[] = "varavadezanli";
inline constexpr char kVehicle[] = "68zhongshengka";                                      // for ever, with a vehicle
inline constexpr char kWeapons[] = "98zhongshengka", kBestWeapons[] = "198zhongshengka";  // with weapons to choose from
inline constexpr char kFirstPayment[] = "shouchong";

// Whole days, at times given in Unix seconds.
constexpr std::int64_t DaysLeft(std::int64_t due, std::int64_t now) { return (due - now) / Clock::kDay; }
// In its last days a month card can be renewed.
inline bool EndsSoon(std::int64_t due, std::int64_t now) {
  const auto* row = GetMetaData<StdOther>(OtherRow::MonthCardRenewal);
  return row && DaysLeft(due, now) <= row->type_int;
}

}  // namespace Cards
