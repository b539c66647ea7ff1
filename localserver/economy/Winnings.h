#pragma once

#include "localserver/lobby/Player.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

// The winners, for the logs beside a draw. The last kKept results of each draw are kept.
class Winnings {
public:
  static constexpr int kKept = 50;
  explicit Winnings(Lobby& lobby);

  struct Win {
    std::int64_t id = 0;  // grows
    RoleId role = 0;
    std::string name{};  // the player's
    std::uint32_t item = 0;
    std::int64_t count = 0;
    std::int64_t mark = 0;  // additional data for the screen, such as the target that was hit
    std::int64_t time = 0;  // Unix time
  };
  struct About {
    std::int64_t run = 0;  // of the event: each begins with an empty log
    std::int64_t mark = 0;
  };
  // The entries that it has made.
  std::vector<Win> Note(const Player& player, std::string_view draw, const GotItems& got, const About& about);
  std::vector<Win> Note(const Player& player, std::string_view draw, const GotItems& got) {
    return Note(player, draw, got, About());
  }
  // The oldest first. after: only those with a greater id.
  std::vector<Win> Latest(std::string_view draw, std::int64_t run = 0, std::int64_t after = 0) const;

private:
  Lobby& lobby_;
};

}  // namespace localserver
