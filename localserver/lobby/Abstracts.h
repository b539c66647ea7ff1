#pragma once

#include "localserver/lobby/Player.h"
#include "protocol/PROTO_ROLEABSTRACT.h"

#include <functional>
#include <vector>

namespace localserver {

// What players see of each other. A feature adds what it knows:
//
//   lobby.Part<Abstracts>().parts.push_back([](const Player& player, stRoleAbstract& shown) { shown.title = …; });
struct Abstracts {
  std::vector<std::function<void(const Player& player, PROTO_ROLEABSTRACT::stRoleAbstract& shown)>> parts;
};

}  // namespace localserver
