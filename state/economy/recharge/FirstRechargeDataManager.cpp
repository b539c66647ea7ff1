/*
 * Answers which first payment offers are visible, which can be bought and which daily rewards can
 * be claimed. Each answer is worked out anew from the server's list, the table rows and the
 * server's clock, so it can change without a message. An offer passes through up to two phases: it
 * is on sale until endtime, and then visible until showend for those who bought it.
 */
#include "state/economy/recharge/FirstRechargeDataManager.h"

#include "rules/economy/FirstPayments.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <functional>

namespace {

using Offer = FirstRechargeDataManager::Offer;

const StdFirstrecharge* RowOf(const Offer* offer) { return GetMetaData<StdFirstrecharge>(offer->stdid); }
FirstRechargeType TypeOf(const Offer& offer) {
  const auto* row = RowOf(&offer);
  return row ? FirstRechargeType(row->type) : FirstRechargeType::E_Normal;
}

bool IsBetween(std::uint64_t begin, std::uint64_t end) {
  // Both ends count as inside.
  const auto now = std::uint64_t(GlobalDatas::Datas().CurServerTime());
  return begin <= now && now <= end;
}

// The first payment is always offered, whatever its dates are.
bool IsShown(const Offer& offer) {
  return TypeOf(offer) == FirstRechargeType::E_FirstRecharge || IsBetween(offer.showbegin, offer.showend);
}

}  // namespace

std::vector<const Offer*> FirstRechargeDataManager::GetFirstRecharges(FirstRechargeType type) const {
  std::vector<const Offer*> offers;
  for (const Offer& one : CurrentFirstRechargeList)
    if (TypeOf(one) == type && IsShown(one)) offers.push_back(&one);
  // The highest Sort comes first; offers with the same Sort keep the order of the list.
  std::ranges::stable_sort(offers, std::greater(), [](const Offer* offer) { return RowOf(offer)->Sort; });
  return offers;
}

const Offer* FirstRechargeDataManager::Find(std::uint32_t offer) const {
  const auto found = std::ranges::find(CurrentFirstRechargeList, offer, &Offer::stdid);
  return found == CurrentFirstRechargeList.end() ? nullptr : &*found;
}

bool FirstRechargeDataManager::IsOpen(FirstRechargeType type) const {
  return std::ranges::any_of(CurrentFirstRechargeList, [type](const Offer& offer) {
    // A cur_day other than 0 marks a buyer, who still sees the offer after its sale.
    return TypeOf(offer) == type && IsShown(offer) && (offer.cur_day || IsBuyOpen(offer));
  });
}
bool FirstRechargeDataManager::IsBuyOpen(const Offer& offer) {
  const auto* row = RowOf(&offer);
  if (!row || !ChargeDatas::Ins().GetCardChargeItem(row->CommodityId)) return false;  // not every server sells it
  // The sale ends at endtime, not at showend. The first payment ignores both.
  return TypeOf(offer) == FirstRechargeType::E_FirstRecharge || IsBetween(offer.showbegin, offer.endtime);
}

std::map<int, const StdFirstrechargeAward*> FirstRechargeDataManager::GetFirstRechargeAwards(const Offer& offer) {
  const auto* row = RowOf(&offer);
  return row ? FirstPayments::AwardsOf(*row) : std::map<int, const StdFirstrechargeAward*>();
}

FirstRechargeDataManager::Award FirstRechargeDataManager::FirstRechargeAwardState(const Offer& offer,
                                                                                  const StdFirstrechargeAward& award) {
  if (std::ranges::count(offer.award_list, std::uint32_t(award.ID))) return Award::Taken;
  // On cur_day 2 the rewards of days 1 and 2 are claimable unless taken, and day 3 is later. With
  // cur_day 0 even day 1 is later.
  return std::int64_t(offer.cur_day) >= award.Day ? Award::Now : Award::Later;
}

bool FirstRechargeDataManager::IsReceived(FirstRechargeType type) const {
  // Also true if no offer of this type is visible.
  return std::ranges::all_of(GetFirstRecharges(type), [](const Offer* offer) {
    // An offer that wasn't bought and no longer can be has nothing left to claim, so it mustn't
    // hold back the answer.
    const bool missed = !offer->cur_day && !IsBuyOpen(*offer);
    return missed || std::ranges::all_of(GetFirstRechargeAwards(*offer), [offer](const auto& day) {
             return FirstRechargeAwardState(*offer, *day.second) == Award::Taken;
           });
  });
}

int FirstRechargeDataManager::ClaimsCount(FirstRechargeType type) const {
  int count = 0;
  // Offers that weren't bought add nothing, since their cur_day 0 is before day 1.
  for (const Offer* offer : GetFirstRecharges(type))
    for (const auto& [day, award] : GetFirstRechargeAwards(*offer))
      count += FirstRechargeAwardState(*offer, *award) == Award::Now;
  return count;
}
