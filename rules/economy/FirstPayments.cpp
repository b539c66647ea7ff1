/*
 * Finds the daily rewards of a payment offer and reads their items.
 */
#include "rules/economy/FirstPayments.h"

#include "tables/rows_shop.h"
#include "tables/store.h"

namespace FirstPayments {

std::map<int, const StdFirstrechargeAward*> AwardsOf(const StdFirstrecharge& offer) {
  std::map<int, const StdFirstrechargeAward*> awards;
  for (const StdFirstrechargeAward& row : GetMetaDataMap<StdFirstrechargeAward>())
    if (row.StdFirstrechargeId == offer.StdFirstrechargeAward) awards[row.Day] = &row;
  return awards;
}

Items ItemsOf(const StdFirstrechargeAward& award) {
  return ReadPairs(award, "Item{}", "Number{}", PairRule::StopAtEmptyPair);
}

}  // namespace FirstPayments
