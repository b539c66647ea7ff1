#pragma once

#include "localserver/Server.h"
#include "localserver/Store.h"
#include "localserver/lobby/Lobby.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <set>
#include <string>

namespace localserver {

class HttpServer;

// The whole server: its state and the three ports at which it listens, on one loop. It runs while the caller turns the
// loop.
//
//   World world(loop, {});                                   // in memory, at any free ports
//   while (true) loop->Turn(-1);
class World {
public:
  struct Options {
    std::filesystem::path state;  // the folder that keeps it; empty: in memory
    struct {
      std::string ip = "127.0.0.1";
      int port = 0, socket = -1;  // as in Server::Options
    } launcher{};
    Server::Options lobby{}, battle{};
    std::uint32_t seed = 1;          // of what chance decides; 0: nobody can compute it
    std::set<std::string> cheats{};  // players who may cheat; "*": everybody
    // So may all who play on the server's machine. Not on a server for others: behind a tunnel or relay that runs
    // there, everybody seems to do so.
    bool machineCheats = true;
    std::filesystem::path data = "data/server";  // files that the server's operators edit
  };

  World(std::shared_ptr<IoLoop> loop, Options options);
  ~World();
  World(const World&) = delete;
  World& operator=(const World&) = delete;

  int LauncherPort() const;
  int LobbyPort() const { return lobbyServer_.Port(); }
  int BattlePort() const { return battleServer.Port(); }
  // How players reach it: they know the address types 4 for UDP with TCP as fallback, and 8 for TCP alone.
  std::uint32_t BattleAddressType() const { return battleServer.HasUdp() ? 4 : 8; }
  bool Busy() const { return !lobbyServer_.Connections().empty() || !battleServer.Connections().empty(); }

  const std::shared_ptr<IoLoop> loop;
  const Options options;
  const TurnTime turnTime;  // of everything but battles
  Store store;
  Database& db;
  Server battleServer;  // the battles' port: its owner sets the handlers
  Lobby lobby;

  void Stop();  // once the loop turns no more

private:
  bool HasPlayers() const;
  void Tidy();
  void ShortenLog();

  Server lobbyServer_;
  std::unique_ptr<HttpServer> launcher_;
};

}  // namespace localserver
