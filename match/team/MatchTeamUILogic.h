#pragma once

#include "battle/rules/ClassLimits.h"
#include "garage/vehicles/screens/VehicleSelectionUILogic.h"
#include "match/queue/BattleSellUILogic.h"
#include "match/team/OtherPlayerItem.h"
#include "match/team/TeamChatUILogic.h"
#include "ui/CellList.h"
#include "ui/Screen.h"

#include <cstdint>

class InvitFriendsUILogic;

// The team's room: who is there, with what, and who is ready. It draws MatchDatas::mTeamInfodata, which outlives it: whoever
// goes back to the lobby stays in the team.
class MatchTeamUILogic : public Screen {
public:
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void LoadResource() override;
  void ReloadDatas() override;
  bool IsOutdated() const override { return !B_IsTeam(); }

  static void Return();  // back in the lobby: the team is still there

  // The player's own place in his team.
  static bool B_IsTeam();  // he is in one, perhaps alone
  static bool IsTeam();    // with others
  static bool OwnerisCaptain();
  static bool OwnerisReady();
  static std::uint32_t GetTeamSelectVehicleID();
  static void DemountVehicle();

private:
  void OnStarFight();
  void OnQuitTeam();
  void OnInvite();
  void OnModeSelection();
  void OnTeam();
  void SendToserverChangeVehicle(VehicleDatas::Vehicle vehicle);
  void ShowPlaces();
  ClassLimits ShowLimits();
  void JudgAllPlayerIsReady(const ClassLimits& limits);
  void GiveUpTeam(int round);

  CellList<OtherPlayerItem> mOtherPlayerList;
  Ref<VehicleSelectionUILogic> mVehicleSeletionLogic;
  Ref<InvitFriendsUILogic> mInvitFriendUI;
  Ref<BattleSellUILogic> mBattleSellUI;
  Ref<TeamChatUILogic> mTeamChatUI;
  Ref<engine::Label> mStartLabel;
  int mRound = 0;  // counts up with each change of the team: what waits for an older one does nothing
};
