#pragma once

#include "tests/rig/LobbyClient.h"
#include "tests/rig/TempFolder.h"

#include <optional>

// A server with stored state, and a connected player. `Restart` restarts both.
struct KeptWorld : testing::Test {
  const TempFolder folder{"kept_world"};
  std::optional<localserver::World> world;
  std::optional<LobbyClient> ann;

  KeptWorld() { Restart(); }
  ~KeptWorld() override { ann.reset(); }  // before the server
  void Restart() {
    ann.reset();
    world.reset();
    world.emplace(std::make_shared<IoLoop>(), localserver::World::Options{.state = folder});
    ann.emplace(*world, "Ann");
  }
  localserver::Player Her() { return world->lobby.Online().front(); }
};
