/*
 * Works out which funds the player sees, how far their goals are and how many rewards wait to be
 * claimed. FundList tells which funds are sold and bought, the task log has the status of each
 * reward, and the table rows tie both together by the fund's ID. Results are computed anew on each
 * call: FundTaskState rates a goal, the groups are sorted by it, and FundSataFinish uses them to
 * tell GetStdGrowthFunds which funds to hide.
 */
#include "state/economy/funds/GrowFundDataManager.h"

#include "base/MergeBy.h"
#include "rules/economy/Funds.h"
#include "state/economy/vip/VipDatas.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>

using namespace PROTO_FUND;

void GrowFundDataManager::Receive(const TFundInfo& message) {
  MergeBy(FundList, message, &TFundInfo::fundID);
  // Called after the merge, so that listeners who query the manager see the new state.
  onFundUpdate(message.fundID);
}

// The pointer leads into FundList, so don't keep it across a message that changes the list.
const TFundInfo* GrowFundDataManager::GetFundInfo(std::uint32_t fund) const {
  const auto found = std::ranges::find(FundList, fund, &TFundInfo::fundID);
  return found == FundList.end() ? nullptr : &*found;
}

std::vector<const StdGrowthFund*> GrowFundDataManager::GetStdGrowthFunds() const {
  std::vector<const StdGrowthFund*> funds;
  for (const StdGrowthFund& row : GetMetaDataMap<StdGrowthFund>()) {
    const auto id = std::uint32_t(row.ID);
    const bool open = Funds::IsOpen(row, GlobalDatas::Datas().Militaryrank(), VipDatas::Ins().GetVipLv());
    // A finished fund disappears only if its row has Hidden set to 1; others stay visible after
    // the last claim.
    if (GetFundInfo(id) && open && !(row.Hidden == 1 && FundSataFinish(id))) funds.push_back(&row);
  }
  // Higher values come first, and the stable sort keeps the table's order among equals.
  std::ranges::stable_sort(funds, std::greater(), &StdGrowthFund::Thesorting);
  return funds;
}

// One claimable reward makes the whole goal claimable, and it counts as claimed only when every
// reward is. Example: the task is claimed and one extra still runs. For a buyer that gives
// kTaskRuns, for others kTaskClaimed, because their extras aren't looked at.
std::uint32_t GrowFundDataManager::FundTaskState(const GrowFundTaskGroup& group) const {
  std::vector<std::uint32_t> states{tasks.StatusOf(std::uint32_t(group.task->id))};
  if (IsBuyTragetFund(std::uint32_t(group.task->fund)))
    for (const StdFundtask* one : group.extra) states.push_back(tasks.StatusOf(std::uint32_t(one->id)));
  if (std::ranges::count(states, std::uint32_t(kTaskWaits))) return kTaskWaits;
  return std::ranges::count(states, std::uint32_t(kTaskClaimed)) == std::ssize(states) ? kTaskClaimed : kTaskRuns;
}

std::vector<GrowFundTaskGroup> GrowFundDataManager::GetGrowFundTaskGroups(std::uint32_t fund) const {
  std::vector<GrowFundTaskGroup> groups;
  const auto& rows = GetMetaDataMap<StdFundtask>();
  for (const StdFundtask& row : rows)
    if (std::uint32_t(row.fund) == fund && !Funds::IsExtra(row)) groups.push_back({&row});
  // Needs a second pass, since an extra row may come before the task that it belongs to. Extras
  // without a matching task are left out.
  for (const StdFundtask& row : rows)
    for (GrowFundTaskGroup& group : groups)
      if (Funds::IsExtra(row) && std::uint32_t(row.fund) == fund && row.BelongTo == group.task->id)
        group.extra.push_back(&row);
  std::ranges::sort(groups, {}, [this](const GrowFundTaskGroup& group) {
    const std::uint32_t state = FundTaskState(group);
    // With task 3 claimed, 5 claimable and 7 running, the order is 5, 7, 3. The ID decides within
    // the same state.
    return std::pair(state == kTaskWaits ? 0 : state == kTaskRuns ? 1 : 2, group.task->id);
  });
  return groups;
}

bool GrowFundDataManager::IsBuyTragetFund(std::uint32_t fund) const {
  const TFundInfo* info = GetFundInfo(fund);
  if (!info || info->fundState != EFundState_TimeEnd)
    return info && (info->fundState == EFundState_Activate || info->fundState == EFundState_Finish);
  // It can't be bought any more, or not again. Only buyers have claimed everything.
  return std::ranges::all_of(GetMetaDataMap<StdFundtask>(), [&](const StdFundtask& row) {
    // Rows of other funds pass, so only this fund's tasks can make the answer false.
    return std::uint32_t(row.fund) != fund || tasks.StatusOf(std::uint32_t(row.id)) == kTaskClaimed;
  });
}
bool GrowFundDataManager::IsAnyFundBuy() const {
  return std::ranges::any_of(FundList, [this](const TFundInfo& one) { return IsBuyTragetFund(one.fundID); });
}

bool GrowFundDataManager::FundSataFinish(std::uint32_t fund) const {
  // The check for empty groups matters because all_of is true for an empty range: a bought fund
  // without goals would count as finished.
  const std::vector<GrowFundTaskGroup> groups = GetGrowFundTaskGroups(fund);
  return IsBuyTragetFund(fund) && !groups.empty() &&
         std::ranges::all_of(groups,
                             [this](const GrowFundTaskGroup& group) { return FundTaskState(group) == kTaskClaimed; });
}
bool GrowFundDataManager::HasFundTaskAward(std::uint32_t fund) const {
  return std::ranges::any_of(GetGrowFundTaskGroups(fund),
                             [this](const GrowFundTaskGroup& group) { return FundTaskState(group) == kTaskWaits; });
}
// Other servers also send the additional rewards of funds that the player hasn't bought, and tasks of hidden funds.
int GrowFundDataManager::ClaimsCount() const {
  if (!tasks.CountWaiting()) return 0;  // a shortcut, since red dots ask often
  int claims = 0;
  for (const StdGrowthFund* fund : GetStdGrowthFunds()) {
    const bool bought = IsBuyTragetFund(std::uint32_t(fund->ID));
    // Counts rewards, not goals: a claimable task with two claimable extras adds 3 for a buyer and
    // 1 for anybody else.
    claims += int(std::ranges::count_if(GetMetaDataMap<StdFundtask>(), [&](const StdFundtask& row) {
      return row.fund == fund->ID && (bought || !Funds::IsExtra(row)) &&
             tasks.StatusOf(std::uint32_t(row.id)) == kTaskWaits;
    }));
  }
  return claims;
}
