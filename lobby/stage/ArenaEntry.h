#pragma once

#include "core/state/RunDatas.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_MATCH.h"

#include <optional>
#include <string>

// The way from the lobby into a battle: the lobby's server sends a battle's address (16/13), this client connects and
// logs in there, and the battle's server sends the scene and the players (151/1). The messages are in
// ArenaEntryMessages.cpp and belong to the lobby, which continues below the battle: a reconnection uses the same way.
struct ArenaEntry : RunDatas<ArenaEntry> {
  // Joins the battle: GlobalDatas keeps its id, code and addresses.
  static void ArenaFightStart(const PROTO_MATCH::TSM_ROOM_FIGHT_START& fight);
  static void Watch(const std::string& friendRoleId,
                    const PROTO_FRIEND::TFightInfo& fight);  // watches a friend's battle
  static void GiveUp();                                      // the player stays in the lobby
  static void OnReady();                                     // the battle's server takes logins
  static void SendToServerLookBattle(const std::string& battleId, const std::string& roleId,
                                     const std::string& friendRoleId, const std::string& token);

  Callback<void(const PROTO_MATCH::TSM_ROOM_FIGHT_START&)> OnReceiveAreanFightStart;  // a battle has been found
  VoidFunctionCallback OnUnreachable;  // the battle's server can't be reached: the player stays in the lobby

private:
  static void SendWatchRequest();
  struct WatchRequest {
    std::string battle, friendRoleId, token;
    bool settled = false, ready = false;  // it is sent when both are true
  };
  std::optional<WatchRequest> mWatch;
};
