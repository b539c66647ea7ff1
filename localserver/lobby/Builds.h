#pragma once

#include "localserver/lobby/Lobby.h"

#include <string>

namespace localserver {

// The build of the game with which each player has first logged in, by its package name: some phone makers have builds
// of their own, with gifts for their customers. It never changes, else modified clients could claim all makers' gifts.
class Builds {
public:
  explicit Builds(Lobby& lobby) : lobby_(lobby) {
    lobby.Tables("builds", {"CREATE TABLE build (role INTEGER PRIMARY KEY, package TEXT)"});
  }
  void Note(RoleId role, std::string package) const {
    constexpr std::size_t kLongest = 100;  // bytes
    package.resize(std::min(package.size(), kLongest));
    lobby_.db.Run(
        "INSERT INTO build VALUES (?, ?) ON CONFLICT (role) DO UPDATE SET package = excluded.package WHERE package = "
        "''",
        role, package);
  }
  std::string Of(const Player& player) const {  // empty: unknown
    return lobby_.db.First<std::string>("SELECT package FROM build WHERE role = ?", player.role).value_or("");
  }

private:
  Lobby& lobby_;
};

}  // namespace localserver
