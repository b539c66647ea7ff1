/*
 * Keeps the server's packs in one list and joins them by buy_id with the tables, which give their
 * maximum, order and prizes. A new list replaces the old one and is sorted on arrival, while a
 * later answer about one pack overwrites its entry in place. An entry's index therefore holds
 * until the next list, and the page uses it as its page number.
 */
#include "economy/draws/lucky/LuckyDrawDataManager.h"

#include "state/activities/ActivityDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_lottery.h"
#include "tables/store.h"

#include <algorithm>

const StdLuckyBuy* LuckyDrawDataManager::GetLuckyBuyData(std::uint32_t id) { return GetMetaData<StdLuckyBuy>(id); }

std::uint32_t LuckyDrawDataManager::MaxLuckyValue(std::uint32_t id) {
  const auto* row = GetLuckyBuyData(id);
  return row ? std::uint32_t(row->maxLuckyValue) : 0;
}

void LuckyDrawDataManager::ReceiveActivityLuckyBuyList(std::vector<Info> list) {
  LuckyDrawList = std::move(list);
  // Packs without a row count as 0, and packs with equal sort keep the server's order.
  std::ranges::stable_sort(LuckyDrawList, std::greater(), [](const Info& one) {
    const auto* row = GetLuckyBuyData(one.buy_id);
    return row ? row->sort : 0;
  });
}

// An unknown buy_id is ignored, so this never adds a pack or moves one.
void LuckyDrawDataManager::ReplaceBuyInfo(const Info& info) {
  const auto same = std::ranges::find(LuckyDrawList, info.buy_id, &Info::buy_id);
  if (same != LuckyDrawList.end()) *same = info;
}

const LuckyDrawDataManager::Info* LuckyDrawDataManager::GetLuckyBuyInfoByID(std::uint32_t id) const {
  const auto info = std::ranges::find(LuckyDrawList, id, &Info::buy_id);
  return info == LuckyDrawList.end() ? nullptr : &*info;
}

bool LuckyDrawDataManager::CanOpenLottery(const Info& info) {
  return info.lucky_value >= MaxLuckyValue(info.buy_id) && info.reward_count == 0;
}

bool LuckyDrawDataManager::IsHaveLuckyInfo() const {
  return !LuckyDrawList.empty() && FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::LuckLottery));
}

std::int64_t LuckyDrawDataManager::Ends() const {
  std::int64_t last = 0;
  for (const Info& info : LuckyDrawList) last = std::max(last, ActivityDatas::Ins().EndOf(info.activity_id));
  return last;
}

// Starting at -1 with step 1 makes the scan begin at index 0 and cover the whole list.
bool LuckyDrawDataManager::IsShowRedPoint() const {
  return IsCanLottery(-1, 1) || (!IsClick && std::ranges::any_of(LuckyDrawList, &CanClickBuy));
}

bool LuckyDrawDataManager::IsCanLottery(int from, int step) const {
  // The pack at `from` isn't tested. With three packs, from 1 and step -1 looks at index 0 alone,
  // and step 1 at index 2 alone.
  for (int i = from + step; i >= 0 && i < int(LuckyDrawList.size()); i += step)
    if (CanOpenLottery(LuckyDrawList[std::size_t(i)])) return true;
  return false;
}

std::vector<PublicItemData> LuckyDrawDataManager::GetJackpotItemList(std::uint32_t id, JackpotType type, bool all) {
  std::vector<const StdLuckyBuyJackpot*> rows;
  for (const StdLuckyBuyJackpot& row : GetMetaDataMap<StdLuckyBuyJackpot>())
    if (std::uint32_t(row.luckyBuyID) == id && row.type == std::int32_t(type) && (all || row.showJackpot == 1))
      rows.push_back(&row);
  std::ranges::stable_sort(rows, std::greater(), &StdLuckyBuyJackpot::sort);
  std::vector<PublicItemData> items;
  for (const auto* row : rows) items.push_back({.ID = std::uint32_t(row->award), .Count = std::uint32_t(row->number)});
  return items;
}
