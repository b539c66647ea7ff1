/*
 * Shows the player's custom room and fills in the parts that TeamRoom leaves to its kinds of room:
 * the places, the headline, the limits and the invitation. The data comes from
 * FreedomModeDataManager, whose team and CurRoomInfo are read anew at each call instead of being
 * kept here. Seats of both sides and of the spectators' panel report taps to OnSeat, which sends a
 * change of place or opens a menu. The owner gets more controls than the others, and spectators
 * are left out of what concerns fighters.
 */
#include "match/custom_room/FreedomRoomUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "engine/ui/arrange.h"
#include "match/custom_room/FreedomCreateRoomUILogic.h"
#include "match/custom_room/FreedomRoomWatchUILogic.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/WaitingManager.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "resources/GamePathHelper.h"
#include "state/match/custom_room/FreedomModeDataManager.h"
#include "tables/rows_match.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

using PROTO_TEAM::stTeamMember;

namespace {
FreedomModeDataManager& Rooms() { return FreedomModeDataManager::Ins(); }
}  // namespace

TeamRecord& FreedomRoomUILogic::Team() const { return Rooms().team; }

void FreedomRoomUILogic::LoadResource() {
  TeamRoom::LoadResource();
  need("SpectatorButton").click(this, &FreedomRoomUILogic::OnWatchers);
  need("InviteButton").click(this, &FreedomRoomUILogic::OnInvite);
  need("RoomSetingButton").click(this, &FreedomRoomUILogic::OnSettings);
  mFRWatchUI = AddSubUI<FreedomRoomWatchUILogic>("SubWatchUI");
  mFRWatchUI->OnSeat = {this, &FreedomRoomUILogic::OnSeat};
  SpeaksToSides();
}

void FreedomRoomUILogic::LoadPlaces() {
  // The handler for new cells is set before the lists are bound to their grids, in the same order
  // as in the other screens here.
  for (CellList<CustomTeamItem>& side : mSides)
    side.OnNew([this](CustomTeamItem& seat) { seat.OnTap = {this, &FreedomRoomUILogic::OnSeat}; });
  need("BTeamGrid", mSides[CAMP_BULE]);
  need("RTeamGrid", mSides[CAMP_RED]);
}

void FreedomRoomUILogic::ShowPlaces() {
  const FreedomRoom& room = Rooms().CurRoomInfo;
  // Without a known map there are no places to lay out, but RoomSeats still returns the members.
  // With a map for 8 and a room for 5 a side, 5 of the 8 places are meant to be open.
  const auto places = room.Map() ? std::uint32_t(room.Map()->Teamsize) : 0;
  for (const std::uint32_t side : {CAMP_BULE, CAMP_RED})
    mSides[side].Show(RoomSeats(side, room->TeamFightRoleCountMax, places), &CustomTeamItem::ReloadDatas, kKeepPlace);
}

std::string FreedomRoomUILogic::Headline() const {
  return Format("{0} {1}   {2}", L("ID_FreedomModeRoomID"), Rooms().CurRoomInfo->TeamID,
                RulesName(Rooms().CurRoomInfo->BattleMode));
}

void FreedomRoomUILogic::ShowMore(const ClassLimits&) {
  const FreedomRoom& room = Rooms().CurRoomInfo;
  const bool owner = Team().OwnerisCaptain(), watches = Rooms().IsViewer();
  UpdateLabel("RoomNameLabel", room->TeamName);
  UpdateActive("LockSprite", room.IsPassword());
  UpdateLabel("MapNameTex", room.GetMapNameByMatchConfigID());
  if (room.Map()) UpdateTexture("MinMapTexture", GamePathHelper::GetSceneScaleMapByName(room.Map()->clientFile));
  UpdateLabel("FightNumberTex", Format("{0} : {1}", Rooms().CountOf(CAMP_BULE), Rooms().CountOf(CAMP_RED)));
  UpdateLabel("SpectatorButton",
              Format("{0}  {1}/{2}", L("ID_FreedomModeWatchPostion"), Rooms().CountOf(CAMP_WATCH), room.GuestSeats()));
  UpdateEnabled(Find<engine::Button>("SpectatorButton"), room.GuestSeats() > 0);
  UpdateActive("RoomSetingButton", owner);
  if (UpdateActive("Invite", owner)) engine::ArrangeSoon(*Find<engine::Node>("Middle"));
  // Spectators' seats count as well: 5 a side and 2 seats for guests make 12, and at 12 members
  // both ways to invite are disabled.
  const bool full = Team()->Members.size() >= Places() + room.GuestSeats();
  for (const char* invites : {"InviteButton", "InviteTeamButton"}) UpdateEnabled(Find<engine::Button>(invites), !full);
  const bool blue = Rooms().CountOf(CAMP_BULE) > 0, red = Rooms().CountOf(CAMP_RED) > 0;
  // Both sides need a player. The hint appears only if WhyNotYet has nothing to say, so it doesn't
  // replace another reason. The glow is for the case where exactly one side is filled.
  if (owner && !(blue && red) && WhyNotYet().empty()) {
    ShowHint(L(blue || red ? "ID_RoomAgainstGame" : "318"));
    UpdateActive("Glow", blue || red);
  }
  // An owner keeps the start button even as a spectator. Other spectators see the watching mark in
  // its place, so exactly one of the two is active.
  UpdateActive("StarFightButton", owner || !watches);
  UpdateActive("Watching", !owner && watches);
}

// Spectators need no vehicle and don't have to be ready.
bool FreedomRoomUILogic::Fights(const stTeamMember& member) const { return member.unGroup != CAMP_WATCH; }
// The room's limit is for one side, hence twice that number. Spectators' seats aren't included;
// ShowMore adds them itself.
std::size_t FreedomRoomUILogic::Places() const { return 2 * Rooms().CurRoomInfo->TeamFightRoleCountMax; }

void FreedomRoomUILogic::Fight() {
  TeamRoom::Fight();  // the server decides whether all are ready
  WaitingManager::ShowLoadingUI(WaitingManager::LOAD_FREEDOMROOM_CMD_TYPE, WaitingManager::START);
}

// The link only tells that there is a password.
ChatLink::Fields FreedomRoomUILogic::InviteLink(std::uint32_t token) const {
  return {"FRYQ", std::to_string(token), GlobalDatas::Datas().Uid, Rooms().CurRoomInfo.IsPassword() ? "*" : ""};
}

void FreedomRoomUILogic::OnWatchers() { PushUIBase(mFRWatchUI); }
void FreedomRoomUILogic::OnSettings() { UISubsystem::PushUIPlugin<FreedomCreateRoomUILogic>(nullptr, true); }

// A tap on a free seat takes it; a tap on a player opens their menu.
void FreedomRoomUILogic::OnSeat(const CustomTeamItem& tapped) {
  const RoomSeat& seat = tapped.Seat();
  const stTeamMember* own = Team().Own();
  if (!own) return;
  // The request names both the present place and the wanted one. Nothing is changed locally here.
  if (!seat.member)
    return void(NetSubsystem::Send(PROTO_TEAM::TCM_TEAM_CHANGE_GROUP{.MemberID = own->MemberID,
                                                                     .curGroupID = own->unGroup,
                                                                     .curSlot = own->UMemberID,
                                                                     .joinGroupID = seat.group,
                                                                     .joinSlot = seat.index}));
  // A tap on oneself leads to the vehicle, which spectators don't need, so for them it does
  // nothing.
  if (seat.member->MemberID == own->MemberID) return void(Fights(*own) && MayChangeVehicle());
  if (seat.group == CAMP_WATCH) PopAllUI();  // the spectators' panel would cover the menu
  // The entry for expelling a member is added for the owner alone; others get the menu without it.
  OpenMenu(seat.member->MemberID, tapped.GetItemObj(),
           Team().OwnerisCaptain() ? std::vector<PlayerOperateBox::Further>{{"ID_TeamKick", &AskToExpel}}
                                   : std::vector<PlayerOperateBox::Further>());
}
