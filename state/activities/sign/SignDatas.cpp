/*
 * Works out from signData which days and monthly awards are claimed and which can still be taken,
 * for the screen and its red dot.
 */
#include "state/activities/sign/SignDatas.h"

#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/ids.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <algorithm>

bool SignDatas::CheckSignStateByDayNum(int day) const {
  return std::ranges::count(signData.sign_list, std::uint32_t(day ? day : GetNowMonthDay())) > 0;
}
bool SignDatas::CheckSignAwardStateById(int id) const {
  return std::ranges::count(signData.idx_list, std::uint32_t(id)) > 0;
}

bool SignDatas::CanTake(const StdSignTotle& award) const {
  // The last two digits of the ID are the number of signed-in days required: an award with ID 207
  // needs 7 in this month.
  return !CheckSignAwardStateById(award.id) && GetThisMonthSignTime() >= award.id % 100;
}

std::vector<const StdSignTotle*> SignDatas::Awards() const {
  std::vector<const StdSignTotle*> awards;
  for (int days = 1; days <= DAY_COUNT; ++days)
    if (const auto* row = GetMetaData<StdSignTotle>(SignKey(GetNowMonth(), days))) awards.push_back(row);
  return awards;
}

bool SignDatas::IsShowRedPoint() const {
  if (!GuideDatas::IsFinished() || !FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::SignSystem)))
    return false;
  // Today's missing sign-in is enough; otherwise one award that can be taken lights the dot.
  return !CheckSignStateByDayNum(0) ||
         std::ranges::any_of(Awards(), [this](const auto* award) { return CanTake(*award); });
}
