#pragma once

#include "localserver/lobby/Player.h"

#include <cstdint>
#include <functional>
#include <map>
#include <vector>

namespace localserver {

// Rankings that restart each week, month or event, by the ids of their rows in StdRank. A feature defines the period of
// its ranking, and adds points:
//
//   scores.Has(36, {.period = [&lobby] { return lobby.Week(); }, .mail = kMeleeMail});
//   scores.Add(36, player.role, points);
//
// After a period, all players with a place get its reward by mail (StdRankReward), except for the last place: computer
// players have none, so somebody who played alone would always win.
class Scores {
public:
  explicit Scores(Lobby& lobby);

  struct Place {
    std::uint32_t place = 0;  // from 1; 0: none
    std::int64_t who = 0;
    std::uint32_t points = 0;
  };
  // For a ranking that isn't a sum of points: provides the places. Races have a ranking for each course.
  struct Order {
    // Both inclusive.
    std::function<std::vector<Place>(std::uint32_t from, std::uint32_t to, std::uint32_t course)> places;
    std::function<Place(std::int64_t who, std::uint32_t course)> of;
  };
  struct Board {
    std::function<std::int64_t()> period;  // number of the current period; must only increase
    std::uint32_t mail = 0;  // a MailTemplate whose placeholder is the place; 0: the ranking's owner calls `Reward`
    int kept = 3;            // number of ended periods that are stored
    bool guilds = false;     // its places belong to guilds, not to players
    Order order{};
  };
  void Has(std::uint32_t board, Board about) { boards_[board] = std::move(about); }
  std::int64_t Period(std::uint32_t board) const;
  static std::int64_t Month();                          // number of the current month as a period
  static std::int64_t MonthOf(std::int64_t time);       // of the month at this Unix time
  static std::int64_t MonthBegins(std::int64_t month);  // Unix time
  static std::int64_t WeekBegins(std::int64_t week);    // `week`: a Lobby::Week()

  // `who`: a role, or another id used by the ranking.
  void Add(std::uint32_t board, std::int64_t who, std::int64_t points);
  void Set(std::uint32_t board, std::int64_t who, std::int64_t points);  // 0 removes the entry

  static constexpr std::uint32_t kPage = 100;       // maximum number of places per response
  const Order* OrderOf(std::uint32_t board) const;  // null: the ranking counts points
  // In the current period, both inclusive.
  std::vector<Place> Places(std::uint32_t board, std::uint32_t from, std::uint32_t to) const {
    return Places(board, from, to, Period(board));
  }
  std::vector<Place> Places(std::uint32_t board, std::uint32_t from, std::uint32_t to, std::int64_t period) const;
  Place Of(std::uint32_t board, std::int64_t who) const { return Of(board, who, Period(board)); }
  Place Of(std::uint32_t board, std::int64_t who, std::int64_t period) const;

  bool IsLast(std::uint32_t board, std::uint32_t place, std::int64_t period) const;
  void Reward(RoleId role, std::uint32_t board, std::uint32_t place, std::uint32_t mail) const;
  void RewardEnded(RoleId role);  // gives the rewards of all periods that have ended since the last call

private:
  void RewardEnded(std::uint32_t board, std::int64_t who, std::int64_t ended) const;
  void DropOld() const;  // deletes old periods, and mails their unclaimed rewards first

  Lobby& lobby_;
  std::map<std::uint32_t, Board> boards_;
};

}  // namespace localserver
