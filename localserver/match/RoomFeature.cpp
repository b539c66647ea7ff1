#include "localserver/match/Teams.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_TEAM;

// Requests about custom rooms. TeamFeature.cpp has those that are common to all teams.
void RoomFeature(Lobby& lobby) {
  Teams& teams = lobby.Part<Teams>();
  lobby.On([&teams](Player& player, const TCM_TEAM_CUSTOM_LIST& wish) {
    teams.ListRooms(player, wish.TeamNumBegin, wish.TeamNumEnd);
  });
  lobby.On([&teams](Player& player, const TCM_TEAM_FIND_ROOM& wish) { teams.TellRoom(player, wish.RoomID); });
  lobby.On([&teams](Player& player, const TCM_TEAM_CREATE_CUSTOM& wish) { teams.CreateRoom(player, wish); });
  lobby.On([&teams](Player& player, const TCM_TEAM_CHANGE_CUSTOM& wish) { teams.ChangeRoom(player, wish); });
  lobby.On([&teams](Player& player, const TCM_TEAM_CUSTOM_JOIN& wish) {
    teams.JoinRoom(player, wish.TeamID, wish.Password);
  });
  // Only the target place is used: players can only move themselves.
  lobby.On([&teams](Player& player, const TCM_TEAM_CHANGE_GROUP& wish) {
    teams.Sit(player, wish.joinGroupID, wish.joinSlot);
  });
  // "@rooms 60" invents rooms, to test the list.
  lobby.Cheat("rooms", [&teams](Player&, const Lobby::Words& words) -> std::string {
    const int count = words.Number(0, 20);
    teams.MakeUpRooms(std::clamp(count, 1, 200));
    return "There they are";
  });
}
