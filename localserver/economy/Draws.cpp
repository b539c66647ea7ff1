/*
 * Draws random prizes from the parts listed in draws.tsv, and computes odds and guarantees for the
 * same parts. Take and the odds reach the sheet through Find, which reads it again if the file has
 * changed. A pool part hands out a limited number of prizes; other parts pick by weight, in turns
 * if they have groups, and count towards a guarantee. Progress is kept in counters of the player
 * or the lobby, so it outlasts a new reading. A change to how prizes are drawn needs the same
 * change in the odds.
 */
#include "localserver/economy/Draws.h"

#include "base/ChooseByWeight.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "base/Number.h"
#include "base/Split.h"
#include "localserver/World.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/lobby/ServerData.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace localserver {

namespace {

std::vector<std::string> NamesIn(const std::string& cell) {  // "17|18"
  std::vector<std::string> names;
  if (!cell.empty()) ForEachPart(cell, "|", [&](std::string_view one) { names.emplace_back(Trimmed(one)); });
  return names;
}

// True for an empty list too, which is why ReadPrize tests for content separately.
bool IsGood(const Items& items) {
  return std::ranges::all_of(items, [](const ItemCount& one) { return one.count > 0 && GetMetaData<StdItem>(one.id); });
}

}  // namespace

Items ItemsOf(const std::vector<Won>& won) {
  Items items;
  for (const Won& one : won)
    if (one.item.id) items.push_back(one.item);
  return items;
}

// ---- the sheet

void Draws::SetRowItems(std::string part, RowItems items) {
  rows_[std::move(part)] = std::move(items);
  // Prizes get their items while the sheet is read, so prizes that were read earlier need another
  // reading.
  read_ = false;
}

std::optional<Draws::Prize> Draws::ReadPrize(const DataRow& row) const {
  const std::string items = row.Text("items");
  // `name` identifies the counter in a pool, such as 17|18x5@3 for five of 17 or 18 in row 3.
  // Changing these cells starts a new count; weight and pot can change without that.
  Prize prize{.weight = row.Number("weight"),
              .latest = row.Number("latest"),
              .pot = row.Number("pot"),
              .row = std::uint32_t(row.Number("row")),
              .turn = int(row.Number("turn")),
              .name = items + "x" + row.Text("count") + "@" + row.Text("row")};
  const auto shown = rows_.find(row.Text("part"));
  if (items.empty() && shown != rows_.end()) prize.items = shown->second(prize.row);
  // An id that isn't a number becomes 0, which stands for no item, and is left to IsGood.
  if (items != "0")
    for (const std::string& one : NamesIn(items))
      prize.items.push_back({ReadNumber<std::int32_t>(one).value_or(0), row.Number("count")});
  // A line needs items, or "0" for an intended blank, or a row in a part without a function from
  // SetRowItems. If there is a function but it returns nothing, the line is reported.
  const bool hasContent = !prize.items.empty() || items == "0" || (prize.row && shown == rows_.end());
  if (!hasContent || !IsGood(prize.items)) row.Report("items", "can't be drawn: it needs existing items and a count");
  if (prize.weight <= 0 && prize.pot <= 0) row.Report("weight", "is none, and there is no pot");
  return row.faulty ? std::nullopt : std::optional(std::move(prize));
}

void Draws::Read() {
  std::error_code error;
  // Taken before the rows are read, so that a change in between is noticed next time. With
  // `error`, a missing file gives a fixed time instead of an exception.
  const auto changed = std::filesystem::last_write_time(lobby_.world.options.data / "draws.tsv", error);
  if (read_ && changed == changed_) return;
  draws_.clear();
  std::map<std::string, std::shared_ptr<Part>> parts;
  for (const DataRow& row : ServerRows(lobby_, "draws.tsv")) {
    std::optional<Prize> prize = ReadPrize(row);
    if (!prize) continue;  // the others still work
    // The whole cell is in the counter's name: "17|18" makes one part for both draws, with common
    // progress towards the guarantee.
    const std::string part = row.Text("part"), counter = Format("draw.{0}.{1}", row.Text("draws"), part);
    std::shared_ptr<Part>& into = parts[counter];
    if (!into) {
      // A part is created together with its first usable prize, so `prizes` isn't empty when
      // IsPool and TakeTurn look at front().
      into = std::make_shared<Part>(Part{.name = part, .counter = counter});
      for (const std::string& draw : NamesIn(row.Text("draws"))) draws_[draw].push_back(into);
    } else if (into->IsPool() != (prize->pot > 0)) {
      row.Report("pot", "must be in all lines of a part, or in none");
      continue;
    }
    into->shared |= row.Number("shared") != 0;
    into->prizes.push_back(*std::move(prize));
  }
  changed_ = changed;
  read_ = true;
}

std::int64_t Draws::RunOf(const Player& player, std::string_view draw) const {
  // "medalboard.2" and "medalboard" have the same stem. A function from SetRun goes before an
  // event of that name; with neither, the run is 0.
  const std::string_view stem = draw.substr(0, draw.find('.'));
  if (const auto run = runs_.find(stem); run != runs_.end()) return run->second(player);
  const auto event = lobby_.Part<Activities>().Now(player, stem);
  return event ? event->begin : 0;
}

// The pointer leads into draws_, as do the views of part names in the results: they are valid
// until a changed sheet is read.
const Draws::Parts* Draws::Find(std::string_view draw) {
  Read();
  const auto found = draws_.find(draw);
  return found == draws_.end() ? nullptr : &found->second;
}

bool Draws::Has(std::string_view draw) { return Find(draw); }

std::int64_t Draws::Part::Latest() const {
  std::int64_t latest = 0;
  for (const Prize& one : prizes)
    if (one.latest && (!latest || one.latest < latest)) latest = one.latest;
  return latest;
}

// ---- drawing

Counter Draws::CounterOf(const Player& player, const Part& part, const std::string& suffix, std::int64_t run) {
  // Shared counters belong to the lobby and ignore `run`.
  return part.shared ? player.lobby.Tally(part.counter + suffix, Period::Ever)
                     : player.Tally(part.counter + suffix, run);
}

// Players have paid for these draws: the count goes on in the event's next run.
Counter Draws::Missed(const Player& player, const Part& part) { return CounterOf(player, part, "", 0); }

Won Draws::Of(const Part& part, const Prize& prize) const {
  Won won{.item = {}, .row = prize.row, .part = part.name, .best = prize.latest > 0};
  // The items of one line are equally likely; OddsOf relies on this when it divides by their
  // number.
  if (!prize.items.empty()) won.item = prize.items[lobby_.Random() % prize.items.size()];
  return won;
}

// Picks a prize group that hasn't been drawn in this round. 0 if the part has no groups.
int Draws::TakeTurn(const Player& player, const Part& part, std::int64_t run) const {
  if (!part.prizes.front().turn) return 0;
  // With groups 1 to 3 and 1 already drawn, `round` is 2 and `left` becomes {2, 3}. Taking 3 adds
  // 8, which makes 10. The bits must fit into a signed 64-bit number, so turns have to stay below
  // 63.
  Counter round = CounterOf(player, part, ".round", run);  // one bit for each group that was drawn
  std::vector<int> left;
  const auto collect = [&] {
    for (const Prize& one : part.prizes)
      if (!(round >> one.turn & 1) && !std::ranges::count(left, one.turn)) left.push_back(one.turn);
  };
  collect();
  if (left.empty()) {
    round = 0;
    collect();
  }
  const int turn = left[lobby_.Random() % left.size()];
  round += std::int64_t{1} << turn;
  return turn;
}

Won Draws::TakeOne(const Player& player, const Part& part, std::int64_t run) const {
  if (part.IsPool()) return TakeFromPool(player, part, run);
  const std::int64_t latest = part.Latest();
  Counter missed = Missed(player, part);
  // The turn must be known first, because a guarantee is only due if that group has such a prize.
  // With `latest` 10 and nine misses, 9 + 1 >= 10 makes the tenth draw certain.
  const int turn = TakeTurn(player, part, run);
  // A guaranteed prize of another turn waits for that.
  const bool due = latest && missed + 1 >= latest && std::ranges::any_of(part.prizes, [turn](const Prize& one) {
                     return one.latest && one.turn == turn;
                   });
  // The sum can't be 0: lines outside pools are only read with a weight, the turn comes from an
  // existing line, and `due` requires a guaranteed prize in that turn.
  const auto weight = [due, turn](const Prize& one) {
    return one.turn != turn || (due && !one.latest) ? 0 : one.weight;
  };
  const Prize& found =
      *ChooseByWeight(part.prizes, weight, [this](std::uint64_t sum) { return lobby_.Random() % sum; });
  // A lucky win also restarts the count. While a guarantee waits for its turn, the count goes on
  // past `latest`.
  if (latest) missed = found.latest ? 0 : missed + 1;
  return Of(part, found);
}

// How many of each prize are left in the pool. An empty pool is filled again.
std::vector<std::int64_t> Draws::LeftOf(const Player& player, const Part& part, std::int64_t run) {
  std::vector<std::int64_t> left;
  // The counters hold what was drawn. If a pot is made smaller in the sheet, the rest could be
  // negative, and counts as 0.
  for (const Prize& one : part.prizes)
    left.push_back(std::max<std::int64_t>(0, one.pot - CounterOf(player, part, "." + one.name, run)));
  // A sum of 0 would break the modulo in TakeFromPool and the division in SharesOf.
  if (std::ranges::all_of(left, [](std::int64_t one) { return one == 0; }))
    std::ranges::transform(part.prizes, left.begin(), &Prize::pot);
  return left;
}

Won Draws::TakeFromPool(const Player& player, const Part& part, std::int64_t run) const {
  const std::vector<std::int64_t> left = LeftOf(player, part, run);
  const std::int64_t all = std::reduce(left.begin(), left.end());
  // Each prize takes up as many places as it has left. With {2, 0, 3} left and place 2,
  // subtracting 2 and 0 leaves 0, and subtracting 3 goes below it: the third prize is found.
  std::int64_t place = std::int64_t(lobby_.Random() % std::uint64_t(all));
  std::size_t found = 0;
  while ((place -= left[found]) >= 0) ++found;
  const Prize& prize = part.prizes[found];
  // The best prize or the last one left ends the pool; clearing the counters fills it for the next
  // draw.
  const bool full = prize.latest || all == 1;
  for (std::size_t i = 0; full && i < left.size(); ++i) CounterOf(player, part, "." + part.prizes[i].name, run) = 0;
  if (!full) CounterOf(player, part, "." + prize.name, run) = prize.pot - left[found] + 1;
  return Of(part, prize);
}

std::vector<Won> Draws::Take(const Player& player, std::string_view draw, int times, std::int64_t run) {
  constexpr std::uint32_t kFound = 2;  // the row of StdNotice
  const Parts* parts = Find(draw);
  if (!parts) {
    ReportException("draws.tsv", Format("has no line for \"{0}\", which players want to draw", draw));
    throw Refused(eRoom_NotForSale);
  }
  std::vector<Won> won;
  for (int i = 0; i < times; ++i)
    for (const auto& part : *parts) won.push_back(TakeOne(player, *part, run));
  for (const Won& one : won)
    if (one.best && one.item.id) lobby_.Bulletin(kFound, {player.Name(), std::to_string(one.item.id)}, player.role);
  // Counts draws, not results, which are more if the draw has several parts. Names that aren't
  // numbers are noted as 0.
  Did(player, PROTO_TASKCOND::ETaskCondType_Lottery, times, ReadNumber<std::uint32_t>(draw).value_or(0));
  return won;
}

// ---- odds and guarantees, which players see before they pay

std::int64_t Draws::LeftInPool(const Player& player, std::string_view draw, std::int64_t run) {
  std::int64_t sum = 0;
  if (const Parts* parts = Find(draw))
    for (const auto& part : *parts)
      if (part->IsPool()) {
        const auto left = LeftOf(player, *part, run);
        sum += std::reduce(left.begin(), left.end());
      }
  return sum;
}

std::int64_t Draws::PoolSize(std::string_view draw) {
  std::int64_t sum = 0;
  if (const Parts* parts = Find(draw))
    for (const auto& part : *parts)
      for (const Prize& one : part->prizes) sum += one.pot;
  return sum;
}

std::vector<Guarantee> Draws::Guarantees(const Player& player, std::string_view draw) {
  std::vector<Guarantee> all;
  if (const Parts* parts = Find(draw))
    for (const auto& part : *parts)
      if (const std::int64_t latest = part->Latest(); latest && !part->IsPool()) {
        const Prize& sure = *std::ranges::find_if(part->prizes, [](const Prize& one) { return one.latest > 0; });
        all.push_back({.item = sure.items.empty() ? ItemCount() : sure.items.front(),
                       .latest = latest,
                       .missed = Missed(player, *part)});
      }
  return all;
}

// The probability of each prize in the next draw.
std::vector<double> Draws::SharesOf(const Player& player, const Part& part, std::int64_t run) {
  std::vector<double> shares;
  if (part.IsPool()) {
    const auto left = LeftOf(player, part, run);
    const auto all = double(std::reduce(left.begin(), left.end()));
    for (const std::int64_t one : left) shares.push_back(double(one) / all);
    return shares;
  }
  std::map<int, std::int64_t> turns;  // total weight of each group; all groups are equally likely
  // With weights 10 and 30 in turn 1 and 5 in turn 2, the shares are 10/40/2 = 0.125, 0.375 and
  // 0.5. Without groups there is one turn, 0, and the weights alone decide.
  for (const Prize& one : part.prizes) turns[one.turn] += one.weight;
  for (const Prize& one : part.prizes)
    shares.push_back(double(one.weight) / double(turns[one.turn]) / double(turns.size()));
  return shares;
}

// The same over many draws, including guaranteed results.
std::vector<double> Draws::AveragesOf(const Part& part, const std::vector<double>& shares) {
  const std::int64_t latest = part.IsPool() ? 0 : part.Latest();
  if (!latest) return shares;
  // Stays above 0, so it can be a divisor: a part with a guarantee has a line with `latest`, and
  // outside pools that line has a weight.
  double best = 0;
  for (std::size_t i = 0; i < shares.size(); ++i)
    if (part.prizes[i].latest) best += shares[i];
  // The average number of draws from one of the best prizes to the next.
  const double gap = (1 - std::pow(1 - best, double(latest))) / best;
  // Shares of 0.5 for the best prize and 0.5 for another, with `latest` 2, give a gap of (1 -
  // 0.25) / 0.5 = 1.5 draws. The best prize then averages 1 / 1.5 = 0.667 and the other 0.333. If
  // there are only best prizes, 1 - best is 0 and mustn't divide.
  std::vector<double> averages;
  for (std::size_t i = 0; i < shares.size(); ++i)
    averages.push_back(part.prizes[i].latest ? shares[i] / best / gap
                       : best < 1            ? shares[i] / (1 - best) * (1 - 1 / gap)
                                             : 0);
  return averages;
}

std::vector<Chance> Draws::OddsOf(const Player& player, std::string_view draw, std::int64_t run) {
  std::vector<Chance> odds;
  const Parts* parts = Find(draw);
  if (!parts) return odds;
  for (const auto& part : *parts) {
    const std::vector<double> shares = SharesOf(player, *part, run), averages = AveragesOf(*part, shares);
    const std::int64_t latest = part->IsPool() ? 0 : part->Latest();
    // With `latest` 10 and 3 missed, `within` becomes 7. The count can go past `latest`, so the
    // result is kept at 1 or more.
    const std::int64_t missed = latest ? std::int64_t(Missed(player, *part)) : 0;
    for (std::size_t i = 0; i < shares.size(); ++i) {
      const Prize& prize = part->prizes[i];
      // A line without items still needs an entry for its row, so it gets one with item id 0.
      const Items items = prize.items.empty() ? Items{ItemCount()} : prize.items;
      for (const ItemCount& item : items)
        odds.push_back({.item = item,
                        .row = prize.row,
                        .part = part->name,
                        .share = shares[i] / double(items.size()),
                        .average = averages[i] / double(items.size()),
                        .within = latest && prize.latest ? std::max<std::int64_t>(1, latest - missed) : 0});
    }
  }
  for (const MoreOdds& more : more_) more(player, draw, odds);
  return odds;
}

}  // namespace localserver
