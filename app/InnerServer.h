#pragma once

#include "core/Services.h"
#include "engine/http.h"
#include "localserver/World.h"

// The server inside the game, in memory and on the game's own clock: for runs without a window, and for tests.
//
//   InnerServer server;
//   Services::Ins().LauncherHost = [&] { return server.Address(); };
//   while (…) { game.Step(); server.Turn(); }
class InnerServer {
public:
  explicit InnerServer(localserver::World::Options options = {})
      : world(std::make_shared<IoLoop>(), std::move(options)) {}

  std::string Address() const { return "127.0.0.1:" + std::to_string(world.LauncherPort()); }

  // Each frame. Requests to the launcher come from another thread in real time. Without a short wait for them, minutes
  // of game time would pass before one arrives.
  void Turn() {
    world.loop->Turn(engine::IsHttpBusy() ? 1 : 0);
    for (int i = 0; i < 3; ++i) world.loop->Turn(0);
  }

  localserver::World world;
};
