#pragma once

#include "localserver/lobby/Player.h"

#include <cstdint>
#include <functional>
#include <map>
#include <vector>

namespace localserver {

// Rankings that restart with each week, month or event, by the ids of their rows in StdRank. A feature defines the
// period of its ranking, and adds points:
//
//   scores.Has(36, {.period = [&lobby] { return lobby.Week(); }, .mail = kMeleeMail});
//   scores.Add(36, player.role, points);
//
// After a period, everybody with a place gets its reward by mail (StdRankReward).
class Scores {
public:
  explicit Scores(Lobby& lobby);

  struct Place {
    std::uint32_t place = 0;  // from 1 on; 0: none
    std::int64_t who = 0;
    std::uint32_t points = 0;
  };
  // A ranking that isn't a sum of points provides its own places. Races have a ranking for each course.
  struct Order {
    std::function<std::vector<Place>(std::uint32_t from, std::uint32_t to, std::uint32_t course)> places;  // included
    std::function<Place(std::int64_t who, std::uint32_t course)> of;
  };
  struct Board {
    std::function<std::int64_t()> period;  // the number of the one that runs now; they only grow
    std::uint32_t mail = 0;  // a MailTemplate whose gap is the place; 0: the ranking's owner calls `Reward`
    bool lastWins = true;    // false: the last place has no reward, so that nobody wins alone
    int kept = 3;            // periods that have ended
    Order order{};
  };
  void Has(std::uint32_t board, Board about) { boards_[board] = std::move(about); }
  std::int64_t Period(std::uint32_t board) const;
  static std::int64_t Month();                          // a period's number
  static std::int64_t MonthBegins(std::int64_t month);  // Unix time
  static std::int64_t WeekBegins(std::int64_t week);    // a Lobby::Week()

  // `who`: a role, or another id that the ranking uses.
  void Add(std::uint32_t board, std::int64_t who, std::int64_t points);
  void Set(std::uint32_t board, std::int64_t who, std::int64_t points);  // 0: they have none any more

  static constexpr std::uint32_t kPage = 100;       // places that one question is answered with at most
  const Order* OrderOf(std::uint32_t board) const;  // null: it counts points
  std::vector<Place> Places(std::uint32_t board, std::uint32_t from, std::uint32_t to) const {  // now, both included
    return Places(board, from, to, Period(board));
  }
  std::vector<Place> Places(std::uint32_t board, std::uint32_t from, std::uint32_t to, std::int64_t period) const;
  Place Of(std::uint32_t board, std::int64_t who) const { return Of(board, who, Period(board)); }
  Place Of(std::uint32_t board, std::int64_t who, std::int64_t period) const;

  void Reward(RoleId role, std::uint32_t board, std::uint32_t place, std::uint32_t mail) const;
  void RewardEnded(RoleId role);  // for all periods that have ended since; once each

private:
  void RewardEnded(std::uint32_t board, std::int64_t who, std::int64_t ended) const;
  void DropOld() const;  // deletes old periods; players who were away have their prize in the mail

  Lobby& lobby_;
  std::map<std::uint32_t, Board> boards_;
};

}  // namespace localserver
