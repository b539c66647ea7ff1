#pragma once

#include "lobby/vehicles/VehicleSelectionUILogic.h"
#include "match/team/OtherPlayerItem.h"
#include "match/team/TeamChatUILogic.h"
#include "protocol/PROTO_TEAM.h"
#include "rules/battle/ClassLimits.h"
#include "state/social/chat/ChatLink.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/people/PlayerOperateBox.h"

#include <memory>
#include <optional>
#include <vector>

class InvitFriendsUILogic;
class NewDVehicleTypeSelectUILogic;
class ScienePageSelectUILogic;
class TeamRecord;
struct StdTeamMode;

// Base of the rooms in which a team gathers: its members, their vehicles, and who is ready. It draws a TeamRecord,
// which outlives it: players who go back to the lobby stay in the team. The places of most rooms are "PlayerGrid";
// others override the functions that show them.
class TeamRoom : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool IsOutdated() const override;

protected:
  void OnUpdate(float) override;
  // The server has disabled the chat, or enabled it again: captains invite others there.
  bool IsNeedSyncServerFunctionSwitch() const override { return IsVisible(); }
  void OnSyncFunctionSwitchState() override { ReloadDatas(); }

  virtual TeamRecord& Team() const = 0;
  virtual void LoadPlaces();
  virtual void ShowPlaces();
  // After the captain, members with a smaller number come first, and equal ones as the server lists them.
  virtual std::uint32_t OrderOf(const PROTO_TEAM::stTeamMember&) const { return 0; }
  virtual std::string Headline() const;  // what the team plays
  virtual ClassLimits ShowLimits();
  virtual void ShowMore(const ClassLimits&) {}                   // what only this room has
  virtual void Fight();                                          // the captain starts the battle
  virtual std::string WhyClosed(const StdTeamMode& mode) const;  // the mode's hours are over; empty: it is open
  // false for spectators, who don't have to be ready
  virtual bool Fights(const PROTO_TEAM::stTeamMember&) const { return true; }
  virtual ChatLink::Fields InviteLink(std::uint32_t token) const;  // with which readers of the chat can join
  virtual void Announce(const std::string& line) const;            // writes a line into the team's chat
  virtual Ref<InvitFriendsUILogic> AddInviter();                   // on "InvitFriend"
  virtual std::size_t Places() const;                              // for how many there is room
  // The reason why the battle can't begin; empty: it can.
  std::string WhyNotYet() const;
  void ShowHint(std::string text);                         // in the button that starts the battle
  void ShowMoney(const std::vector<std::int32_t>& types);  // with which the player can pay here
  void OnInvite();
  void SpeaksToSides() { mTeamChatUI->SpeaksToSides(); }
  void ShowChat(bool shown) { shown ? mTeamChatUI->ShowUI({}) : mTeamChatUI->HideUI(); }
  bool MayChangeVehicle() const;  // tells players who are ready that they can't
  // What can be done about a member.
  void OpenMenu(const std::string& role, const Ref<engine::Node>& beside,
                std::vector<PlayerOperateBox::Further> more = {});

private:
  void OnTeam();
  void OnPerson(const std::string& role);
  void OnStarFight();
  void OnQuitTeam();
  void OnInviteAll();
  void OnRules();
  void OnMember(const OtherPlayerItem& place);
  void SendToserverChangeVehicle(VehicleDatas::Vehicle vehicle);
  void SendNewRank(const PROTO_TEAM::stTeamMember& own, const AVehicle& vehicle);

  CellList<OtherPlayerItem> mOtherPlayerList;
  Ref<VehicleSelectionUILogic> mVehicleSeletionLogic;
  Ref<NewDVehicleTypeSelectUILogic> mVehicleKinds;
  Ref<InvitFriendsUILogic> mInvitFriendUI;
  Ref<TeamChatUILogic> mTeamChatUI;
  Ref<ScienePageSelectUILogic> mSkillPages;  // null where the layout has no room for them
  Ref<engine::Button> mRules;                // the same
  Ref<engine::Label> mStartLabel;
  std::shared_ptr<PlayerOperateBox> mOperateBox;
  Ref<engine::Sprite> mInviteWait;
  std::unique_ptr<PlayerCurrencyUI> mMoney;
  PROTO_TEAM::stTeamMember mSent;                // the player's vehicle after it has been upgraded
  double mInviteFrom = 0, mInviteAgain = 0;      // between two invitations to all
  std::optional<VehicleDatas::Vehicle> mInHall;  // put there since the room was opened; null: the selected one
};
