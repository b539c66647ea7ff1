#pragma once

#include "state/match/invitations/InvitManager.h"
#include "state/social/people/OtherRoles.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

// The mode's name, with the scores of the vehicles that it admits.
std::string InvitedTo(const TsTeamInvitation& invitation);

// It stays if the player is in a team with others, which they must leave first, or if its mode is locked. False then.
bool AcceptInvitation(const std::string& from);

// An invitation that came in, with what the player may answer.
class ExpendInvitItemUI : public Cell<TsTeamInvitation> {
public:
  using Cell<TsTeamInvitation>::Cell;
  void LoadUI() override;
  void ReloadDatas(TsTeamInvitation invitation) override;

  VoidFunctionCallback OnJoin;  // the player has accepted it

private:
  void UpdateUserInfo(const OtherRoleInfo& who);
};

// All of them.
class InvitExpendUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnClose();

  CellList<ExpendInvitItemUI> mUIgrid;
};
