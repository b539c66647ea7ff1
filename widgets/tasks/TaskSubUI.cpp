#include "widgets/tasks/TaskSubUI.h"

#include "ui/motion/TweenPlayback.h"

#include <algorithm>

namespace {

const TaskData* FindTask(const std::vector<TaskData>& tasks, std::uint32_t id) {
  const auto found = std::ranges::find(tasks, id, &TaskData::id);
  return found == tasks.end() ? nullptr : &*found;
}

// A row slides out if the new list has no equal one, so a claimed task must differ from its next run.
struct Row : TaskData {
  int claims = 0;
  friend bool operator==(const Row& one, const Row& other) { return one.id == other.id && one.claims == other.claims; }
};

}  // namespace

// A component of the list. Rewards that have come while it was hidden were told in another way
// (widgets/toast/Unseen.h), so they don't fly once more when the player returns.
class TaskSubUI::Appears : public engine::Component {
public:
  Ref<TaskSubUI> owner;
  void OnEnable() override {
    if (owner && !owner->wait.Waits()) owner->mAsked.clear();
  }
};

void TaskSubUI::Take(const Ref<engine::Node>& object) {
  mList.Take(object);
  if (object) object->GetOrAdd<Appears>()->owner = this;
}

void TaskSubUI::Sort(std::vector<TaskData>& tasks) {
  std::ranges::stable_sort(tasks, {}, [](const TaskData& task) {
    return task.status == kTaskClaimed ? 3 : !task.locked.empty() ? 2 : task.status == kTaskWaits ? 0 : 1;
  });
}

void TaskSubUI::ClaimsAll() {
  for (const TaskData& task : mShown)
    if (task.status == kTaskWaits) mAsked.insert(task.id);
}

void TaskSubUI::EnterOneByOne() {
  constexpr int kEnters = 10;     // group of the row's tweens
  constexpr float kApart = 0.1f;  // s between two rows
  mList.Each([](TaskItemBase& cell, int index) {
    for (const Ref<engine::Tween>& tween : engine::TweensBelow(cell.GetItemObj()))
      if (tween->group == kEnters) tween->delay = kApart * float(index);
    UIHelper::PlayTweenWithGroup(cell.GetItemObj(), kEnters);
  });
}

void TaskSubUI::Show(std::vector<TaskData> tasks, std::int64_t list) {
  Sort(tasks);
  const bool sameList = std::exchange(mWhich, list) == list;
  if (!sameList) mAsked.clear();
  const std::vector<TaskData> before = std::exchange(mShown, tasks);
  mList.OnNew([this](TaskItemBase& cell) {
    cell.OnClaim = {*this, [this](std::uint32_t task) {
                      mAsked.insert(task);
                      OnClaim(task);
                    }};
    cell.OnMore = {*this, [this](std::uint32_t task) { OnMore(task); }};
    wait.Holds(cell.ClaimButton());
  });
  // Tasks also leave the list unclaimed, such as at midnight: only what the player asked for is celebrated.
  const auto claimed = [this](const TaskData& old) {
    const TaskData* now = FindTask(mShown, old.id);
    return old.status == kTaskWaits && mAsked.contains(old.id) && (!now || now->status == kTaskClaimed);
  };
  const bool renews = sameList && std::ranges::all_of(before, [&](const TaskData& old) {
                        return FindTask(mShown, old.id) || claimed(old);
                      });
  if (sameList)
    mList.Each([&](TaskItemBase& cell, int index) {
      if (std::size_t(index) < before.size() && claimed(before[std::size_t(index)])) cell.FlyRewards(points);
    });
  for (const TaskData& old : before)
    if (claimed(old)) {
      ++mClaims[old.id];
      mAsked.erase(old.id);
    }
  std::vector<Row> rows;
  for (TaskData& task : tasks) {
    const int claims = mClaims[task.id];
    rows.push_back({std::move(task), claims});
  }
  const auto fill = [](TaskItemBase& cell, const Row& row) { cell.ReloadDatas(row); };
  // Some tasks are gone, such as an achievement that was claimed in another list: the player reads on.
  const bool readsOn = sameList && std::ranges::any_of(before, [this](const TaskData& old) {
                         return FindTask(mShown, old.id) != nullptr;
                       });
  if (renews)
    mList.Renew(std::move(rows), fill);
  else
    mList.Show(std::move(rows), fill, readsOn ? kKeepPlace : WrapReload());
}
