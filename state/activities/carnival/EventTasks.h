#pragma once

#include "base/Callback.h"
#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_TASKCARNIVAL.h"
#include "protocol/PROTO_TASKHALFMONTH.h"
#include "rules/activities/EventPlan.h"
#include "rules/activities/TaskConditions.h"
#include "state/activities/tasks/TaskData.h"
#include "state/activities/tasks/TaskSum.h"
#include "state/economy/RewardBox.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

// An event with tasks for several days, from the server: the days that have begun, the progress of the tasks, and the
// boxes that their points have opened. rules/activities/EventPlan.h has its tables.
class EventTasks : public Tracked {
public:
  // The requests of one event. The wait ends with the answer.
  struct Words {
    EventPlan (*plan)(int group);
    void (*claim)(AnswerWait& wait, std::uint32_t task, std::uint32_t group);
    void (*openBox)(AnswerWait& wait, std::uint32_t box, std::uint32_t group);
    void (*buy)(AnswerWait& wait, std::uint32_t offer, std::uint32_t group);
    bool cents = true;  // paid money is shown with them
  };
  static const Words kCarnival, kHalfMonth;
  explicit EventTasks(const Words& words) : words_(&words) {}

  // Records of either kind.
  template <class Data> void Receive(const Data& received) {
    Begin(int(received.group_id), received.begin_time);
    // Messages about single tasks needn't repeat these.
    if (received.cur_day) day = int(received.cur_day);
    if (received.expire_time) end = received.expire_time;
    if (received.active_value) points = received.active_value;
    for (const auto& task : received.data_list) {
      Progress& progress = progress_[task.task_id] = {.isDone = true};
      for (const auto& one : task.contion_list) {
        AddCondition(progress, one.progressval, one.max_count, TaskConditions::UnitOf(one.id));
        progress.isDone &= one.progressval >= one.max_count;
      }
    }
    bought_.insert(received.discount_list.begin(), received.discount_list.end());
    changed();
  }
  void ReceiveClaimed(const std::vector<std::uint32_t>& tasks) { Add(claimed_, tasks); }
  void ReceiveOpened(const std::vector<std::uint32_t>& boxes) { Add(opened_, boxes); }
  void ReceiveBought(std::uint32_t offer) { Add(bought_, {offer}); }
  void ReceivePoints(std::int64_t points);

  bool Runs() const { return group > 0; }
  int group = 0;                    // task group; 0 while the event isn't running
  int day = 0;                      // current day of the event, from 1
  std::int64_t begin = 0, end = 0;  // Unix time
  std::int64_t points = 0;
  EventPlan plan;
  VoidFunctionCallback changed;

  // `dayId` and `tab` are IDs, not indices.
  bool IsReached(int id) const;
  std::string WhenOpen(int id) const;  // "From 2024-01-31"
  std::vector<TaskData> TasksOf(int dayId, int tab) const;
  std::vector<EventPlan::Offer> OffersOf(int dayId, int tab) const;
  bool IsBought(std::uint32_t offer) const { return bought_.contains(offer); }
  std::vector<RewardBox> Boxes() const;

  int CountWaiting(int dayId = 0, int tab = 0) const;  // number of claimable tasks; 0 means all days or tabs
  bool Waits() const;
  // Whether a tab's offers have a red dot: the player hasn't opened it since the login, or can pay one that reminds
  // them.
  bool OfferWaits(int dayId, int tab) const;
  void LookAt(int dayId, int tab) { looked_.insert({dayId, tab}); }
  const EventPlan::Day* Announced() const;  // the next special day; null: there is none

  void Claim(AnswerWait& wait, std::uint32_t task) const { words_->claim(wait, task, std::uint32_t(group)); }
  void OpenBox(AnswerWait& wait, std::uint32_t box) const { words_->openBox(wait, box, std::uint32_t(group)); }
  void Buy(AnswerWait& wait, std::uint32_t offer) const { words_->buy(wait, offer, std::uint32_t(group)); }

private:
  struct Progress {
    std::int64_t reached = 0, needed = 0, unit = 1;  // as in TaskData
    bool isDone = false;
  };
  void Begin(int newGroup, std::int64_t from);  // from: 0 if it is known
  void Add(std::set<std::uint32_t>& all, const std::vector<std::uint32_t>& more);
  TaskStatus StatusOf(const EventPlan::Task& task) const;
  bool Reminds(const EventPlan::Offer& offer) const;

  const Words* words_;
  std::map<std::uint32_t, Progress> progress_;
  std::set<std::uint32_t> claimed_, opened_, bought_;
  std::set<std::pair<int, int>> looked_;
};
