#pragma once

#include "localserver/lobby/Player.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace localserver {

// One result of a draw.
struct Won {
  ItemCount item;           // id 0: nothing, or a line that only has a `row`
  std::uint32_t row = 0;    // of the table that the screen shows, such as the place on a wheel
  std::string_view part{};  // which part of the draw it comes from, as the sheet names it
  bool best = false;        // the guaranteed result. It ends a prize pool: a full one follows
  bool Certain() const { return part == "always"; }
};

// One line in the list of odds.
struct Chance {
  ItemCount item;
  std::uint32_t row = 0;
  std::string_view part{};
  double share = 0;         // of the next draw, 0 to 1: by weight, or by what the prize pool still contains
  double average = 0;       // long-term average, including guaranteed results
  std::int64_t within = 0;  // guaranteed within this many draws; 0: by chance alone
};

// The guaranteed result, and the progress towards it.
struct Guarantee {
  ItemCount item;
  std::int64_t latest = 0;  // it comes with every so-many-th draw at the latest
  std::int64_t missed = 0;  // draws since it last came
};

// The only source of random results that players pay for: data/server/draws.tsv lists the contents. A request that
// draws must keep this order, so that nobody gets a second try and nothing is lost:
//
//   if (!open) throw Refused(…);                                      // all that may refuse
//   player.Pay(price);
//   const auto won = lobby.Part<Draws>().Take(player, "treasure", 10, run.begin);
//   const GotItems got = player.Give(ItemsOf(won), {.show = PROTO_ITEMPACK::emItemShowType_None});
//   lobby.Part<Winnings>().Note(player, "treasure", got, {.run = run.begin});
//   player.Tally("treasure.score", run.begin) += 10;                   // the new state
//   player.Answer(TSM_…);                                              // the result last
class Draws {
public:
  explicit Draws(Lobby& lobby) : lobby_(lobby) {}

  // Updates counters and prize pools, but gives nothing. run: 0, or the start of the event's run, with which they
  // restart. Refuses if the sheet has no such draw.
  std::vector<Won> Take(const Player& player, std::string_view draw, int times = 1, std::int64_t run = 0);
  // The same weights, without drawing.
  std::vector<Chance> OddsOf(const Player& player, std::string_view draw, std::int64_t run = 0);
  std::vector<Guarantee> Guarantees(const Player& player, std::string_view draw, std::int64_t run = 0);
  bool Has(std::string_view draw);
  std::int64_t LeftInPool(const Player& player, std::string_view draw, std::int64_t run = 0);
  std::int64_t PoolSize(std::string_view draw);  // of a full one

  // Lines without items of their own refer to a row of the table that the screen shows. `part` is their name in the
  // sheet:
  //   draws.Rows("sector", [](std::int64_t row) { return ItemsAt(row); });  // any one of these
  using RowItems = std::function<Items(std::int64_t row)>;
  void Rows(std::string part, RowItems items);
  // Draws that restart by themselves; those of an event have its name. `stem` is theirs up to a dot: "medalboard.2".
  using RunNow = std::function<std::int64_t(const Player& player)>;
  void Runs(std::string stem, RunNow run) { runs_[std::move(stem)] = std::move(run); }
  std::int64_t RunOf(const Player& player, std::string_view draw) const;

  // Additional results of a draw are added to its odds here.
  using MoreOdds = std::function<void(const Player& player, std::string_view draw, std::vector<Chance>& odds)>;
  void Adds(MoreOdds more) { more_.push_back(std::move(more)); }

private:
  struct Prize {
    Items items{};  // one of these; empty: the line is only a number
    std::int64_t weight = 0, latest = 0, pot = 0;
    std::uint32_t row = 0;
    int turn = 0;
    std::string name{};  // of the counter for how many were drawn from the pool
  };
  struct Part {
    std::string name, counter;
    bool shared = false;  // all players draw from one pool
    std::vector<Prize> prizes{};
    std::int64_t Latest() const;  // 0: all is left to chance
    bool IsPool() const { return prizes.front().pot > 0; }
  };
  using Parts = std::vector<std::shared_ptr<const Part>>;

  void Read();  // again if the sheet has changed
  const Parts* Find(std::string_view draw);
  static Counter CounterOf(const Player& player, const Part& part, const std::string& suffix, std::int64_t run);
  static std::vector<std::int64_t> LeftOf(const Player& player, const Part& part, std::int64_t run);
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

// What the player is to be given.
Items ItemsOf(const std::vector<Won>& won);

}  // namespace localserver
