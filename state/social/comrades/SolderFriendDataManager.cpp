/*
 * Keeps what the server has told about the player's veteran, newcomers, requests and tasks, and
 * turns it into lists for the screen. The `Apply` overloads write the shared fields and end with
 * `changed`, while the getters build their results anew from those fields and the tables, so there
 * is no derived copy to keep in step. `BeginLogin` has to come before the messages of a login,
 * since lists add to what is there instead of replacing it.
 */
#include "state/social/comrades/SolderFriendDataManager.h"

#include "base/MergeBy.h"
#include "core/state/GlobalDatas.h"
#include "resources/GamePathHelper.h"
#include "state/economy/RewardBox.h"
#include "state/lobby/LobbyNews.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <functional>
#include <utility>

using namespace PROTO_SOLDER;
using namespace PROTO_TASKSOLDER;

namespace {

// Sorted by the column Sort, highest values first.
template <class Row> std::vector<TaskData> AwardsOf(const TaskLog& log) {
  std::vector<const Row*> rows;
  for (const Row& row : GetMetaDataMap<Row>()) rows.push_back(&row);
  // Stable, so that rows with the same Sort stay in the order of the table.
  std::ranges::stable_sort(rows, std::ranges::greater(), &Row::Sort);
  std::vector<TaskData> awards;
  for (const Row* row : rows) {
    TaskData& award =
        awards.emplace_back(log.Fill({.id = std::uint32_t(row->ID),
                                      .name = L(row->describe),
                                      .rewards = ReadPairs(*row, "Reward{}", "Num{}", PairRule::SkipEmptyIds)},
                                     row->TaskComplate));
    const TaskLog::Entry* entry = log.Find(award.id);
    // A task that the server hasn't named, or for which `SetGoal` fails, stays as `Fill` made it.
    if (!entry || !SetGoal(award, row->TaskComplate)) continue;
    award.reached = 0;  // there is one goal, towards which everything counts that the server names
    for (const TaskLog::Condition& one : entry->conditions) award.reached += one.reached;
    // Conditions that reached 2 and 3 add up to 5; if 4 are needed, 4 is shown.
    award.reached = std::min(award.reached, award.needed);
  }
  return awards;
}

// Keeps the lists free of empty and repeated ids, so someone who comes both in a full list and in
// a single addition appears once.
void AddOnce(SolderFriendDataManager::Roles& roles, const std::string& role) {
  if (!role.empty() && std::ranges::find(roles, role) == roles.end()) roles.push_back(role);
}

}  // namespace

// ---- data for the screen

bool SolderFriendDataManager::ShowBindingOldTab() const {
  if (!base) return false;
  // Without a veteran the limit is exclusive: if NewMaxLevel is 10, rank 9 sees the tab and rank
  // 10 doesn't. With a veteran the rank no longer counts, only unclaimed tasks do.
  return SolderOldRoleID().empty() ? GlobalDatas::Datas().Militaryrank() < base->NewMaxLevel : !SolderOldTaskEnd();
}
bool SolderFriendDataManager::SolderOldTaskEnd() const {
  // Also true for an empty log. So a player with a veteran doesn't see the tab until their tasks
  // have arrived.
  return std::ranges::all_of(solderNewRoleTaskList_.All(),
                             [](const TaskLog::Entry& task) { return task.status == kTaskClaimed; });
}
bool SolderFriendDataManager::CanInviteNewPlayer() const {
  // Inclusive: if OldMinLevel is 20, rank 20 is enough.
  return base && GlobalDatas::Datas().Militaryrank() >= base->OldMinLevel;
}

SolderFriendDataManager::Roles SolderFriendDataManager::GetSolderList() const {
  Roles roles = solderList_;
  // Works on a copy, so the stored order stays. Both groups keep their own order: from A, B, C, D
  // with rewards at B and D comes B, D, A, C.
  std::ranges::stable_partition(roles, [this](const std::string& role) { return HaveCanReceiveTask(role); });
  return roles;
}
InviteType SolderFriendDataManager::GetInviteType(const std::string& role) const {
  // Checked first: someone who is in both lists counts as a newcomer, not as a request.
  if (std::ranges::count(solderList_, role)) return InviteType::E_Solder;
  return std::ranges::count(solderApplyList_, role) ? InviteType::E_Apply : InviteType::E_Normal;
}

std::vector<TaskData> SolderFriendDataManager::GetSolderOldAwardList(const std::string& newcomer) const {
  const auto tasks = solderTaskList_.find(newcomer);
  // A newcomer without a log gets an empty one, so that the rows of the table are still listed.
  return AwardsOf<StdFetter>(tasks == solderTaskList_.end() ? TaskLog() : tasks->second);
}
std::vector<TaskData> SolderFriendDataManager::GetSolderNewAwardList() const {
  return AwardsOf<StdFetterNewuser>(solderNewRoleTaskList_);
}

std::vector<RewardBox> SolderFriendDataManager::GetActiveBoxList() const {
  constexpr int kSprite = 1;  // value of BoxType: with the others, `iconName` is a picture
  std::vector<RewardBox> boxes;
  for (const StdFetterProgress& row : GetMetaDataMap<StdFetterProgress>()) {
    const auto id = std::uint32_t(row.ID);  // also the progress that the box needs
    // The reference holds only until the next `emplace_back`, which may move the boxes; it isn't
    // used beyond this pass.
    RewardBox& box =
        boxes.emplace_back(RewardBox{.id = id,
                                     .needs = row.ID,
                                     .rewards = ReadPairs(row, "Reward{}", "Num{}", PairRule::SkipEmptyIds),
                                     .claimed = std::ranges::count(progress.AwardGetted, id) > 0,
                                     .name = L(row.boxName)});
    if (row.BoxType == kSprite)
      box.icon = row.iconName;
    else if (!row.iconName.empty())
      box.picture = GamePathHelper::GetIconPath(row.iconName);
  }
  std::ranges::sort(boxes, {}, &RewardBox::needs);
  return boxes;
}

// ---- rewards to claim

bool SolderFriendDataManager::HaveCanReceiveTask(const std::string& newcomer) const {
  const auto tasks = solderTaskList_.find(newcomer);
  // `find` instead of `[]`, which would add an empty log for each newcomer asked about and can't
  // be used in a const method.
  return tasks != solderTaskList_.end() && tasks->second.Waits();
}
bool SolderFriendDataManager::HaveCanReceiveTask() const {
  // `isCheckApply_` is false while there are requests that the player hasn't looked at; these
  // count as something waiting too.
  return !isCheckApply_ || RewardBox::Waits(GetActiveBoxList(), progress.progress) ||
         std::ranges::any_of(solderList_, [this](const std::string& role) { return HaveCanReceiveTask(role); });
}

// ---- messages of the server

void SolderFriendDataManager::Apply(const TSM_SOLDER_BASE& message) {
  const bool led = !message.SolderRoleID_LOG.empty();
  // The comparison is true only when a veteran was gained or lost: from "" to "r1", or from "r1"
  // to "". From "r1" to "r2" nothing is told, nor for the first record, which has nothing to
  // compare with.
  if (base && base->SolderRoleID_LOG.empty() == led) LobbyNews::Ins().Tell(L(led ? "ID_SolderBound" : "ID_SolderGone"));
  base = message;
  changed();
}
void SolderFriendDataManager::BeginLogin() {
  // `base` isn't cleared here, so `Apply` can still compare the next base record with the one from
  // before the login.
  hasAsked = false;
  solderList_.clear();
  solderApplyList_.clear();
  isCheckApply_ = true;
  solderTaskList_.clear();
  solderNewRoleTaskList_.Clear();
  progress = {};
}

void SolderFriendDataManager::Apply(const TSM_SOLDER_LIST& message) {
  for (const auto& role : message.RoleID) AddOnce(solderList_, role);
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_APPLY& message) {
  for (const auto& role : message.RoleID) AddOnce(solderApplyList_, role);
  // An empty list brings nothing to look at and leaves the mark as it is.
  if (!message.RoleID.empty()) isCheckApply_ = false;
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_LIST_ADD& message) {
  AddOnce(solderList_, message.RoleID);
  if (base) ++base->Solder_Total;
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_LIST_DEL& message) {
  std::erase(solderList_, message.RoleID);
  // The tasks go with the newcomer. If they are added again later, their log starts empty.
  solderTaskList_.erase(message.RoleID);
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_APPLY_ADD& message) {
  AddOnce(solderApplyList_, message.RoleID);
  isCheckApply_ = false;
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_APPLY_DEL& message) {
  std::erase(solderApplyList_, message.RoleID);
  // With no request left there is nothing to look at. While others remain, `|=` keeps the mark:
  // removing one of two unseen requests leaves the other unseen.
  isCheckApply_ |= solderApplyList_.empty();
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_TASK& message) {
  // `[]` creates the log at the first message, so tasks may come before the newcomer is in the
  // list.
  solderTaskList_[message.RoleID].Merge(message.Tasks);
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_TASK_CHG& message) {
  solderTaskList_[message.RoleID].Update(message);
  changed();
}
void SolderFriendDataManager::Apply(const TSM_SOLDER_PROGRESS& message) {
  progress.progress = message.progress;
  // The progress is replaced, but claimed boxes are merged into those already known, with the id
  // itself as the key.
  for (const std::uint32_t box : message.AwardGetted) MergeBy(progress.AwardGetted, box, std::identity());
  changed();
}
void SolderFriendDataManager::Apply(const TSM_TASKSOLDER_LIST& message) {
  solderNewRoleTaskList_.Merge(message.task);
  changed();
}
void SolderFriendDataManager::Apply(const TSM_TASKSOLDER_UPDATE& message) {
  solderNewRoleTaskList_.Merge(message.task);
  changed();
}
