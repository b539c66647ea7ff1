/*
 * Connects Friends to the lobby. Events such as entering, leaving, queueing and fighting lead to
 * messages for friends, and requests from the game are passed on to the methods of Friends, which
 * do the checks and refuse what isn't possible. Player IDs in requests are turned into roles by
 * RoleOf first.
 */
#include "localserver/activities/TaskCounts.h"
#include "localserver/match/Matchmaker.h"
#include "localserver/social/Chat.h"
#include "localserver/social/Friends.h"
#include "protocol/PROTO_SOCIAL_MAIN.h"
#include "rules/lobby/Errors.h"

using namespace localserver;
using namespace PROTO_FRIEND;

// Requests about friends, and messages about them.
void FriendFeature(Lobby& lobby) {
  Friends& friends = lobby.Part<Friends>();
  Knows(lobby, PROTO_TASKCOND::ETaskCondType_Friends,
        [&friends](const Player& player, auto&) { return std::int64_t(friends.Of(player.role).size()); });
  lobby.OnNewRole([&friends](Player& player) { friends.Introduce(player); });
  lobby.OnEnter([&friends](Player& player) { friends.SendLists(player); });
  lobby.OnEntered([&friends](Player& player) {
    friends.SendSummary(player);
    friends.Send(player.role, PROTO_SOCIAL_MAIN::TSM_SOCIAL_ONLINE{.roleid = player.Uid()});
    friends.SendState(player);
  });
  lobby.OnLeave([&friends](Player& player) {
    friends.SendState(player);
    friends.Send(player.role, PROTO_SOCIAL_MAIN::TSM_SOCIAL_OFFLINE{.roleid = player.Uid()});
  });
  // Captured by value below, because this local ends with the function while the handlers go on
  // using it. The lobby and Friends, to which it refers, must outlive them.
  const auto moves = [&lobby, &friends](RoleId role) { friends.SendState(lobby.Of(role)); };
  lobby.Part<Matchmaker>().OnMoved(moves);
  lobby.Part<Fights>().OnBegun([moves](const std::string& role) { moves(RoleOf(role)); });
  // Besides the friends' view of this player, the player's own view is renewed: while they had a
  // seat, FightOf gave them nothing for that battle.
  lobby.Part<Fights>().OnReleased([&lobby, &friends, moves](const std::string& role, const std::string&) {
    moves(RoleOf(role));
    friends.SendFights(lobby.Of(RoleOf(role)));
  });

  lobby.On([&friends](Player& player, const TCM_FRIEND_ADD& request) {
    player.Need(FunctionType::Friend);
    // Only new requests need this pause; answers to them don't.
    player.lobby.Part<Chat>().NeedPause(player, eRoom_TooFast);
    friends.Ask(player, RoleOf(request.FriendID));
  });
  lobby.On(
      [&friends](Player& player, const TCM_FRIEND_AGREE& request) { friends.Agree(player, RoleOf(request.ApplyID)); });
  lobby.On([&friends](Player& player, const TCM_FRIEND_REFUSE& request) {
    friends.Refuse(player, RoleOf(request.ApplyID));
  });
  lobby.On(
      [&friends](Player& player, const TCM_FRIEND_DEL& request) { friends.End(player, RoleOf(request.FriendID)); });
  lobby.On([&friends](Player& player, const TCM_FRIEND_BLACK_ADD& request) {
    friends.Block(player, RoleOf(request.BlackID));
  });
  lobby.On([&friends](Player& player, const TCM_FRIEND_BLACK_DEL& request) {
    friends.Unblock(player, RoleOf(request.BlackID));
  });
  lobby.On([&friends](Player& player, const TCM_FRIEND_RECOMMEND& request) {
    friends.Propose(player, request.RecommendNum);
  });
}
