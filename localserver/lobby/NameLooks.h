#pragma once

#include "localserver/lobby/Lobby.h"

#include <string>
#include <vector>

namespace localserver {

// Finds names that can be mistaken for each other among those of all players, or of all guilds. How a name looks
// (`LooksOf`) is stored, because computing it for thousands of names takes long.
class NameLooks {
public:
  void Store(std::int64_t id, const std::string& name) const;  // after each change of a name
  // Those whose names look like this one. `except`: who wants the name.
  std::vector<std::int64_t> Alike(const std::string& name, std::int64_t except = 0) const;

protected:
  NameLooks(Lobby& lobby, std::string table);  // its columns `id` and `name` hold the names

private:
  Lobby& lobby_;
  std::string table_;
};

struct RoleNames : NameLooks {
  explicit RoleNames(Lobby& lobby) : NameLooks(lobby, "role") {}
};
struct GuildNames : NameLooks {
  explicit GuildNames(Lobby& lobby) : NameLooks(lobby, "guild") {}
};

}  // namespace localserver
