#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_SOLDER.h"
#include "protocol/PROTO_TASKSOLDER.h"
#include "state/activities/tasks/TaskLog.h"
#include "state/economy/RewardBox.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

enum class InviteType : std::int32_t { E_Normal, E_Solder, E_Apply };

// The veteran who leads the player through their first week, and the newcomers whom the player leads. Each record of
// the server is applied as it arrives; lists add to what is known since the login.
struct SolderFriendDataManager : LoginDatas<SolderFriendDataManager> {
  using Roles = std::vector<std::string>;

  // Without it the server doesn't have this feature, and there is no button.
  std::optional<PROTO_SOLDER::TSM_SOLDER_BASE> base;
  VoidFunctionCallback changed;
  bool hasAsked = false;         // a veteran, by their code; the server hasn't answered yet
  VoidFunctionCallback OnAsked;  // it has sent the player's request

  bool IsHaveSolderInfo() const { return base.has_value(); }
  std::string GetSolderCode() const { return base ? std::string(base->Invitation_Code) : ""; }  // that newcomers enter
  std::string SolderOldRoleID() const { return base ? std::string(base->SolderRoleID_LOG) : ""; }  // their veteran
  bool ShowBindingOldTab() const;  // they can enter a code, or still have tasks with their veteran
  bool SolderOldTaskEnd() const;   // the reward of each was taken
  bool CanInviteNewPlayer() const;

  // ---- for a veteran
  Roles GetSolderList() const;  // their newcomers: those with a reward first
  const Roles& GetSolderApplyList() const { return solderApplyList_; }
  InviteType GetInviteType(const std::string& role) const;
  std::vector<TaskData> GetSolderOldAwardList(const std::string& newcomer) const;
  bool HaveCanReceiveTask(const std::string& newcomer) const;
  std::uint32_t GetProgressValue() const { return progress.progress; }
  std::vector<RewardBox> GetActiveBoxList() const;
  void CheckSolderApply(bool seen) { isCheckApply_ = seen; }  // the player has looked at the requests

  // ---- for a newcomer
  std::vector<TaskData> GetSolderNewAwardList() const;

  // ---- what waits for them
  bool HaveCanReceiveTask() const;  // as a veteran
  bool HaveCanReceiveNewRoleTask() const { return solderNewRoleTaskList_.Waits(); }
  bool ShowSolderFreindBtnRed() const { return HaveCanReceiveNewRoleTask() || HaveCanReceiveTask(); }

  // ---- messages of the server
  void BeginLogin();
  void Apply(const PROTO_SOLDER::TSM_SOLDER_BASE& message);
  void Apply(const PROTO_SOLDER::TSM_SOLDER_LIST& message);
  void Apply(const PROTO_SOLDER::TSM_SOLDER_APPLY& message);
  void Apply(const PROTO_SOLDER::TSM_SOLDER_LIST_ADD& message);
  void Apply(const PROTO_SOLDER::TSM_SOLDER_LIST_DEL& message);
  void Apply(const PROTO_SOLDER::TSM_SOLDER_APPLY_ADD& message);
  void Apply(const PROTO_SOLDER::TSM_SOLDER_APPLY_DEL& message);
  void Apply(const PROTO_SOLDER::TSM_SOLDER_TASK& message);
  void Apply(const PROTO_SOLDER::TSM_SOLDER_TASK_CHG& message);
  void Apply(const PROTO_SOLDER::TSM_SOLDER_PROGRESS& message);
  void Apply(const PROTO_TASKSOLDER::TSM_TASKSOLDER_LIST& message);
  void Apply(const PROTO_TASKSOLDER::TSM_TASKSOLDER_UPDATE& message);

private:
  Roles solderList_, solderApplyList_;
  bool isCheckApply_ = true;
  std::map<std::string, TaskLog> solderTaskList_;  // by newcomer
  TaskLog solderNewRoleTaskList_;                  // the player's own
  PROTO_SOLDER::TSM_SOLDER_PROGRESS progress;
};
