#pragma once

#include "core/state/RunDatas.h"
#include "net/socket/IoLoop.h"

#include <optional>

// The one thread on which all connections of the game read and write.
struct NetThread : RunDatas<NetThread> {
  const std::shared_ptr<IoLoop>& Loop() {
    if (!loop) loop = thread.emplace().Loop();
    return loop;
  }
  std::shared_ptr<IoLoop> loop;  // a test that turns one by hand sets it before the first connection
  std::optional<IoThread> thread;
};

// Set by the launcher's answer. Above 0 every connection uses plain TCP.
struct GlobalGameConfig : RunDatas<GlobalGameConfig> {
  int CloseRUDP = 0;
};
