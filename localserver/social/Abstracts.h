#pragma once

#include "localserver/lobby/Player.h"
#include "protocol/PROTO_ROLEABSTRACT.h"

#include <functional>
#include <vector>

namespace localserver {

// Summaries of players, as shown to other players. A feature adds its part:
//
//   lobby.Part<Abstracts>().parts.push_back([](const Player& player, stRoleAbstract& shown) { shown.title = …; });
struct Abstracts {
  std::vector<std::function<void(const Player& player, PROTO_ROLEABSTRACT::stRoleAbstract& shown)>> parts;

  // Without a summary if there is no such role.
  PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST Of(const Player& player) const;
};

}  // namespace localserver
