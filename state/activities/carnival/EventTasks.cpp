/*
 * Keeps the state of one event that lasts several days and combines it with the plan from the
 * tables into tasks, offers and boxes to show. Receive calls Begin before it stores anything, so
 * that a new run starts without the old progress; after that, the claimed, opened and bought ids
 * only grow until the next run. The Words given to the constructor choose the plan, the requests
 * and the unit of money, and the rest is shared by both kinds of event. Whatever comes from the
 * server ends with changed().
 */
#include "state/activities/carnival/EventTasks.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/util/ServerCalendar.h"
#include "core/util/TimeText.h"
#include "resources/GamePathHelper.h"
#include "rules/activities/TaskTexts.h"
#include "state/activities/tasks/TaskLog.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPicture.h"
#include "tables/rows_activity.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <iterator>
#include <utility>

using namespace PROTO_TASKCARNIVAL;
using namespace PROTO_TASKHALFMONTH;

const EventTasks::Words EventTasks::kCarnival{
    .plan = &CarnivalPlan,
    .claim =
        [](AnswerWait& wait, std::uint32_t task, std::uint32_t group) {
          constexpr std::string_view kPoints[] = {"七日狂欢完成任务", "七日狂欢活动类别完成任务", "老兵回归完成任务"};
          const auto* row = GetMetaData<StdCarnivalGroup>(group);
          // Type counts from 1, so 1 takes the first text and 3 the last. A group without a row,
          // or with another type, skips the PointEvent call, but its reward is requested all the
          // same.
          if (row && row->Type >= 1 && row->Type <= std::ssize(kPoints))
            Services::Ins().PointEvent(kPoints[row->Type - 1], std::to_string(task));
          wait.Send(TCM_TASKCARNIVAL_GETREWARD{.task_id = task, .group_id = group});
        },
    .openBox =
        [](AnswerWait& wait, std::uint32_t box, std::uint32_t group) {
          wait.Send(TCM_TASKCARNIVAL_GET_ACT_REWARD{.active_id = box, .group_id = group});
        },
    .buy = [](AnswerWait& wait, std::uint32_t offer,
              std::uint32_t group) { wait.Send(TCM_TASKCARNIVAL_BUY{.discount_id = offer, .group_id = group}); }};

const EventTasks::Words EventTasks::kHalfMonth{
    .plan = &HalfMonthPlan,
    .claim = [](AnswerWait& wait, std::uint32_t task,
                std::uint32_t group) { wait.Send(TCM_TASKHALFMONTH_GETREWARD{.task_id = task, .group_id = group}); },
    .openBox =
        [](AnswerWait& wait, std::uint32_t box, std::uint32_t group) {
          wait.Send(TCM_TASKHALFMONTH_GET_ACT_REWARD{.active_id = box, .group_id = group});
        },
    .buy = [](AnswerWait&, std::uint32_t, std::uint32_t) {},  // this event has no offers
    .cents = false};

// The same group can begin again after its end. Until then, only the first begin counts: other servers may send
// something else with later messages.
void EventTasks::Begin(int newGroup, std::int64_t from) {
  // A start at or after the known end means a new run of the same group. With an end of 1000, a
  // start of 1000 begins again, while 999 or an unknown 0 doesn't. As long as the end is 0, no new
  // run is recognised.
  const bool again = end && from >= end;
  if (newGroup == group && !again) {
    // The first record may have come without a start, so a later one can still fill it in.
    if (!begin) begin = from;
    return;
  }
  group = newGroup;
  begin = from;
  // Runs() reads the group assigned above, so this can't move up. Group 0 gets an empty plan.
  plan = Runs() ? words_->plan(group) : EventPlan();
  day = 0;
  // Receive skips zero values, so without this reset the old end and points could survive into the
  // new run.
  end = points = 0;
  progress_.clear();
  claimed_.clear();
  opened_.clear();
  bought_.clear();
  looked_.clear();
}

void EventTasks::Add(std::set<std::uint32_t>& all, const std::vector<std::uint32_t>& more) {
  // The set ignores ids it already has, so a full list and a list of just the new ids have the
  // same effect.
  all.insert(more.begin(), more.end());
  changed();
}

void EventTasks::ReceivePoints(std::int64_t now) {
  // 0 counts as not stated and keeps the old points; they return to 0 only in Begin.
  if (now) points = now;
  changed();
}

bool EventTasks::IsReached(int id) const { return EventPlan::IsReached(plan.FindDay(id), day); }

std::string EventTasks::WhenOpen(int id) const {
  const EventPlan::Day* row = plan.FindDay(id);
  // Event days count from 1 but the calendar's offset from 0: day 3 is offset 2 from the start.
  // Without a start time or a day number there is no date to name, and the general text is used.
  return row && row->day > 0 && begin
             ? Format(L("ID_Event_From"), GameUtil::DateText(ServerCalendar::Hour(row->day - 1, 0, begin)))
             : L("ID_Event_NotYet");
}

TaskStatus EventTasks::StatusOf(const EventPlan::Task& task) const {
  if (claimed_.contains(task.id)) return kTaskClaimed;
  const auto progress = progress_.find(task.id);
  // A task finished ahead of its day still counts as running, so it is neither claimable nor
  // counted by CountWaiting until the day is reached.
  return progress != progress_.end() && progress->second.isDone && IsReached(task.day) ? kTaskWaits : kTaskRuns;
}

std::vector<TaskData> EventTasks::TasksOf(int dayId, int tab) const {
  std::vector<TaskData> tasks;
  for (const EventPlan::Task& task : plan.tasks) {
    if (task.day != dayId || task.tab != tab) continue;
    const auto* condition = GetMetaData<StdTaskComplete>(task.condition);
    const std::string_view name = !task.text.empty() ? task.text : condition ? TaskTextOf(*condition) : "";
    TaskData data{.id = task.id,
                  .name = L(name),
                  .text = plan.IsAnnounced(task) ? L("ID_Event_SinceDay1") : TaskExplanation(name, task.about),
                  .status = StatusOf(task),
                  .points = task.points,
                  .rewards = task.rewards,
                  .jump = task.jump};
    SetGoal(data, task.condition);
    // Comes after SetGoal so that the server's numbers win. Progress beyond the goal is cut: 7 of
    // 5 becomes 5 of 5.
    if (const auto progress = progress_.find(task.id); progress != progress_.end()) {
      data.needed = progress->second.needed;
      data.reached = std::min(progress->second.reached, data.needed);
      data.unit = progress->second.unit;
    }
    if (!words_->cents) {
      // This division must come first, because the next line resets the unit to 1 while it
      // divides. With a unit of 100, 250 of 1000 becomes 2 of 10.
      data.reached /= data.unit;
      data.needed /= std::exchange(data.unit, 1);
    }
    // Stays below the steps above, which would otherwise write a number again.
    if (!task.counts) data.needed = 0;
    if (!IsReached(dayId)) data.locked = WhenOpen(dayId);
    tasks.push_back(std::move(data));
  }
  return tasks;
}

std::vector<EventPlan::Offer> EventTasks::OffersOf(int dayId, int tab) const {
  std::vector<EventPlan::Offer> offers;
  for (const EventPlan::Offer& offer : plan.offers)
    if (offer.day == dayId && offer.tab == tab) offers.push_back(offer);
  // False sorts before true, so bought offers go to the end, and both halves keep the plan's
  // order.
  std::ranges::stable_sort(offers, {}, [this](const auto& offer) { return IsBought(offer.id); });
  return offers;
}

std::vector<RewardBox> EventTasks::Boxes() const {
  std::vector<RewardBox> boxes;
  for (const EventPlan::Box& box : plan.boxes) {
    // Only the last box gets a picture of its prize, taken from its first reward; an item that
    // isn't in the tables leaves the picture empty.
    const auto* prize = box.last && !box.rewards.empty() ? GetMetaData<StdItem>(box.rewards[0].id) : nullptr;
    const std::string_view about = box.about.empty() ? box.name : box.about;
    RewardBox& shown = boxes.emplace_back(RewardBox{.id = box.id,
                                                    .needs = box.needs,
                                                    .rewards = box.rewards,
                                                    .claimed = opened_.contains(box.id),
                                                    .name = box.name.empty() ? "" : L(box.name),
                                                    .caption = box.last && !about.empty() ? L(about) : "",
                                                    .picture = prize ? PictureOfItem(*prize) : ""});
    // For the last box the icon names a vehicle texture, which replaces the prize's picture. For
    // the others it is the icon itself.
    if (box.last && !box.icon.empty())
      shown.picture = GamePathHelper::GetVehicleTexturePath(box.icon);
    else if (!box.icon.empty())
      shown.icon = box.icon;
    // Empty table fields leave the defaults of RewardBox in place.
    if (!box.ground.empty()) shown.ground = box.ground;
    if (!box.openGround.empty()) shown.openGround = box.openGround;
  }
  return boxes;
}

int EventTasks::CountWaiting(int dayId, int tab) const {
  return int(std::ranges::count_if(plan.tasks, [&](const EventPlan::Task& task) {
    return (!dayId || task.day == dayId) && (!tab || task.tab == tab) && StatusOf(task) == kTaskWaits;
  }));
}

bool EventTasks::Reminds(const EventPlan::Offer& offer) const {
  return offer.reminds && !IsBought(offer.id) && IsReached(offer.day) &&
         ItemManager::HowMany(std::uint32_t(offer.price.id)) >= offer.price.count;
}
bool EventTasks::OfferWaits(int dayId, int tab) const {
  // Applies to a whole tab: once LookAt has recorded it, only offers that remind the player can
  // still give it a dot.
  const bool isNew = IsReached(dayId) && !looked_.contains({dayId, tab});
  return std::ranges::any_of(OffersOf(dayId, tab), [&](const EventPlan::Offer& offer) {
    return (isNew && !IsBought(offer.id)) || Reminds(offer);
  });
}
bool EventTasks::Waits() const {
  // Offers count here only through Reminds, so a tab that is merely new has its own dot without
  // making the whole event wait.
  return CountWaiting() > 0 || RewardBox::Waits(Boxes(), points) ||
         std::ranges::any_of(plan.offers, [this](const EventPlan::Offer& offer) { return Reminds(offer); });
}

const EventPlan::Day* EventTasks::Announced() const {
  // Takes the first match, so it relies on the plan listing its days in ascending order. The
  // result points into plan.days and is no longer valid once Begin replaces the plan.
  const auto next = std::ranges::find_if(
      plan.days, [this](const EventPlan::Day& one) { return one.day > day && !one.bubble.empty(); });
  return next == plan.days.end() ? nullptr : &*next;
}
