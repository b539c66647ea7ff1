/*
 * Shows one seat of a custom room and builds the list of seats for a group. RoomSeats turns the
 * team's members into seats, and ReloadDatas draws one of them at once from what the team tells.
 * Name, guild and rank come separately through OtherRoles and are filled in by UpdatePlayerInfo.
 */
#include "match/custom_room/CustomTeamItem.h"

#include "core/state/GlobalDatas.h"
#include "engine/ui/arrange.h"
#include "io/voice/VoiceSign.h"
#include "resources/looks/Players.h"
#include "state/match/custom_room/FreedomModeDataManager.h"
#include "state/social/people/FriendDataManager.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/people/TitleHeadControl.h"
#include "widgets/vehicles/VehicleSigns.h"

#include <algorithm>

using PROTO_TEAM::stTeamMember;

void CustomTeamItem::LoadUI() {
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) {
                                     // A closed seat without a member ignores taps.
                                     if (mTData.open || mTData.member) OnTap(*this);
                                   }});
}

void CustomTeamItem::ReloadDatas(RoomSeat seat) {
  mTData = std::move(seat);
  const auto& member = mTData.member;
  // Exactly one of the three is active; a member shows even in a seat that isn't open.
  UpdateActive("UserData", member.has_value());
  UpdateActive("NoData", !member && mTData.open);
  UpdateActive("NoOpen", !member && !mTData.open);
  UpdateActive("SelectSprite", member && member->MemberID == GlobalDatas::Datas().Uid);
  VoiceSign::Follow(RootObj, member ? member->unNumID : 0);
  if (!member) return;
  const bool fights = mTData.group != CAMP_WATCH;
  // Watchers have no vehicle here, whatever id their record holds.
  const auto* row = fights ? GetMetaData<StdVehicle>(member->VehicleID) : nullptr;
  VehicleSigns(RootObj).Show(fights ? member->VehicleID : 0);
  const bool away = FriendDataManager::Ins().IsAway(member->MemberID);
  // Whoever has left the room's battle early sees for whom they wait.
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(member->MemberID);
  const bool inBattle = who && who->State() == PersonState::Fights && !GlobalDatas::Datas().IsSelf(member->MemberID);
  UpdateActive("Vehicle", away || inBattle || fights);
  // Being away goes before being in battle, and both before the vehicle's name. For watchers the
  // label is hidden unless one of the first two applies, so the last text is left to fighters
  // without a known vehicle.
  UpdateLabel("VehicleNameLabel", away       ? L("ID_TeamAway")
                                  : inBattle ? L("ID_InBattle")
                                  : row      ? L(row->name)
                                             : L("ID_FreedomNoVehicle"));
  UpdateActive("RoomOwner", member->IsCaptain == 1);
  UpdateActive("ReadySprite", fights && member->IsCaptain != 1 && member->IsReady == 1);
  OtherRoles::Ins().GetOtherRoleInfo(member->MemberID, {this, &CustomTeamItem::UpdatePlayerInfo});
}

void CustomTeamItem::UpdatePlayerInfo(const OtherRoleInfo& who) {
  // The seat may have passed to somebody else, or become empty, by the time the answer comes.
  if (!mTData.member || who.roleId != mTData.member->MemberID) return;
  UpdateLabel("PlayerNameLabel", who.about.RoleName);
  UpdateLabel("LegionNameLabel", who.about.army_name);
  UpdateActive("GuildAndTitle", who.about.title || !who.about.army_name.empty());
  engine::ArrangeSoon(*GetUIGameObject(RootObj, "Who"));
  UpdateTexture("Head", UICommonUtil::MilitaryRankPicture(who.about.Level));
  TitleHeadControl(RootObj).ReloadTitleHeadData(who.about);
}

// The player must be in a room, as the team is read without a check. If two members name the same
// seat, the later one in the list has it.
std::vector<RoomSeat> RoomSeats(std::uint32_t group, std::uint32_t open, std::uint32_t places) {
  constexpr std::uint32_t kMaxSeats = 64;  // seats; a larger number in a record is invalid
  std::vector<RoomSeat> seats;
  // Only ever grows the list. With 3 open of 5 places, seats 0 to 2 are open, and 3 and 4 are
  // closed.
  const auto add = [&](std::uint32_t count) {
    while (seats.size() < std::min(count, kMaxSeats))
      seats.push_back({.group = group, .index = std::uint32_t(seats.size()), .open = seats.size() < open});
  };
  add(std::max(open, places));
  for (const stTeamMember& member : FreedomModeDataManager::Ins().team->Members) {
    if (member.unGroup != group) continue;
    // A member beyond the known places still gets a seat: index 6 in a room of 5 extends it to 7.
    // Index 70 stops at the limit of 64, and the check below leaves that member out.
    add(member.UMemberID + 1);
    if (member.UMemberID < seats.size()) seats[member.UMemberID].member = member;
  }
  return seats;
}
