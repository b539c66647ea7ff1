#include "localserver/match/Teams.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_TEAM;

// Requests about custom rooms. TeamFeature.cpp has those that are common to all teams.
void RoomFeature(Lobby& lobby) {
  Teams& teams = lobby.Part<Teams>();
  lobby.On([&teams](Player& player, const TCM_TEAM_CUSTOM_LIST& request) {
    teams.ListRooms(player, request.TeamNumBegin, request.TeamNumEnd);
  });
  lobby.On([&teams](Player& player, const TCM_TEAM_FIND_ROOM& request) { teams.SendRoom(player, request.RoomID); });
  lobby.On([&teams](Player& player, const TCM_TEAM_CREATE_CUSTOM& request) { teams.CreateRoom(player, request); });
  lobby.On([&teams](Player& player, const TCM_TEAM_CHANGE_CUSTOM& request) { teams.ChangeRoom(player, request); });
  lobby.On([&teams](Player& player, const TCM_TEAM_CUSTOM_JOIN& request) {
    teams.JoinRoom(player, request.TeamID, request.Password);
  });
  // Only the target place is used: players can only move themselves.
  lobby.On([&teams](Player& player, const TCM_TEAM_CHANGE_GROUP& request) {
    teams.Sit(player, request.joinGroupID, request.joinSlot);
  });
  // "@rooms 60" invents rooms, to test the list.
  lobby.Cheat("rooms", [&teams](Player&, const Lobby::Words& words) -> std::string {
    const int count = words.Number(0, 20);
    teams.MakeUpRooms(std::clamp(count, 1, 200));
    return "There they are";
  });
}
