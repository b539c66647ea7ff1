/*
 * Reads the rules of growth funds from their rows: who may buy one, for what, and what its tasks
 * give. Tasks point to their fund, and its template decides whether some of them are open to
 * everybody.
 */
#include "rules/economy/Funds.h"

#include "protocol/PROTO_FUND.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <utility>

namespace Funds {

bool IsExtra(const StdFundtask& task) { return task.UnlockReward == 1; }

bool IsForEverybody(const StdFundtask& task) {
  const auto* fund = GetMetaData<StdGrowthFund>(task.fund);
  return fund && fund->TheTemplate == kDouble && !IsExtra(task);
}

bool IsOpen(const StdGrowthFund& fund, std::uint32_t rank, std::uint32_t vip) {
  enum Limit { Rank = 1, Vip = 2 };
  // Any other limit means that the fund is open to all.
  return fund.OpenTheLimit == Rank  ? std::cmp_greater_equal(rank, fund.OpenTheParameters)
         : fund.OpenTheLimit == Vip ? std::cmp_greater_equal(vip, fund.OpenTheParameters)
                                    : true;
}

Items PriceOf(const StdGrowthFund& fund) {
  const std::int64_t what = fund.Purchasetypeparameter1, count = fund.Purchasetypeparameter2;
  switch (fund.Purchasetype) {
    // Money is priced as an item too, so callers handle one kind of list; an unknown purchase type
    // gives an empty one.
    case PROTO_FUND::EFundBuyType_Money: return {{MoneyItem(std::uint32_t(what)), count}};
    case PROTO_FUND::EFundBuyType_Item: return {{what, count}};
    default: return {};
  }
}

Items RewardOf(const StdFundtask& task) { return ReadPairs(task, "item{}", "number{}", PairRule::StopAtEmptyId); }

}  // namespace Funds
