#pragma once

#include "core/state/RunDatas.h"

// What the lobby's server has said about itself when the game connected.
struct LobbyServer : RunDatas<LobbyServer> {
  // It knows requests that are marked `[own]` (protocol/README.md). Others might close the connection, so
  // NetSubsystem::Send sends them none.
  bool hasExtensions = true;
};
