#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"

#include <string>

namespace DepotStageEvent {

// The state of the lobby. Features read it, and some set a flag.
struct State : RunDatas<State> {
  bool IsReplaceDepot = false;                    // its scene changes to another theme
  bool mIsLoadingSceneLoadFinished = false;       // its scene is loaded
  bool mIsFirstLoginFlag = false;                 // the data of a login isn't complete yet
  bool BackDepotFromArenaFlag = false;            // a battle ended while another stage was there
  bool BackDepotFromArenaLookBattleFlag = false;  // the same for a battle with the player as a spectator
  bool m_IsExiteRole = true;                      // false: the player is choosing their name
  bool mIsNewCreateRole = false;                  // and this is their first role's first login
  bool Refused = false;                           // the server has logged the player out: they must log in again
  std::string mAskedName;                         // the last name that they asked for; the answer may leave it out
};

// Events of the lobby.
struct Events : RunDatas<Events> {
  VoidFunctionCallback OnReceiveAreanFightEnd;  // only while the lobby is in front
  VoidFunctionCallback OnReceiveReconnectDepotServerLogin;
  VoidFunctionCallback OnReceiveChangeName, OnReceiveChangeCountry, OnReceiveMilitaryRank;
  TFunctionCallback<const std::string&> OnReceiveRoleName;  // a name that the server suggests
  VoidFunctionCallback onReceiveCreateRole, onNameRefused;  // the answer to a new player's name
};

}  // namespace DepotStageEvent
