/*
 * Stores the activity centre's tasks, goods and exchanges as the server's records and converts
 * them for display at each request. The updating methods change these records and call changed();
 * the getters pick those of one event, convert them with the helpers at the top and sort them. A
 * task or exchange with show_box 1 is the event's box, so BoxOf looks for it and the lists leave
 * it out. Waits combines these results, depending on the type of event, into one answer for its
 * red dot.
 */
#include "state/activities/centre/ActivityLines.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "resources/looks/Items.h"
#include "rules/activities/CentrePrice.h"
#include "rules/activities/TaskConditions.h"
#include "rules/economy/GoodsPrice.h"
#include "rules/economy/Prices.h"
#include "state/economy/RewardBox.h"
#include "state/garage/items/ItemData.h"
#include "state/garage/items/ItemManager.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <limits>

using namespace PROTO_ACTIVITY;

namespace {

Items ItemsOf(const std::vector<TITEM_INFO>& records) {
  Items items;
  for (const TITEM_INFO& one : records) items.push_back({one.item_id, one.count});
  return items;
}

ActivityLines::Trade TradeOf(const TACTIVITY_BUY& goods) {
  const std::int64_t price = CentrePrice(goods.price, goods.discount);
  // Money becomes an ordinary price item, so Possible can treat goods and exchanges alike. The old
  // price is kept only if the discount really lowers it: 100 reduced to 80 gives a before of 100,
  // an unchanged price gives 0.
  return {.id = goods.buy_id,
          .sold = true,
          .takes = {{MoneyItem(goods.currency_type), price}},
          .gives = ItemsOf(goods.item_list),
          .before = price < std::int64_t(goods.price) ? goods.price : 0,
          .done = goods.buy_count,
          .most = goods.max_count == kUnlimitedGoods ? std::nullopt : std::optional(goods.max_count)};
}
ActivityLines::Trade TradeOf(const TACTIVITY_EXCHANGE& exchange) {
  // Here a max_count of 0 means no limit, whereas goods have kUnlimitedGoods for that.
  return {.id = exchange.exchange_id,
          .takes = ItemsOf(exchange.befor_item_list),
          .gives = ItemsOf(exchange.after_item_list),
          .done = exchange.exchange_count,
          .most = exchange.max_count ? std::optional(exchange.max_count) : std::nullopt};
}

// Newer servers may sell goods that this game doesn't know: players couldn't see what they pay for.
bool IsKnown(const ActivityLines::Trade& trade) {
  // One known item is enough to keep a bundle. A trade that gives nothing is dropped too.
  return std::ranges::any_of(trade.gives, [](const ItemCount& one) { return GetMetaData<StdItem>(one.id); });
}

// A task as if it had only this condition.
TaskData ConditionOf(const TACTIVITY_TASK& task, const TTASK_CONDITION& one) {
  return {.id = task.task_id,
          .name = L(one.id),
          .text = TaskExplanation(one.id),
          .status = task.status,
          .reached = one.progressval,
          .needed = task.show_count ? one.max_count : 0,
          .unit = TaskConditions::UnitOf(one.complete_type)};
}

// The first condition that isn't met, and the others as its explanation: "Win battles: 2/3, Take flags: 0/5".
TaskData GoalOf(const TACTIVITY_TASK& task) {
  const auto& all = task.contion_list;
  if (all.empty()) return {.id = task.task_id, .status = task.status};
  const auto open = std::ranges::find_if(all, [](const auto& one) { return one.progressval < one.max_count; });
  // When all conditions are met, the last one stands for the task.
  const TTASK_CONDITION& next = open == all.end() ? all.back() : *open;
  TaskData goal = ConditionOf(task, next);
  // With several conditions the text becomes the list of the others, so the explanation of the
  // shown one has to go before the loop appends to it.
  if (all.size() > 1) goal.text.clear();
  for (const TTASK_CONDITION& one : all) {
    // Compares addresses, not contents, so that a second condition with the same values is still
    // listed.
    if (&one == &next) continue;
    const TaskData other = ConditionOf(task, one);
    const std::string progress = ProgressText(other);
    goal.text =
        UICommonUtil::Listed(goal.text, progress.empty() ? other.name : Format("{0}: {1}", other.name, progress));
  }
  return goal;
}

// Shows its first condition. Whether it is open is up to the server: it may have several, or none.
ActivityLines::Box TaskBoxOf(const TACTIVITY_TASK& task) {
  const auto& all = task.contion_list;
  const std::int64_t unit = all.empty() ? 1 : TaskConditions::UnitOf(all[0].complete_type);
  // Whole units are shown, rounded down, and at least 1 is needed: with a unit of 100, 250 of 1000
  // becomes 2 of 10, and a goal of 50 becomes 1 instead of 0.
  const std::int64_t needs = all.empty() ? 1 : std::max<std::int64_t>(all[0].max_count / unit, 1);
  const std::int64_t reached = all.empty() ? 0 : all[0].progressval / unit;
  // The status decides whether the box is full. While the task runs, progress stops one short, so
  // 10 of 10 is shown as 9; otherwise it equals the goal, whatever the counter says.
  return {.box = {.id = task.task_id,
                  .needs = needs,
                  .rewards = ItemsOf(task.item_list),
                  .claimed = task.status == kTaskClaimed},
          .progress = task.status == kTaskRuns ? std::min(reached, needs - 1) : needs};
}

}  // namespace

bool ActivityLines::Trade::IsOwned() const {
  // One such item is enough: a bundle counts as owned even if the player lacks its other items.
  return std::ranges::any_of(gives, [](const ItemCount& one) {
    const auto* item = GetMetaData<StdItem>(one.id);
    return item && IsHadOnce(*item) && ItemData::ShowOwnTip(item);
  });
}

int ActivityLines::Trade::Possible() const {
  if (IsOwned()) return 0;
  // The clamp keeps the rest from going negative when more was bought than the limit allows: 12 of
  // 10 leaves 0.
  std::int64_t count = most ? std::clamp<std::int64_t>(*most - done, 0, kLargestOrder) : kLargestOrder;
  // The scarcest price item decides. With 7 of an item that costs 2 and 10 of one that costs 5,
  // the results are 3 and 2, so 2 are possible. Items with a count of 0 are skipped, which also
  // prevents a division by zero.
  for (const ItemCount& one : takes)
    if (one.count > 0) count = std::min(count, ItemManager::HowMany(std::uint32_t(one.id)) / one.count);
  return int(count);
}

void ActivityLines::UpdataActivityTask(const TACTIVITY_TASK& task) {
  const auto same = std::ranges::find(tasks, task.task_id, &TACTIVITY_TASK::task_id);
  // An unknown task is added, so the server can introduce tasks with this message. For goods and
  // exchanges, an unknown id changes no record.
  if (same == tasks.end())
    tasks.push_back(task);
  else
    *same = task;
  changed();
}
void ActivityLines::UpdataActvityBuy(std::uint32_t id, std::uint32_t count) {
  // The count is the new total, not an increase.
  for (TACTIVITY_BUY& one : goods)
    if (one.buy_id == id) one.buy_count = count;
  changed();
}
void ActivityLines::UpdateExchange(std::uint32_t id, std::uint32_t count) {
  for (TACTIVITY_EXCHANGE& one : exchanges)
    if (one.exchange_id == id) one.exchange_count = count;
  changed();
}
void ActivityLines::Remove(const std::vector<std::uint32_t>& activities) {
  const auto isGone = [&](const auto& one) {
    return std::ranges::find(activities, one.activity_id) != activities.end();
  };
  std::erase_if(tasks, isGone);
  std::erase_if(goods, isGone);
  changed();
}

// Boxes are shown elsewhere, and a task only after those that lead to it: a hidden one may be done already.
bool ActivityLines::IsListed(const TACTIVITY_TASK& task) const {
  if (task.show_box == 1) return false;
  std::uint32_t needs = task.need_id;
  // Follows the prerequisites back to a task that has none. A single one that is missing or still
  // running hides the task, even if those before it are done.
  for (std::size_t i = 0; needs && i < tasks.size(); ++i) {  // ends even if an operator's tasks require each other
    const auto before = std::ranges::find(tasks, needs, &TACTIVITY_TASK::task_id);
    if (before == tasks.end() || before->status == kTaskRuns) return false;
    needs = before->need_id;
  }
  // Still set only if the steps ran out, as in a circle of prerequisites; such tasks stay hidden.
  return !needs;
}
bool ActivityLines::TaskWaits(std::uint32_t activity) const {
  return std::ranges::any_of(tasks, [&](const TACTIVITY_TASK& task) {
    // A box is visible without its prerequisites, so it skips the check that listed tasks need.
    return task.activity_id == activity && task.status == kTaskWaits && (task.show_box == 1 || IsListed(task));
  });
}

std::vector<TaskData> ActivityLines::TasksOf(std::uint32_t activity) const {
  std::vector<TaskData> shown;
  for (const TACTIVITY_TASK& task : tasks) {
    if (task.activity_id != activity || !IsListed(task)) continue;
    TaskData& data = shown.emplace_back(GoalOf(task));
    data.rewards = ItemsOf(task.item_list);
    data.jump = std::int32_t(task.button_id);
  }
  std::ranges::stable_sort(shown, {}, &TaskData::id);  // servers list and update them in any order
  return shown;
}

std::vector<ActivityLines::Trade> ActivityLines::TradesOf(std::uint32_t activity) const {
  struct Sorted {
    int state;
    std::uint32_t sort;
    Trade trade;
  };
  std::vector<Sorted> all;
  for (const TACTIVITY_BUY& one : goods)
    if (one.activity_id == activity) {
      Trade trade = TradeOf(one);
      // State 0 comes first and 2, for what is used up or owned, last. Goods for money stay at 0
      // even if the player can't pay. The braces are evaluated from left to right, so the trade is
      // moved only after its state is known.
      all.push_back({trade.IsLeft() && !trade.IsOwned() ? 0 : 2, one.sort, std::move(trade)});
    }
  for (const TACTIVITY_EXCHANGE& one : exchanges)
    if (one.activity_id == activity && one.show_box != 1) {
      Trade trade = TradeOf(one);
      // Exchanges have a middle state, 1, for those still on offer that the player can't pay yet.
      const int state = !trade.IsLeft() || trade.IsOwned() ? 2 : trade.Possible() ? 0 : 1;
      all.push_back({state, one.sort, std::move(trade)});
    }
  std::ranges::stable_sort(all, {}, [](const Sorted& one) { return std::pair(one.state, one.sort); });
  std::vector<Trade> trades;
  for (Sorted& one : all)
    if (IsKnown(one.trade)) trades.push_back(std::move(one.trade));
  return trades;
}

std::optional<ActivityLines::Box> ActivityLines::BoxOf(std::uint32_t activity) const {
  // Tasks are searched before exchanges, and the first box found is the only one shown.
  for (const TACTIVITY_TASK& task : tasks)
    if (task.activity_id == activity && task.show_box == 1) return TaskBoxOf(task);
  for (const TACTIVITY_EXCHANGE& one : exchanges)
    if (one.activity_id == activity && one.show_box == 1) {
      const Trade trade = TradeOf(one);
      const auto has = [](const ItemCount& price) { return ItemManager::HowMany(std::uint32_t(price.id)); };
      const auto missing =
          std::ranges::find_if(trade.takes, [&](const ItemCount& price) { return has(price) < price.count; });
      // After the exchange the player no longer has the price items, but the box still counts as full.
      const bool full = !trade.IsLeft() || missing == trade.takes.end();
      // A box that isn't full shows the first price item the player is short of: with 5 of 5 and 4
      // of 10, it shows 4 of 10. A full one shows its first price item, or 1 of 1 if it costs
      // nothing. The iterator is read only when not full, when it can't be the end.
      const std::int64_t needs = !full ? missing->count : trade.takes.empty() ? 1 : trade.takes[0].count;
      return Box{.box = {.id = one.exchange_id, .needs = needs, .rewards = trade.gives, .claimed = !trade.IsLeft()},
                 .progress = full ? needs : std::int64_t(has(*missing)),
                 .exchanged = true};
    }
  return std::nullopt;
}

bool ActivityLines::EnergyWaits() const {
  // The time is checked as well, so the dot disappears at the end without another message.
  return energy.active_status == EACTIVE_STATUS_ACTIVE && GlobalDatas::Datas().CurServerTime() < energy.end_time;
}

bool ActivityLines::Waits(const TACTIVITY& activity) const {
  const std::uint32_t id = activity.activity_id;
  const auto boxWaits = [&] {
    const auto box = BoxOf(id);
    return box && RewardBox::Waits({box->box}, box->progress);
  };
  switch (activity.activity_type) {
    case EACTIVITY_ENERGY: return EnergyWaits();
    case EACTIVITY_TASK: return TaskWaits(id) || boxWaits();
    case EACTIVITY_EXCHANGE: {
      // Comes before the box, so seeing the page silences the box too.
      if (looked.contains(id)) return false;
      const std::vector<Trade> trades = TradesOf(id);
      // Exchanges that can be paid sort before those that can't, so only the first trade is
      // tested.
      return boxWaits() || (!trades.empty() && trades[0].Possible() > 0);
    }
    default: return false;
  }
}
