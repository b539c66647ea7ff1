#pragma once

#include "localserver/lobby/Lobby.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace localserver {

// The seasons of ladder, career and passes: each is a calendar month. What belongs to one is stored under its number,
// so that nothing has to be closed at midnight:
//
//   player.Tally("pass.levels bought", Period::Month);       // the same as seasons.Now()
//   scores.Has(21, {.period = [&seasons] { return seasons.Now(); }, .mail = kLadderMail});
//   seasons.OnEnded([](const Player& player, std::int64_t ended) { … });   // mails what wasn't claimed
//
// "@season" begins the next one at once.
class Seasons {
public:
  explicit Seasons(Lobby& lobby);

  std::int64_t Now() const;              // its number
  static std::int64_t Begins(), Ends();  // Unix time
  // Seconds before its end: battles that begin then may end in the next one.
  static constexpr std::int64_t kSettlement = 600;

  // Runs once for each player and ended season: as soon as the next one begins, or before an absent player next enters.
  // `ended` is the last one in which the player was here.
  using Settle = std::function<void(const Player& player, std::int64_t ended)>;
  void OnEnded(Settle settle) { settles_.push_back(std::move(settle)); }

  // That, if it hasn't run yet. Call it before something is stored under the new season's number where that of the
  // ended one was: battles and requests can come first.
  void Begin(const Player& player) const;
  void Skip() const;  // for the cheat: begins the next one for everybody

private:
  Lobby& lobby_;
  std::vector<Settle> settles_;
};

}  // namespace localserver
