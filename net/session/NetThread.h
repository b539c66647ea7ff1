#pragma once

#include "core/state/RunDatas.h"
#include "net/socket/IoLoop.h"

// The one thread on which all connections of the game read and write.
struct NetThread : RunDatas<NetThread> {
  const std::shared_ptr<IoLoop>& Loop() const { return thread.Loop(); }
  IoThread thread;
};

// Set by the launcher's answer. Above 0 every connection uses plain TCP.
struct GlobalGameConfig : RunDatas<GlobalGameConfig> {
  int CloseRUDP = 0;
};
