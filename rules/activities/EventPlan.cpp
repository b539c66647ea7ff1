/*
 * Turns the table rows of one event group into an EventPlan and answers look-ups in it. Both
 * builders set the title, then gather the days, then the tasks and, for carnivals, the offers, and
 * add the boxes at the end. The order matters for carnivals: their tasks and offers are kept only
 * if their day is already in the plan. Names, texts and sprites are views and not copies, so a
 * plan must not outlive the strings that they point to.
 */
#include "rules/activities/EventPlan.h"

#include "base/Format.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <algorithm>
#include <optional>
#include <tuple>

namespace {

// The id of a box is its group × kBoxes + the points that open it.
constexpr int kBoxes = 1000;

// Days have int ids and the rest unsigned ones, so the id's type is a parameter and no comparison
// mixes signs. The result points into the vector: don't keep it while the vector is changed or
// sorted.
template <class T, class Id> const T* FindIn(const std::vector<T>& all, Id id) {
  const auto found = std::ranges::find(all, id, &T::id);
  return found == all.end() ? nullptr : &*found;
}

template <class Row> Items RewardsIn(const Row& row) {
  return ReadPairs(row, "Reward{}", "RewardNum{}", PairRule::SkipEmptyIds);
}

// Group and points both come out of the id: 2150 is a box of group 2 that opens at 150 points. The
// tables name their columns differently, and whether there is a Mark decides at compile time which
// names are read. Without it, `last` and `about` keep their defaults.
template <class Row> EventPlan::Box BoxIn(const Row& row) {
  EventPlan::Box box{.id = std::uint32_t(row.ID), .needs = row.ID % kBoxes, .rewards = RewardsIn(row)};
  if constexpr (requires { row.Mark; }) {
    box.name = row.BoxName;
    box.last = row.Mark > 0;
    box.about = row.MarkDes;
    std::tie(box.icon, box.ground, box.openGround) = std::tie(row.BoxIcon, row.BoxIconBg, row.ReceiveBg);
  } else {
    box.name = row.boxName;
    std::tie(box.icon, box.ground, box.openGround) = std::tie(row.iconName, row.iconBg, row.iconClickBg);
  }
  return box;
}

template <class Row> void AddBoxes(EventPlan& plan, int group) {
  std::optional<EventPlan::Box> last;  // another group's
  // Ids below 1000 have no group in them and count for group 1: 150 means the same there as 1150.
  // Boxes of other groups are dropped, except that the latest one marked as the prize is held
  // back. A group without a prize of its own gets it, even if it has no boxes at all.
  for (const Row& row : GetMetaDataMap<Row>())
    if (EventPlan::Box box = BoxIn(row); std::max(1, int(row.ID / kBoxes)) == group)
      plan.boxes.push_back(std::move(box));
    else if (box.last)
      last = std::move(box);
  // One row can be the prize of all groups.
  if (last && std::ranges::none_of(plan.boxes, &EventPlan::Box::last)) plan.boxes.push_back(std::move(*last));
  // Has to come last, since a borrowed prize was appended behind the others and belongs where its
  // points put it.
  std::ranges::sort(plan.boxes, {}, &EventPlan::Box::needs);
}

// Rows with larger numbers come first.
template <class Row> std::vector<const Row*> Sorted() {
  std::vector<const Row*> rows;
  for (const Row& row : GetMetaDataMap<Row>()) rows.push_back(&row);
  // Stable, so that rows with equal numbers keep the table's order.
  std::ranges::stable_sort(rows, std::ranges::greater(), [](const Row* row) { return row->Thesorting; });
  return rows;
}

}  // namespace

const EventPlan::Day* EventPlan::FindDay(int id) const { return FindIn(days, id); }
const EventPlan::Task* EventPlan::FindTask(std::uint32_t id) const { return FindIn(tasks, id); }
const EventPlan::Offer* EventPlan::FindOffer(std::uint32_t id) const { return FindIn(offers, id); }
const EventPlan::Box* EventPlan::FindBox(std::uint32_t id) const { return FindIn(boxes, id); }

// Needs a bubble, so it is false for all tasks of HalfMonthPlan, which sets none.
bool EventPlan::IsAnnounced(const Task& task) const {
  const Day* day = FindDay(task.day);
  return day && !day->bubble.empty() && std::ranges::count(task.rewards, day->prize, &ItemCount::id);
}

EventPlan CarnivalPlan(int group) {
  EventPlan plan;
  if (const auto* row = GetMetaData<StdCarnivalGroup>(group))
    std::tie(plan.title, plan.titleGround) = std::tie(row->TitleImageName, row->TitleBg);
  for (const StdCarnival& row : GetMetaDataMap<StdCarnival>()) {
    if (row.GroupID != group) continue;
    EventPlan::Day day{.id = row.ID, .day = row.day, .name = row.Name, .prize = std::uint32_t(row.ItemID)};
    day.preview = row.Previewinadvance == 1;
    day.picture = row.Artfigure;
    constexpr int kPortrait = 3;  // previewType
    day.portrait = row.previewType == kPortrait;
    day.bright = day.preview || row.Highlight == 1;
    for (const auto& [id, name] : {std::pair<int, std::string_view>(row.Thelabel1, row.Thelabelname1),
                                   {row.Thelabel2, row.Thelabelname2},
                                   {row.Thelabel3, row.Thelabelname3},
                                   {row.Thelabel4, row.Thelabelname4},
                                   {row.Thelabel5, row.Thelabelname5},
                                   {row.Thelabel6, row.Thelabelname6}})
      if (id > 0) day.tabs.push_back({id, name});
    if (row.Openairbubbles == 1) day.bubble = row.bubblesDes;
    // If rows 5 and 9 are both for day 3 and 9 comes later, only 9 stays. Tasks and offers that
    // name 5 then find no day and are left out below.
    std::erase_if(plan.days,
                  [&](const EventPlan::Day& other) { return other.day == row.day; });  // the later row counts
    plan.days.push_back(std::move(day));
  }
  std::ranges::sort(plan.days, {}, &EventPlan::Day::day);
  for (const StdCarnivalTask* row : Sorted<StdCarnivalTask>())
    if (plan.FindDay(row->Carnival))
      plan.tasks.push_back({.id = std::uint32_t(row->ID),
                            .day = row->Carnival,
                            .tab = row->activity7d,
                            .condition = row->ConditionP1,
                            .text = row->describe,
                            .counts = row->Displaycount > 0,
                            .points = row->active,
                            .jump = row->guideButton,
                            .rewards = RewardsIn(*row)});
  // `before` is set only if the discount is below the whole share, so 0 marks an offer at its full
  // price. Offers in other currencies than gold never remind, whatever their row says.
  for (const StdCarnivalDiscount* row : Sorted<StdCarnivalDiscount>())
    if (plan.FindDay(row->Day))
      plan.offers.push_back({.id = std::uint32_t(row->ID),
                             .day = row->Day,
                             .tab = row->discountID,
                             .name = row->Discountedheadlines,
                             .price = {MoneyItem(std::uint32_t(row->currency)), Share(row->Theprice, row->discount)},
                             .before = row->discount < kWholeShare ? row->Theprice : 0,
                             .goods = ReadPairs(*row, "item{}", "number{}", PairRule::SkipEmptyIds),
                             .reminds = row->reddot == 1 && row->currency == PROTO_ITEMPACK::CurrencyType_Gold});
  AddBoxes<StdCarnivalValue>(plan, group);
  return plan;
}

EventPlan HalfMonthPlan(int group) {
  EventPlan plan;
  enum { kText = 1, kPicture };  // TitleType
  // Any other type, or a missing row, leaves both titles empty.
  if (const auto* row = GetMetaData<StdHalfMonthGroup>(group); row && row->TitleType == kText)
    plan.title = row->TitleName;
  else if (row && row->TitleType == kPicture)
    plan.titlePicture = row->TitleName;
  // Here the first row of a day wins, not the later one as in CarnivalPlan. Each day has one tab
  // with the day's own id, which the tasks below carry as day and as tab.
  for (const StdHalfMonth& row : GetMetaDataMap<StdHalfMonth>())
    if (row.GroupID == group && !std::ranges::count(plan.days, row.day, &EventPlan::Day::day))  // the first of each day
      plan.days.push_back({.id = row.ID, .day = row.day, .name = row.Name, .tabs = {{.id = row.ID}}});
  std::ranges::sort(plan.days, {}, &EventPlan::Day::id);
  // Chosen by their own group and not through the days, so FindDay can return null for a task's
  // day.
  for (const StdHalfMonthTask* row : Sorted<StdHalfMonthTask>())
    if (row->GroupID == group)
      plan.tasks.push_back({.id = std::uint32_t(row->ID),
                            .day = row->HalfMonth,
                            .tab = row->HalfMonth,
                            .condition = row->ConditionP1,
                            .text = row->Name,
                            .about = row->describe,
                            .points = row->active,
                            .jump = row->guideButton,
                            .rewards = RewardsIn(*row)});
  AddBoxes<StdHalfMonthValue>(plan, group);
  return plan;
}
