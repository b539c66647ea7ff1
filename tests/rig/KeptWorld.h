#pragma once

#include "tests/rig/LobbyClient.h"
#include "tests/rig/TempFolder.h"

#include <filesystem>
#include <optional>

// What a server would leave in its folder if it were killed now. Its copies are left out: a thread may just be renaming
// them.
inline void CopyAsKilled(const std::filesystem::path& folder, const std::filesystem::path& to) {
  std::filesystem::create_directories(to);
  for (const char* const file : {"state.db", "state.db-wal"}) std::filesystem::copy_file(folder / file, to / file);
}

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
