/*
 * Keeps the custom rooms of the server's list and the state of the room that the player is in.
 * That room is split in two: CurRoomInfo has its settings and team its members.
 * TSM_TEAM_CUSTOM_INFO fills both and has to come first, since the other two messages are ignored
 * while team is empty. New members go through team.Apply; a change of settings alone calls
 * team.changed.
 */
#include "state/match/custom_room/FreedomModeDataManager.h"

#include "base/Format.h"
#include "rules/battle/TeamVehicle.h"
#include "tables/enums.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace PROTO_TEAM;

const StdCustomMatchConfig* FreedomRoom::Map() const {
  return GetMetaData<StdCustomMatchConfig>(record.TeamMatchModeID);
}
std::string FreedomRoom::GetMapNameByMatchConfigID() const { return Map() ? L(Map()->mapName) : ""; }

// Rooms on a map that this game doesn't have are shown, too.
static std::uint32_t TeamModeOf(const FreedomRoom& room) {
  // A known map names its team mode. Otherwise the first row for custom battles stands in, and 0
  // means that the table has none.
  if (const auto* map = room.Map()) return std::uint32_t(map->StdTeamModeid);
  for (const StdTeamMode& row : GetMetaDataMap<StdTeamMode>())
    if (EMatchMode(row.battle_mode) == EMatchMode::EMatchModeCustom) return std::uint32_t(row.mode_id);
  return 0;
}

std::string RulesName(std::uint32_t battleMode) {
  constexpr const char* kNames[] = {"FMBattleMode_All", "ID_EBattleModeNormal", "ID_EBattleModeCenterFlag",
                                    "ID_EBattleModeKillCount", "ID_EBattleModeMultiFlag"};
  // A number past the five names, such as 5, is shown as digits.
  return battleMode < std::size(kNames) ? L(kNames[battleMode]) : std::to_string(battleMode);
}

std::string GroupName(std::uint32_t campGroup) {
  constexpr const char* kNames[] = {"ID_FreedomModeBlueTeam", "ID_FreedomModeRedTeam", "ID_FreedomModeWatchPostion",
                                    "ID_Arena_Chat_All"};
  return L(kNames[std::min<std::size_t>(campGroup, CAMP_ALL)]);
}

void FreedomModeDataManager::AddListData(const TCUSTOMTEAM& room) {
  // A room that is sent again keeps its place in the list and gets the new record.
  const auto known =
      std::ranges::find(ListFreeRoomData, room.TeamID, [](const FreedomRoom& one) { return one->TeamID; });
  if (known != ListFreeRoomData.end())
    known->record = room;
  else
    ListFreeRoomData.push_back({room});
}

std::vector<FreedomRoom> FreedomModeDataManager::GetFuzzySearchList(std::string_view text) const {
  std::vector<FreedomRoom> found;
  // The number is compared as text, so 12 also finds room 3125. An empty text is found in every
  // name and returns the whole list.
  for (const FreedomRoom& room : ListFreeRoomData)
    if (room->TeamName.find(text) != std::string::npos || std::to_string(room->TeamID).find(text) != std::string::npos)
      found.push_back(room);
  return found;
}

std::uint32_t FreedomModeDataManager::CountOf(CampGroup group) const {
  return team ? std::uint32_t(std::ranges::count(team->Members, std::uint32_t(group), &stTeamMember::unGroup)) : 0;
}

void FreedomModeDataManager::Apply(const TSM_TEAM_CUSTOM_INFO& info) {
  if (!info.TeamInfo) return;
  // Replaced before team.Apply, whose arguments are worked out from CurRoomInfo.
  CurRoomInfo.record = *info.TeamInfo;
  team.Apply(TSM_TEAM_INFO{
      .StdModeID = TeamModeOf(CurRoomInfo), .Members = info.Members, .TeamID = RoomTeamId(CurRoomInfo->TeamID)});
}

void FreedomModeDataManager::Apply(const TSM_TEAM_CHANGE_CUSTOM& change) {
  if (!team) return;
  TCUSTOMTEAM& room = CurRoomInfo.record;
  room.TeamName = change.RoomName;
  room.Password = change.Password;
  room.TeamFightRoleCountMax = change.RoleNum;
  room.TeamMatchModeID = change.MatchModeID;
  room.TeamMapID = change.MapID;
  room.BattleMode = change.BattleMode;
  room.bWarchWar = change.bWarchWar;
  // The message brings no limit for spectators. If the record has none either, the default is
  // stored, since GuestSeats would otherwise count 0 seats and bRoomFull would be true too early.
  if (room.bWarchWar) room.TeamWatchRoleCountMax = CurRoomInfo.MostGuests();
  team.changed();
}

void FreedomModeDataManager::Apply(const TSM_TEAM_CHANGE_GROUP& moved) {
  if (!team || !moved.Members) return;
  const stTeamMember& now = *moved.Members;
  TSM_TEAM_INFO info = *team;
  for (stTeamMember& member : info.Members) {
    if (member.MemberID != now.MemberID) continue;
    // The member's other fields keep the values that they had.
    member.unGroup = now.unGroup;
    member.UMemberID = now.UMemberID;
    member.IsCaptain = now.IsCaptain;
    member.IsReady = now.IsReady;
    TeamVehicle(member) = TeamVehicle(now);
  }
  team.Apply(info);
}
