/*
 * Keeps the server's pools, progress rewards and logs by pool number and answers questions about
 * them. Take replaces all three, while UpdateLotteryItem merges later changes into a stored pool.
 * The merge uses `opening` to recognise the answer to an opened box. For an unknown pool the
 * getters return null, 0 or an empty list.
 */
#include "state/economy/draws/boxes/LotteryServerData.h"

#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>

using namespace PROTO_LOTTERY;

void LotteryServerData::CheckServerLotteryState() {
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_LOTTERY, CM_LOTTERY_OPEN_STATUS);
}

void LotteryServerData::Take(const TSM_LOTTERY_RESULT& all) {
  LotteryList.clear();
  LotteryLogList.clear();
  LotteryProgressList.clear();
  opening = 0;  // its answer may have been lost with the connection
  // A pool without a shop row is left out here, and UpdateLotteryItem ignores it too.
  for (const Item& item : all.item_list)
    if (GetMetaData<StdGlobalShop>(item.lottery_id)) LotteryList[item.lottery_id] = item;
  for (const TProgress& progress : all.progress_list) LotteryProgressList[progress.lottery_id].push_back(progress);
  for (const Log& log : all.log_list) AddLotteryLog(log);
}

void LotteryServerData::UpdateLotteryItem(Item item) {
  if (!GetMetaData<StdGlobalShop>(item.lottery_id)) return;
  // For a pool that isn't listed yet, this creates an empty item, so the update adds the pool.
  Item& kept = LotteryList[item.lottery_id];
  // What is missing hasn't changed. Only after the player's last box, some servers send no count instead of 0.
  const bool opens = opening == item.lottery_id;
  if (opens) opening = 0;
  // Must run before `kept` is overwritten, since BoxCount reads the stored item. With 3 boxes
  // stored, a missing count keeps 3; with 1 stored and this pool being opened, it stays empty,
  // which BoxCount reports as 0.
  if (item.box_count.empty() && !(opens && BoxCount(item.lottery_id) == 1)) item.box_count = kept.box_count;
  if (item.progress.empty()) item.progress = kept.progress;
  if (item.reward_list.empty()) item.reward_list = kept.reward_list;
  kept = std::move(item);
}

void LotteryServerData::AddLotteryLog(const Log& log) {
  std::vector<Log>& logs = LotteryLogList[log.lottery_id];
  logs.push_back(log);
  const auto* most = GetMetaData<StdOther>(OtherRow::BoxLogLines);
  // The front is the oldest entry. Each call adds one, so removing one is enough to keep the
  // limit. Without the table row the limit is 0 and no entry stays.
  if (logs.size() > std::size_t(most ? most->type_int : 0)) logs.erase(logs.begin());
}

const LotteryServerData::Item* LotteryServerData::GetLotteryItem(std::uint32_t pool) const {
  const auto found = LotteryList.find(pool);
  return found == LotteryList.end() ? nullptr : &found->second;
}
std::int64_t LotteryServerData::SaleEnds() const {
  std::int64_t last = 0;
  for (const auto& [pool, item] : LotteryList) last = std::max(last, std::int64_t(item.end_time));
  return last;
}
std::uint32_t LotteryServerData::BoxCount(std::uint32_t pool) const {
  const Item* item = GetLotteryItem(pool);
  return item && !item->box_count.empty() ? item->box_count.front() : 0;
}
std::uint32_t LotteryServerData::LuckyValue(std::uint32_t pool) const {
  const Item* item = GetLotteryItem(pool);
  return item && !item->progress.empty() ? item->progress.front() : 0;
}

std::vector<RewardBox> LotteryServerData::LuckyAwards(std::uint32_t pool) const {
  std::vector<RewardBox> boxes;
  const Item* item = GetLotteryItem(pool);
  const auto found = LotteryProgressList.find(pool);
  if (!item || found == LotteryProgressList.end()) return boxes;
  for (const TProgress& progress : found->second) {
    RewardBox& box = boxes.emplace_back();
    box.id = progress.activie;
    box.needs = progress.activie;
    // The server lists claimed rewards by the progress they need, so that value is also the box's
    // id.
    box.claimed = std::ranges::count(item->reward_list, progress.activie) > 0;
    for (const TProgressItem& one : progress.item_list) box.rewards.push_back({one.item_id, one.item_count});
    // Pool 12 with idx 3 reads row 12003. Without such a row the box keeps its default icon.
    if (const auto* look = GetMetaData<StdGlobalShopactivevalue>(std::int64_t(pool) * 1000 + progress.idx))
      box.icon = look->active;
  }
  return boxes;
}
