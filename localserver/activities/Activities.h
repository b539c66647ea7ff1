#pragma once

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_ACTIVITY.h"

#include <functional>
#include <optional>
#include <utility>
#include <vector>

namespace localserver {

// What goes on for some days, and from when until when. A feature that has something adds how to ask for it:
//
//   lobby.Part<Activities>().Add([&war] { return war.Schedule(); });  // nothing: it isn't announced yet
class Activities {
public:
  using Record = PROTO_ACTIVITY::TACTIVITY;
  explicit Activities(Lobby& lobby) : lobby_(lobby) {}

  void Add(std::function<std::optional<Record>()> ask) { all_.push_back(std::move(ask)); }
  void Tell(const Player& player) const { player.Send(List()); }
  void Changed() const {  // everybody hears it
    for (const Player& player : lobby_.Online()) Tell(player);
  }

private:
  PROTO_ACTIVITY::TSM_ACTIVITY_LIST List() const {
    PROTO_ACTIVITY::TSM_ACTIVITY_LIST list;
    for (const auto& ask : all_)
      if (auto one = ask()) list.activities.push_back(std::move(*one));
    return list;
  }
  Lobby& lobby_;
  std::vector<std::function<std::optional<Record>()>> all_;
};

}  // namespace localserver
