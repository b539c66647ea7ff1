#pragma once

#include "localserver/lobby/Lobby.h"

#include <map>
#include <string>
#include <utility>

namespace localserver {

// Limits per day and network what clients can do without an account. It is kept in memory: a restart resets it.
class DailyLimit {
public:
  explicit DailyLimit(int most) : most_(most) {}
  bool Take(const Lobby& lobby, const HttpRequest& request) {  // false: today's limit is reached
    if (request.network.empty()) return true;
    if (std::exchange(day_, lobby.Day()) != day_) taken_.clear();
    int& taken = taken_[request.network];
    return taken < most_ && ++taken;
  }

private:
  const int most_;
  std::int64_t day_ = 0;
  std::map<std::string, int> taken_;  // by network
};

}  // namespace localserver
