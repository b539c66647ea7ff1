#pragma once

#include "battle/rules/ClassLimits.h"
#include "garage/vehicles/screens/VehicleSelectionUILogic.h"
#include "match/team/OtherPlayerItem.h"
#include "match/team/TeamChatUILogic.h"
#include "ui/CellList.h"
#include "ui/Screen.h"

class InvitFriendsUILogic;
class PlayerOperateBox;
class TeamRecord;

// Base of the rooms in which a team gathers: who is there, with what, and who is ready. It draws a TeamRecord, which outlives
// it: whoever goes back to the lobby stays in the team.
class TeamRoom : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool IsOutdated() const override;

protected:
  void OnUpdate(float) override;

  virtual TeamRecord& Team() const = 0;
  virtual void ShowMore(const ClassLimits&) {}  // what only this room has
  virtual void Fight();                         // the captain wants to
  std::string WhyNotYet() const;                // the battle can't begin; empty: it can

  int mRound = 0;  // counts up with each change of the team: what waits for an older one does nothing

private:
  void OnTeam();
  void OnStarFight();
  void OnQuitTeam();
  void OnInvite();
  void OnMember(const OtherPlayerItem& place);
  void SendToserverChangeVehicle(VehicleDatas::Vehicle vehicle);
  void ShowPlaces();
  ClassLimits ShowLimits();

  CellList<OtherPlayerItem> mOtherPlayerList;
  Ref<VehicleSelectionUILogic> mVehicleSeletionLogic;
  Ref<InvitFriendsUILogic> mInvitFriendUI;
  Ref<TeamChatUILogic> mTeamChatUI;
  Ref<engine::Label> mStartLabel;
  std::shared_ptr<PlayerOperateBox> mOperateBox;
};
