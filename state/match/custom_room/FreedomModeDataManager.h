#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_TEAM.h"
#include "rules/battle/RoomRules.h"
#include "state/match/FightInfo.h"
#include "state/match/team/TeamRecord.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct StdCustomMatchConfig;

// A room that a player has created, from the server.
struct FreedomRoom {
  PROTO_TEAM::TCUSTOMTEAM record;
  const PROTO_TEAM::TCUSTOMTEAM* operator->() const { return &record; }

  const StdCustomMatchConfig* Map() const;  // null: this game doesn't have it
  std::string GetMapNameByMatchConfigID() const;
  bool IsPassword() const { return !record.Password.empty(); }
  bool IsFighting() const { return record.TeamStatus == 1; }
  // Without spectators, some records don't say how many there could be.
  std::uint32_t MostGuests() const { return record.TeamWatchRoleCountMax ? record.TeamWatchRoleCountMax : kRoomGuests; }
  std::uint32_t GuestSeats() const { return record.bWarchWar ? record.TeamWatchRoleCountMax : 0; }
  bool CanWatch() const {  // its battle
    return record.bWarchWar && record.fightInfo && CanBeWatched(*record.fightInfo);
  }
  // Players who know the password can still join as spectators.
  bool CanWatchWithPassword() const { return record.bWarchWar && IsFighting() && IsPassword(); }
  bool bRoomFull() const {
    return record.TeamFightRoleCount + record.TeamWatchRoleCount >= GuestSeats() + 2 * record.TeamFightRoleCountMax;
  }
};
std::string RulesName(std::uint32_t battleMode);  // the rules of the battle
std::string GroupName(std::uint32_t campGroup);   // a side, the spectators, or all

// Custom rooms: those in the server's list, and the player's own. That is a team with two sides, so its members are in
// a TeamRecord, and its screen is a TeamRoom.
struct FreedomModeDataManager : LoginDatas<FreedomModeDataManager> {
  std::vector<FreedomRoom> ListFreeRoomData;
  VoidFunctionCallback OnRoomList;  // it has changed
  VoidFunctionCallback OnMissed;    // the player came too late for a room, or for another team
  void AddListData(const PROTO_TEAM::TCUSTOMTEAM& room);
  std::vector<FreedomRoom> GetFuzzySearchList(std::string_view text) const;  // whose name or number has it

  TeamRecord team;          // false: they are in no room
  FreedomRoom CurRoomInfo;  // as long as they are in one
  std::uint32_t CountOf(CampGroup group) const;
  bool IsViewer() const { return team.Own() && team.Own()->unGroup == CAMP_WATCH; }

  void Apply(const PROTO_TEAM::TSM_TEAM_CUSTOM_INFO& info);
  void Apply(const PROTO_TEAM::TSM_TEAM_CHANGE_CUSTOM& change);
  void Apply(const PROTO_TEAM::TSM_TEAM_CHANGE_GROUP& moved);  // to another seat
};
