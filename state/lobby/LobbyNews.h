#pragma once

#include "core/state/LoginDatas.h"

#include <string>
#include <vector>

// Short messages about what happens to the player without their doing, such as a new friend:
//
//   LobbyNews::Ins().Tell(L("ID_AddYes"));
//
// During a battle they would cover the crosshair, so they wait until the player is back in the lobby.
struct LobbyNews : LoginDatas<LobbyNews> {
  void Tell(std::string text);
  void ShowWaiting();  // nothing while the player drives

private:
  std::vector<std::string> waiting_;
};
