#pragma once

#include "localserver/lobby/Lobby.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace localserver {

// The seasons of the ladder, the career and the passes: each is a calendar month. Seasonal data is stored under the
// season's number, so nothing has to be reset at midnight:
//
//   player.Tally("pass.levels bought", Period::Month);       // the same as seasons.Now()
//   scores.Has(21, {.period = [&seasons] { return seasons.Now(); }, .mail = kLadderMail});
//   seasons.OnEnded([](const Player& player, std::int64_t ended) { … });   // mails what wasn't claimed
//
// "@season" begins the next one at once.
class Seasons {
public:
  explicit Seasons(Lobby& lobby);

  std::int64_t Now() const;              // the season's number
  static std::int64_t Begins(), Ends();  // Unix time
  // Seconds before the season's end: battles that begin then may end in the next season.
  static constexpr std::int64_t kSettlement = 600;

  // Runs once for each player and ended season: as soon as the next one begins, or before an absent player next enters.
  // `ended` is the last one in which the player was here.
  using Settle = std::function<void(const Player& player, std::int64_t ended)>;
  void OnEnded(Settle settle) { settles_.push_back(std::move(settle)); }

  // Runs the `Settle` functions if they haven't run yet for this player. Call it before new data overwrites that of the
  // ended season: battles and requests can come before the login's own call.
  void Begin(const Player& player) const;
  void Skip() const;  // for the cheat: begins the next season for all players

private:
  Lobby& lobby_;
  std::vector<Settle> settles_;
};

}  // namespace localserver
