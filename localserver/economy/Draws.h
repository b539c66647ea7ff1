#pragma once

#include "localserver/lobby/Player.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace localserver {

struct DataRow;

// One result of a draw.
struct Won {
  ItemCount item;           // id 0: no item, or only a `row`
  std::uint32_t row = 0;    // of the screen's table, such as the place on a wheel
  std::string_view part{};  // name in the sheet of the part that it was drawn from
  bool best = false;        // the guaranteed result. In a prize pool it is the last one: a full pool follows
  bool Certain() const { return part == "always"; }
};

// One line in the list of odds.
struct Chance {
  ItemCount item;
  std::uint32_t row = 0;
  std::string_view part{};
  double share = 0;         // probability in the next draw, 0 to 1: by weight, or by the rest of the prize pool
  double average = 0;       // long-term average, including guaranteed results
  std::int64_t within = 0;  // guaranteed within this many draws; 0: never guaranteed
};

// The guaranteed result, and the progress towards it.
struct Guarantee {
  ItemCount item;
  std::int64_t latest = 0;  // number of draws after which it is guaranteed
  std::int64_t missed = 0;  // draws since the last time
};

// The only source of random results that players pay for: data/server/draws.tsv lists the contents. A request that
// draws must keep this order, so that players can't try again and nothing is lost:
//
//   if (!open) throw Refused(…);                                      // everything that may refuse
//   player.Pay(price);
//   const auto won = lobby.Part<Draws>().Take(player, "treasure", 10, run.begin);
//   const GotItems got = player.Give(ItemsOf(won), {.show = PROTO_ITEMPACK::emItemShowType_None});
//   lobby.Part<Winnings>().Note(player, "treasure", got, {.run = run.begin});
//   player.Tally("treasure.score", run.begin) += 10;                   // the new state
//   player.Answer(TSM_…);                                              // the result last
class Draws {
public:
  explicit Draws(Lobby& lobby) : lobby_(lobby) {}

  // Updates counters and prize pools, but gives nothing. `run`: the start of the event's run, with which turns and
  // pools restart, or 0. Refuses if the sheet has no such draw.
  std::vector<Won> Take(const Player& player, std::string_view draw, int times = 1, std::int64_t run = 0);
  // The current odds, without drawing.
  std::vector<Chance> OddsOf(const Player& player, std::string_view draw, std::int64_t run = 0);
  std::vector<Guarantee> Guarantees(const Player& player, std::string_view draw);
  bool Has(std::string_view draw);
  std::int64_t LeftInPool(const Player& player, std::string_view draw, std::int64_t run = 0);
  std::int64_t PoolSize(std::string_view draw);  // number of prizes in a full pool

  // For lines without items: their `row` refers to the table that the screen shows. `part`: its name in the sheet:
  //   draws.SetRowItems("sector", [](std::int64_t row) { return ItemsAt(row); });  // any one of these
  using RowItems = std::function<Items(std::int64_t row)>;
  void SetRowItems(std::string part, RowItems items);
  // For draws that restart but belong to no event; a draw with an event's name restarts with that. `stem`: the draw's
  // name up to the first dot, such as "medalboard" of "medalboard.2".
  using RunNow = std::function<std::int64_t(const Player& player)>;
  void SetRun(std::string stem, RunNow run) { runs_[std::move(stem)] = std::move(run); }
  std::int64_t RunOf(const Player& player, std::string_view draw) const;

  // For features that give additional results with a draw: adds these to its odds.
  using MoreOdds = std::function<void(const Player& player, std::string_view draw, std::vector<Chance>& odds)>;
  void AddOdds(MoreOdds more) { more_.push_back(std::move(more)); }

private:
  struct Prize {
    Items items{};  // one of these is given; empty: the result is only the `row`
    std::int64_t weight = 0, latest = 0, pot = 0;
    std::uint32_t row = 0;
    int turn = 0;
    std::string name{};  // of the counter of prizes drawn from the pool
  };
  struct Part {
    std::string name, counter;
    bool shared = false;  // all players draw from the same pool
    std::vector<Prize> prizes{};
    std::int64_t Latest() const;  // draws after which a result is guaranteed; 0: never
    bool IsPool() const { return prizes.front().pot > 0; }
  };
  using Parts = std::vector<std::shared_ptr<const Part>>;

  void Read();                                               // reads the sheet if it has changed
  std::optional<Prize> ReadPrize(const DataRow& row) const;  // nothing if the line can't be used
  const Parts* Find(std::string_view draw);
  static Counter CounterOf(const Player& player, const Part& part, const std::string& suffix, std::int64_t run);
  static Counter Missed(const Player& player, const Part& part);  // draws since the last guaranteed result
  static std::vector<std::int64_t> LeftOf(const Player& player, const Part& part, std::int64_t run);
  static std::vector<double> SharesOf(const Player& player, const Part& part, std::int64_t run);
  static std::vector<double> AveragesOf(const Part& part, const std::vector<double>& shares);
  int TakeTurn(const Player& player, const Part& part, std::int64_t run) const;
  Won TakeOne(const Player& player, const Part& part, std::int64_t run) const;
  Won TakeFromPool(const Player& player, const Part& part, std::int64_t run) const;
  Won Of(const Part& part, const Prize& prize) const;

  Lobby& lobby_;
  std::map<std::string, RowItems, std::less<>> rows_;
  std::map<std::string, RunNow, std::less<>> runs_;
  std::vector<MoreOdds> more_;
  std::map<std::string, Parts, std::less<>> draws_;
  std::filesystem::file_time_type changed_{};
  bool read_ = false;
};

// The items that the player gets.
Items ItemsOf(const std::vector<Won>& won);

}  // namespace localserver
