/*
 * Keeps what the server has told about veterans and newcomers, and answers the screens' questions
 * from it. Each Apply stores one message, be it a full list, a single addition or removal, or new
 * task states, and then fires changed, on which the screens reload. Order, award states and red
 * marks are worked out anew from the stored data when a screen asks for them.
 */
#include "social/comrades/SolderFriendDataManager.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "tables/rows_social.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <utility>

using namespace PROTO_SOLDER;
using namespace PROTO_TASKSOLDER;
using TaskState = CarnivalTaskFinishState;

namespace {

constexpr std::uint32_t kWaitsForHim = 1, kRewardTaken = 2;  // status of a task

TaskState StateOfTask(std::uint32_t status) {
  // Any other status, such as the 0 used for a task that the server has not told of, counts as
  // unfinished.
  return status == kWaitsForHim   ? TaskState::E_Finish
         : status == kRewardTaken ? TaskState::E_Received
                                  : TaskState::E_UnFinished;
}

// The pointer leads into the caller's vector, so it holds only until that vector changes.
template <class Task> const Task* FindTask(const std::vector<Task>& tasks, std::uint32_t id) {
  const auto found = std::ranges::find(tasks, id, &Task::taskstdid);
  return found == tasks.end() ? nullptr : &*found;
}

std::uint32_t ReachedOf(const TTask& task) { return task.progressval; }
// This kind of task has several counters, and their sum is shown: 2 and 3 give 5.
std::uint32_t ReachedOf(const stTask& task) {
  std::uint32_t sum = 0;
  for (const stProgress& one : task.progress) sum += one.progressval;
  return sum;
}

// What can be taken first, what has been taken last.
template <class Row, class Task> std::vector<SolderAward> AwardsOf(const std::vector<Task>& tasks) {
  std::vector<std::pair<std::pair<int, int>, SolderAward>> sorted;
  // The table decides which awards appear. A row without a task shows a progress of 0, a row
  // without a condition a goal of 0, and a task without a row is left out.
  for (const Row& row : GetMetaDataMap<Row>()) {
    const Task* task = FindTask(tasks, std::uint32_t(row.ID));
    const auto* asked = GetMetaData<StdTaskComplete>(row.TaskComplate);
    SolderAward award{
        .id = std::uint32_t(row.ID),
        .text = Format("{0} {1}/{2}", L(row.describe), task ? ReachedOf(*task) : 0, asked ? asked->ConditionP1 : 0),
        .state = StateOfTask(task ? task->status : 0),
        .rewards = ReadPairs(row, "Reward{}", "Num{}", PairRule::SkipEmptyIds)};
    // The place is compared first, then the negated Sort, so a higher Sort comes earlier: a
    // finished task with Sort 5 gets (0, -5) and stands before one with Sort 3, (0, -3), while an
    // unfinished one starts with 1.
    const int place = award.state == TaskState::E_Finish ? 0 : award.state == TaskState::E_Received ? 2 : 1;
    sorted.push_back({{place, -row.Sort}, std::move(award)});
  }
  // Only the key is compared; awards with equal keys keep the order of the loop above.
  std::ranges::stable_sort(sorted, {}, [](const auto& one) { return one.first; });
  std::vector<SolderAward> awards;
  for (auto& [place, award] : sorted) awards.push_back(std::move(award));
  return awards;
}

// Keeps empty roles and repeats out of the lists.
void AddOnce(SolderFriendDataManager::Roles& roles, const std::string& role) {
  if (!role.empty() && std::ranges::find(roles, role) == roles.end()) roles.push_back(role);
}

}  // namespace

// ---- what his screen shows

bool SolderFriendDataManager::ShowBindingOldTab() const {
  if (!base) return false;
  // Without a veteran the rank decides: with a NewMaxLevel of 10, rank 9 sees the tab and rank 10
  // does not. With a veteran the rank no longer matters, and the tab stays until the last reward
  // is taken.
  return SolderOldRoleID().empty() ? GlobalDatas::Datas().Militaryrank() < base->NewMaxLevel : !SolderOldTaskEnd();
}
bool SolderFriendDataManager::SolderOldTaskEnd() const {
  // An empty task list counts as finished, too.
  return std::ranges::all_of(SolderNewRoleTaskList, [](const stTask& task) { return task.status == kRewardTaken; });
}
bool SolderFriendDataManager::CanInviteNewPlayer() const {
  return base && GlobalDatas::Datas().Militaryrank() >= base->OldMinLevel;
}

SolderFriendDataManager::Roles SolderFriendDataManager::GetSolderList() const {
  Roles roles = SolderList;
  // Newcomers with a reward to take move to the front of this copy; within both groups the
  // server's order stays.
  std::ranges::stable_partition(roles, [this](const std::string& role) { return HaveCanReceiveTask(role); });
  return roles;
}
InviteType SolderFriendDataManager::GetInviteType(const std::string& role) const {
  // A role in both lists counts as a comrade, not as a request.
  if (std::ranges::count(SolderList, role)) return InviteType::E_Solder;
  return std::ranges::count(SolderApplyList, role) ? InviteType::E_Apply : InviteType::E_Normal;
}

std::vector<SolderAward> SolderFriendDataManager::GetSolderOldAwardList(const std::string& newcomer) const {
  // For a newcomer whose tasks are not known, the awards still appear, all unfinished.
  const auto tasks = SolderTaskList.find(newcomer);
  return AwardsOf<StdFetter>(tasks == SolderTaskList.end() ? std::vector<TTask>() : tasks->second);
}
std::vector<SolderAward> SolderFriendDataManager::GetSolderNewAwardList() const {
  return AwardsOf<StdFetterNewuser>(SolderNewRoleTaskList);
}

std::vector<const StdFetterProgress*> SolderFriendDataManager::GetActiveBoxList() {
  std::vector<const StdFetterProgress*> boxes;
  for (const StdFetterProgress& box : GetMetaDataMap<StdFetterProgress>()) boxes.push_back(&box);
  std::ranges::sort(boxes, {}, &StdFetterProgress::ID);
  return boxes;
}
CarnivalActiveBoxState SolderFriendDataManager::BoxState(std::uint32_t box) const {
  // The number of a box is also the progress it needs: at a progress of 30, box 30 can be taken
  // and box 40 is still closed. A box in AwardGetted stays opened whatever the progress, so this
  // test comes first.
  if (std::ranges::count(progress.AwardGetted, box)) return CarnivalActiveBoxState::E_Opend;
  return progress.progress < box ? CarnivalActiveBoxState::E_Close : CarnivalActiveBoxState::E_Open;
}

// ---- what waits for him

bool SolderFriendDataManager::HaveCanReceiveTask(const std::string& newcomer) const {
  const auto tasks = SolderTaskList.find(newcomer);
  return tasks != SolderTaskList.end() && std::ranges::count(tasks->second, kWaitsForHim, &TTask::status) > 0;
}
bool SolderFriendDataManager::HaveCanReceiveTask() const {
  const auto boxes = GetActiveBoxList();
  // One reason is enough: requests not yet looked at, a newcomer's finished task, or a box that
  // can be taken.
  return !IsCheckApply ||
         std::ranges::any_of(SolderList, [this](const std::string& role) { return HaveCanReceiveTask(role); }) ||
         std::ranges::any_of(boxes, [this](const StdFetterProgress* box) {
           return BoxState(std::uint32_t(box->ID)) == CarnivalActiveBoxState::E_Open;
         });
}
bool SolderFriendDataManager::HaveCanReceiveNewRoleTask() const {
  return std::ranges::count(SolderNewRoleTaskList, kWaitsForHim, &stTask::status) > 0;
}

// ---- what the server tells

void SolderFriendDataManager::Apply(const TSM_SOLDER_BASE& told) {
  base = told;
  OnBase();
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_LIST& told) {
  SolderList.clear();
  for (const auto& role : told.RoleID) AddOnce(SolderList, role);
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_APPLY& told) {
  SolderApplyList.clear();
  for (const auto& role : told.RoleID) AddOnce(SolderApplyList, role);
  // A list with requests in it counts as not looked at, even if the same ones were seen before.
  IsCheckApply = SolderApplyList.empty();
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_LIST_ADD& told) {
  AddOnce(SolderList, told.RoleID);
  if (base) ++base->Solder_Total;
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_LIST_DEL& told) {
  std::erase(SolderList, told.RoleID);
  // The tasks go too, so that old ones don't show if the same newcomer is bound again.
  SolderTaskList.erase(told.RoleID);
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_APPLY_ADD& told) {
  AddOnce(SolderApplyList, told.RoleID);
  IsCheckApply = false;
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_APPLY_DEL& told) {
  std::erase(SolderApplyList, told.RoleID);
  // Without requests there is nothing left to look at; while some remain, the mark keeps its
  // value.
  IsCheckApply |= SolderApplyList.empty();
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_TASK& told) {
  SolderTaskList[told.RoleID] = told.Tasks;
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_TASK_CHG& told) {
  // For a newcomer without tasks, the lookup adds an empty list and the loop does nothing.
  for (TTask& task : SolderTaskList[told.RoleID])
    if (task.taskstdid == told.taskstdid) task.progressval = told.progressval, task.status = told.status;
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_PROGRESS& told) {
  progress = told;
  changed();
}
void SolderFriendDataManager::Apply(const TSM_TASKSOLDER_LIST& told) {
  SolderNewRoleTaskList = told.task;
  changed();
}
void SolderFriendDataManager::Apply(const TSM_TASKSOLDER_UPDATE& told) {
  for (const stTask& task : told.task) {
    // A known task is replaced as a whole, a new one is added, and tasks that the message doesn't
    // name stay as they are.
    const auto known = std::ranges::find(SolderNewRoleTaskList, task.taskstdid, &stTask::taskstdid);
    if (known == SolderNewRoleTaskList.end())
      SolderNewRoleTaskList.push_back(task);
    else
      *known = task;
  }
  changed();
}
