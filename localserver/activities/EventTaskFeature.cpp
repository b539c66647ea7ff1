// Events with tasks for several days: a player's first week, the carnivals, the return of veterans (StdCarnival…), and
// the fortnight (StdHalfMonth…). Their tasks give points, which open boxes; some days have an offer.
#include "base/Clock.h"
#include "base/Format.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Shops.h"
#include "localserver/lobby/Midnight.h"
#include "protocol/PROTO_TASKCARNIVAL.h"
#include "protocol/PROTO_TASKHALFMONTH.h"
#include "rules/activities/EventPlan.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_activity.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <utility>

using namespace localserver;

namespace {

// The records of the two protocol areas, which have the same members.
struct CarnivalProtocol {
  using Data = PROTO_TASKCARNIVAL::TSM_TASKCARNIVAL_DATA;
  using Claimed = PROTO_TASKCARNIVAL::TSM_TASKCARNIVAL_REWARD_LIST;
  using Opened = PROTO_TASKCARNIVAL::TSM_TASKCARNIVAL_ACTIVE_LIST;
  using Points = PROTO_TASKCARNIVAL::TSM_TASKCARNIVAL_ACTIVE_UDPATE;
  using Ask = PROTO_TASKCARNIVAL::TCM_TASKCARNIVAL_DATA;
  using Claim = PROTO_TASKCARNIVAL::TCM_TASKCARNIVAL_GETREWARD;
  using OpenBox = PROTO_TASKCARNIVAL::TCM_TASKCARNIVAL_GET_ACT_REWARD;
};
struct HalfMonthProtocol {
  using Data = PROTO_TASKHALFMONTH::TSM_TASKHALFMONTH_DATA;
  using Claimed = PROTO_TASKHALFMONTH::TSM_TASKHALFMONTH_REWARD_LIST;
  using Opened = PROTO_TASKHALFMONTH::TSM_TASKHALFMONTH_ACTIVE_LIST;
  using Points = PROTO_TASKHALFMONTH::TSM_TASKHALFMONTH_ACTIVE_UDPATE;
  using Ask = PROTO_TASKHALFMONTH::TCM_TASKHALFMONTH_DATA;
  using Claim = PROTO_TASKHALFMONTH::TCM_TASKHALFMONTH_GETREWARD;
  using OpenBox = PROTO_TASKHALFMONTH::TCM_TASKHALFMONTH_GET_ACT_REWARD;
};

// One kind of event. The name is also part of the key for the tally of points, so changing it
// would lose the points of a run under way.
struct TaskEvent {
  std::string_view name;  // in the calendar, whose param is the group
  std::uint32_t type;     // StdCarnivalGroup::Type; 0: the fortnight
};
constexpr std::string_view kFirstWeek = "training";
constexpr TaskEvent kTaskEvents[] = {{kFirstWeek, 1}, {"carnival", 2}, {"veteran", 3}, {"halfmonth", 0}};

// The plans, each read on first use.
class EventPlans {
public:
  // The two tables number their groups separately, so the key also says which one is meant: group
  // 1 is {false, 1} for a carnival and {true, 1} for the fortnight. Types 1 to 3 share an entry,
  // as CarnivalPlan gets the group alone. References to the plans stay valid when more are added,
  // because std::map doesn't move its nodes; TaskRun relies on that.
  const EventPlan& Of(const TaskEvent& event, int group) {
    const auto [found, isNew] = plans_.try_emplace({event.type == 0, group});
    if (isNew) found->second = event.type ? CarnivalPlan(group) : HalfMonthPlan(group);
    return found->second;
  }

private:
  std::map<std::pair<bool, int>, EventPlan> plans_;
};

// A player's run of one of these events.
struct TaskRun {
  // Both references must outlive the run: one points into kTaskEvents, the other into EventPlans.
  // The Run itself is a copy.
  const TaskEvent& event;
  Run run;
  const EventPlan& plan;

  int Day() const {  // from 1 on
    // A run can still be asked about after its end. The day then stays the last one, because end -
    // 1 is still inside the run.
    const std::int64_t now = std::min(Clock::UnixTime(), run.end - 1);
    // Counts from midnight to midnight and rounds, since a change of the clocks makes a day 23 or
    // 25 hours long. Three days that add up to 71 hours give (71 + 12) / 24 = 3, so day 4; without
    // the half day they would give 2.
    return int((Midnight(0, now) - Midnight(0, run.begin) + Clock::kDay / 2) / Clock::kDay) + 1;
  }
  bool IsReached(int day) const { return EventPlan::IsReached(plan.FindDay(day), Day()); }
};

std::vector<TaskRun> RunsOf(const Player& player) {  // without those that are only announced
  std::vector<TaskRun> runs;
  for (const TaskEvent& event : kTaskEvents)
    if (const auto run = player.lobby.Part<Activities>().Now(player, event.name);
        run && run->begin <= Clock::UnixTime())
      runs.push_back({event, *run, player.lobby.Part<EventPlans>().Of(event, run->param)});
  return runs;
}

// Counted for the begin of the run, so a later run of the same event has points of its own.
Counter PointsIn(const Player& player, const TaskRun& of) {
  return player.Tally(Format("event points {0}", of.event.name), of.run.begin);
}
Counter BoughtIn(const Player& player, const TaskRun& of, std::uint32_t offer) {
  return player.Tally(Format("event offer {0}", offer), of.run.begin);
}

// A task or box of the fortnight can have the same id as one of a carnival, so these ids are shifted.
constexpr std::uint32_t kFortnight = 1'000'000;
// Task 5 of the fortnight becomes 1000005, task 5 of a carnival stays 5. This works as long as
// carnival ids are below a million. The task books get these ids, clients the plain ones.
std::uint32_t OwnId(const TaskEvent& event, std::uint32_t id) { return event.type ? id : id + kFortnight; }

// Announced tasks gain progress before their day has come. Claiming is stricter: it asks for
// IsReached.
bool Counts(const TaskRun& of, const EventPlan::Task& task) {
  return of.IsReached(task.day) || of.plan.IsAnnounced(task);
}

// A player's first week begins at rank 2: its first day also counts the battles that led there.
TaskBook::Task EntryOf(const TaskRun& of, const EventPlan::Task& task) {
  // The day can be null, hence the check below. The period ties progress and claims to this run,
  // while always lets the tasks concerned count what came before its begin.
  const EventPlan::Day* day = of.plan.FindDay(task.day);
  return {.id = OwnId(of.event, task.id),
          .conditions = {task.condition},
          .period = of.run.begin,
          .always = of.event.name == kFirstWeek && ((day && day->day == 1) || of.plan.IsAnnounced(task))};
}
std::vector<TaskBook::Task> TasksOf(const TaskRun& of) {
  std::vector<TaskBook::Task> tasks;
  for (const EventPlan::Task& task : of.plan.tasks)
    if (Counts(of, task)) tasks.push_back(EntryOf(of, task));
  return tasks;
}
std::vector<TaskBook::Task> BoxesOf(const Player& player, const TaskRun& of) {  // open ones
  std::vector<TaskBook::Task> boxes;
  // Boxes have no conditions of their own: they are listed once the points suffice. With 100
  // points, boxes that need 50 and 100 are listed, one that needs 150 isn't.
  for (const EventPlan::Box& box : of.plan.boxes)
    if (PointsIn(player, of) >= box.needs) boxes.push_back({.id = OwnId(of.event, box.id), .period = of.run.begin});
  return boxes;
}

// The groups of this kind of event, whether they run or not.
std::vector<int> GroupsOf(const TaskEvent& event) {
  std::vector<int> groups;
  const auto add = [&groups](const auto& rows) {
    for (const auto& row : rows) groups.push_back(row.ID);
  };
  event.type ? add(GetMetaDataMap<StdCarnivalGroup>()) : add(GetMetaDataMap<StdHalfMonthGroup>());
  return groups;
}

// A task book asks with nothing but an id, so this searches the groups of both tables until it is
// found. The parameter list chooses the tasks or the boxes of a plan. Rewards are found even for
// groups that don't run now, and an unknown id gives no items.
template <auto list> Items RewardFrom(const Player& player, std::uint32_t id) {
  for (const TaskEvent& event : kTaskEvents)
    for (const int group : GroupsOf(event)) {
      const auto& all = player.lobby.Part<EventPlans>().Of(event, group).*list;
      const auto found = std::ranges::find_if(all, [&](const auto& one) { return OwnId(event, one.id) == id; });
      if (found != all.end()) return found->rewards;
    }
  return {};
}

// Tasks and boxes have separate books with names of their own, because a task and a box can share
// an id. Each book gets one function that lists the current entries and one that finds the
// rewards.
constexpr TaskBook kEventTasks{"event",
                               [](const Player& player) {
                                 std::vector<TaskBook::Task> all;
                                 for (const TaskRun& of : RunsOf(player))
                                   std::ranges::copy(TasksOf(of), std::back_inserter(all));
                                 return all;
                               },
                               RewardFrom<&EventPlan::tasks>};
constexpr TaskBook kEventBoxes{"event box",
                               [](const Player& player) {
                                 std::vector<TaskBook::Task> all;
                                 for (const TaskRun& of : RunsOf(player))
                                   std::ranges::copy(BoxesOf(player, of), std::back_inserter(all));
                                 return all;
                               },
                               RewardFrom<&EventPlan::boxes>};

// ---- messages

template <class Protocol> void SendClaimed(const Player& player, const TaskRun& of) {
  typename Protocol::Claimed claimed{.group_id = std::uint32_t(of.run.param)};
  // Goes through the whole plan, not just TasksOf. The book is asked with the shifted id, the
  // client gets the plain one.
  for (const EventPlan::Task& task : of.plan.tasks)
    if (kEventTasks.IsClaimed(player, EntryOf(of, task))) claimed.task_list.push_back(task.id);
  player.Send(std::move(claimed));
}
template <class Protocol> void SendOpened(const Player& player, const TaskRun& of) {
  typename Protocol::Opened opened{.group_id = std::uint32_t(of.run.param)};
  for (const EventPlan::Box& box : of.plan.boxes)
    if (kEventBoxes.IsClaimed(player, {.id = OwnId(of.event, box.id), .period = of.run.begin}))
      opened.active_list.push_back(box.id);
  player.Send(std::move(opened));
}

template <class Protocol> void SendRun(const Player& player, const TaskRun& of) {
  typename Protocol::Data data{.active_value = std::uint32_t(PointsIn(player, of)),
                               .cur_day = std::uint32_t(of.Day()),
                               .begin_time = std::uint32_t(of.run.begin),
                               .expire_time = std::uint32_t(of.run.end),
                               .group_id = std::uint32_t(of.run.param),
                               .group_type = of.event.type};
  for (const EventPlan::Task& task : of.plan.tasks) {
    // Tasks whose condition has no row are left out, since there would be no goal to show.
    const auto* row = GetMetaData<StdTaskComplete>(task.condition);
    if (!row) continue;
    // Tasks of later days are sent as well, with progress 0, so that the client knows the whole
    // plan.
    const std::int64_t reached = Counts(of, task) ? kEventTasks.Reached(player, EntryOf(of, task), task.condition) : 0;
    auto& record = data.data_list.emplace_back();
    record.task_id = task.id;
    record.day = std::uint32_t(task.day);
    record.contion_list.push_back({.id = std::uint32_t(row->completeCondition),
                                   .max_count = std::uint32_t(row->ConditionP1),
                                   .progressval = std::uint32_t(reached)});
  }
  for (const EventPlan::Offer& offer : of.plan.offers)
    if (BoughtIn(player, of, offer.id)) data.discount_list.push_back(offer.id);
  player.Send(std::move(data));
  SendClaimed<Protocol>(player, of);
  SendOpened<Protocol>(player, of);
}

// Games close an event only when they receive group 0.
void SendEvents(const Player& player) {
  const std::vector<TaskRun> runs = RunsOf(player);
  for (const TaskEvent& event : kTaskEvents) {
    const auto of = std::ranges::find(runs, event.name, [](const TaskRun& one) { return one.event.name; });
    if (of == runs.end()) {
      if (event.type)
        player.Send(CarnivalProtocol::Data{.group_id = 0, .group_type = event.type});
      else
        player.Send(HalfMonthProtocol::Data{.group_id = 0, .group_type = 0});
    } else if (event.type) {
      SendRun<CarnivalProtocol>(player, *of);
    } else {
      SendRun<HalfMonthProtocol>(player, *of);
    }
  }
}

// ---- requests

// The player's run of this group. Refused if there is none.
template <class Protocol> TaskRun NeedRun(const Player& player, std::uint32_t group) {
  constexpr bool kCarnival = std::is_same_v<Protocol, CarnivalProtocol>;
  // A carnival and the fortnight can have the same group number, so the kind is compared too.
  // std::cmp_equal compares signed and unsigned by value: a param of -1 doesn't equal 4294967295.
  for (const TaskRun& of : RunsOf(player))
    if ((of.event.type != 0) == kCarnival && std::cmp_equal(of.run.param, group)) return of;
  throw Refused(eSign_NotNow);
}

template <class Protocol> void HandleRequests(Lobby& lobby) {
  lobby.On([](Player& player, const typename Protocol::Ask&) { SendEvents(player); });
  lobby.On([](Player& player, const typename Protocol::Claim& request) {
    const TaskRun of = NeedRun<Protocol>(player, request.group_id);
    const EventPlan::Task* task = of.plan.FindTask(request.task_id);
    // An announced task gains progress before its day, but its claim is refused until then.
    if (!task || !of.IsReached(task->day)) throw Refused(eSign_NotNow);
    // The claim comes before the points: if it throws, none are added. With 40 points and a task
    // worth 10, the client is sent the new total of 50, not the difference.
    kEventTasks.TakeFromList(player, OwnId(of.event, task->id));
    Counter points = PointsIn(player, of);
    points += task->points;
    SendClaimed<Protocol>(player, of);
    player.Send(typename Protocol::Points{.active_value = std::uint32_t(points), .group_id = request.group_id});
  });
  lobby.On([](Player& player, const typename Protocol::OpenBox& request) {
    const TaskRun of = NeedRun<Protocol>(player, request.group_id);
    // The book lists the boxes of all running events. This check ties the box to the group that
    // the request names.
    if (!of.plan.FindBox(request.active_id)) throw Refused(eSign_NotNow);
    kEventBoxes.Take(player, OwnId(of.event, request.active_id));
    SendOpened<Protocol>(player, of);
  });
}

void BuyOffer(Player& player, const PROTO_TASKCARNIVAL::TCM_TASKCARNIVAL_BUY& request) {
  const TaskRun of = NeedRun<CarnivalProtocol>(player, request.group_id);
  const EventPlan::Offer* offer = of.plan.FindOffer(request.discount_id);
  // Unlike claims, a purchase also asks that the run is on.
  if (!offer || !of.run.IsOn() || !of.IsReached(offer->day)) throw Refused(eRoom_NotForSale);
  Counter bought = BoughtIn(player, of, offer->id);
  if (bought) throw Refused(eRoom_TooMuch);
  Shops::NeedNew(player, offer->goods);
  player.Pay(offer->price);
  ++bought;
  player.Give(offer->goods);
  player.Send(
      PROTO_TASKCARNIVAL::TSM_TASKCARNIVAL_DISCOUNT_UDPATE{.discount_id = offer->id, .group_id = request.group_id});
}

// What the player has earned and not claimed when the event ends. Unclaimed tasks add their points first, which can
// open boxes.
Items SettleEvent(const Player& player, const TaskRun& of) {
  Counter points = PointsIn(player, of);
  std::int64_t more = 0;
  // Adds up the points while these tasks still wait for their claim, and writes them before
  // BoxesOf reads the tally. With 80 points and waiting tasks worth 15 and 10, the total is 105,
  // so a box that needs 100 is settled too. In the reverse order it would be left out.
  for (const EventPlan::Task& task : of.plan.tasks)
    if (of.IsReached(task.day) && kEventTasks.StatusOf(player, EntryOf(of, task)) == kTaskWaits) more += task.points;
  if (more) points += more;
  Items items = kEventTasks.Settle(player, TasksOf(of));
  std::ranges::copy(kEventBoxes.Settle(player, BoxesOf(player, of)), std::back_inserter(items));
  return items;
}

}  // namespace

void EventTaskFeature(Lobby& lobby) {
  Activities& events = lobby.Part<Activities>();
  // The lambda keeps a reference to event, which works because kTaskEvents lasts as long as the
  // program. It uses the run that it is given and doesn't look for one with RunsOf.
  for (const TaskEvent& event : kTaskEvents)
    events.On(event.name, {.unclaimed = [&lobby, &event](const Player& player, const Run& run) {
                return SettleEvent(player, {event, run, lobby.Part<EventPlans>().Of(event, run.param)});
              }});
  events.OnSend(SendEvents);
  // A new day moves cur_day on and can bring more tasks into reach.
  lobby.OnNewDay([](Player& player) { SendEvents(player); });
  lobby.Part<TaskCounts>().Follow(kEventTasks, [](Player& player, auto&, auto*) { SendEvents(player); });
  HandleRequests<CarnivalProtocol>(lobby);
  HandleRequests<HalfMonthProtocol>(lobby);
  lobby.On(BuyOffer);
}
