#pragma once

#include "localserver/lobby/Player.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

// The winners for the logs next to a draw. The last kKept results of each draw are kept.
class Winnings {
public:
  static constexpr int kKept = 50;
  explicit Winnings(Lobby& lobby);

  struct Win {
    std::int64_t id = 0;  // increases with each entry
    RoleId role = 0;
    std::string name{};  // of the player
    std::uint32_t item = 0;
    std::int64_t count = 0;
    std::int64_t mark = 0;  // additional data for the screen, such as the target that was hit
    std::int64_t time = 0;  // Unix time
  };
  struct About {
    std::int64_t run = 0;  // start of the event's run: each run has its own log
    std::int64_t mark = 0;
  };
  // Returns the new entries.
  std::vector<Win> Note(const Player& player, std::string_view draw, const GotItems& got, const About& about);
  std::vector<Win> Note(const Player& player, std::string_view draw, const GotItems& got) {
    return Note(player, draw, got, About());
  }
  // Oldest first. after: only entries with a greater id.
  std::vector<Win> Latest(std::string_view draw, std::int64_t run = 0, std::int64_t after = 0) const;

private:
  Lobby& lobby_;
};

}  // namespace localserver
