/*
 * Keeps a table of the files that operators can edit, with the kind, range and references of their
 * columns, and checks rows against it. Small functions each build a ServerColumn, and others such
 * as Needed, Unique and Several return a changed one, so that calls can be nested. AllFiles puts
 * the table together, and Declared keeps it. CheckCells goes through each row column by column: a
 * cell that fails is reported through its row and then emptied. A file's own check of the whole
 * line comes last, and only for lines without a fault.
 */
#include "localserver/lobby/ServerColumns.h"

#include "base/Enum.h"
#include "base/Format.h"
#include "base/Number.h"
#include "localserver/lobby/ServerData.h"
#include "rules/economy/Cards.h"
#include "rules/economy/Prices.h"
#include "tables/enums.h"
#include "tables/rows_general.h"
#include "tables/rows_item.h"
#include "tables/rows_lottery.h"
#include "tables/rows_match.h"
#include "tables/rows_shop.h"
#include "tables/rows_social.h"
#include "tables/rows_task.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace localserver {
namespace {

constexpr double kAnyId = 2'147'483'647;  // clients keep many numbers with a sign
constexpr double kMany = 100'000'000;     // of an item or a currency
constexpr double kWeight = 1'000'000, kRank = 1'000, kHour = 3'600;
constexpr double kMostRules = 15;  // EBattleMode
constexpr std::int64_t kMostCurrency = 1'000;

ServerColumn Text(std::string_view name) { return {.name = name}; }
// `least` also decides about empty cells, which count as 0: "weight" from 1 refuses them even
// without Needed, while "count" from 0 lets them pass.
ServerColumn Number(std::string_view name, double least, double most) {
  return {.name = name, .kind = ServerColumn::Number, .least = least, .most = most};
}
ServerColumn Numbers(std::string_view name, double least, double most) {
  return {.name = name, .kind = ServerColumn::Numbers, .least = least, .most = most};
}
// At most 3 * 366 = 1098, and fractions are allowed: 0.5 passes, 1099 is reported. `least` stays
// 0, so negative ones are reported, too.
ServerColumn Days(std::string_view name) {  // each of them is looked at
  return {.name = name, .kind = ServerColumn::Fraction, .most = 3 * 366};
}
ServerColumn Items(std::string_view name) { return {.name = name, .kind = ServerColumn::Items}; }
ServerColumn Day(std::string_view name) { return {.name = name, .kind = ServerColumn::Day}; }
ServerColumn Word(std::string_view name, std::vector<std::string_view> words) {
  return {.name = name, .kind = ServerColumn::Word, .words = std::move(words)};
}
// Changes its own copy, as the other functions here that take a column do. So AllFiles can use
// `item` as it is for one file and Needed(item) for another. In a number column, a written 0 fails
// like an empty cell.
ServerColumn Needed(ServerColumn column) {
  column.isNeeded = true;
  return column;
}
// `exists` is a plain function pointer, so a lambda passed here can't capture anything. The checks
// don't ask it about 0, so a cell without a reference passes unless it is Needed. They test the
// range first, so it gets no id below 0 or above kAnyId.
ServerColumn Named(std::string_view name, std::string what, bool (*exists)(std::int64_t)) {
  return {.name = name, .kind = ServerColumn::Number, .most = kAnyId, .named = std::move(what), .exists = exists};
}
template <class T> ServerColumn RowOf(std::string_view name) {
  return Named(name, Format("row of {0}", T::kClass.name),
               [](std::int64_t id) { return GetMetaData<T>(id) != nullptr; });
}
// Only the kind changes. The range, `named` and `exists` stay, and CheckNumbers applies them to
// each number of the list.
ServerColumn Several(ServerColumn column) {
  column.kind = ServerColumn::Numbers;
  return column;
}
// An id is a currency if CurrencyOf recognizes the item that MoneyItem gives for it. The limit is
// tested first, so MoneyItem is only asked about ids below kMostCurrency.
ServerColumn Currency() {
  return Named("currency", "currency, such as 1 for gold and 2 for silver", [](std::int64_t id) {
    return id < kMostCurrency && CurrencyOf(GetMetaData<StdItem>(MoneyItem(std::uint32_t(id)))) != 0;
  });
}
// A mode exists as soon as one row of StdTeamMode has it as `battle_mode`. The tower is found in
// no such row, so it is compared by itself.
ServerColumn Mode() {  // the tower has no teams
  return Needed(Named("mode", "mode that is played: see battle_mode in StdTeamMode.tsv", [](std::int64_t id) {
    return id == Num(EMatchMode::EMatchModeClimbingTower) ||
           std::ranges::any_of(GetMetaDataMap<StdTeamMode>(), [id](const auto& one) { return one.battle_mode == id; });
  }));
}
// The cell lists types, not ids of vehicles: one row of StdVehicle with that type is enough.
ServerColumn VehicleTypes(std::string_view name) {
  return Several(Named(name, "type of vehicles in StdVehicle.tsv", [](std::int64_t type) {
    return std::ranges::any_of(GetMetaDataMap<StdVehicle>(), [type](const auto& one) { return one.type == type; });
  }));
}
ServerColumn Unique(ServerColumn column) {
  column.isUnique = true;
  return column;
}

// ---- cells that depend on others of their line

void HasCount(const DataRow& row) {
  // The column itself allows 0, since a line without an item needs no count. Beside an item, 0 or
  // an empty cell is reported.
  if (row.Number("item") && !row.Number("count")) row.Report("count", "is none");
}
void HasHours(const DataRow& row) {
  if (row.Text("days").empty()) return;  // closed
  // Empty cells are 0 here. From 22 to 2 is reported, since 22 >= 2, and so is 22 with an empty
  // end. An empty begin with an end of 2 passes as 0 to 2. If both are empty, 0 >= 0 would be a
  // fault, so that case is let through.
  for (const auto& [begin, end] : {std::pair("begin", "end"), std::pair("hot", "cold")})
    if (row.Number(begin) >= row.Number(end) && !(row.Text(begin).empty() && row.Text(end).empty()))
      row.Report(end, Format("must be after \"{0}\": hours after midnight need a line of their own", begin));
}
// Without a currency the line passes, whatever its price is.
void HasPrice(const DataRow& row) {
  if (row.Number("currency") && !row.Number("price")) row.Report("price", "is no price");
}
// A tag is enough by itself. Without one, both the currency and the price must be other than 0.
void HasPriceOrTag(const DataRow& row) {
  if (row.Text("tag").empty() && (!row.Number("currency") || !row.Number("price")))
    row.Report("price", "is no price in a currency, and there is no tag");
}
// An empty list passes the check of its own column, even though each price must be at least 1, so
// it has to be caught here.
void HasPrices(const DataRow& row) {
  if (row.Number("currency") && row.Text("prices").empty()) row.Report("prices", "is no list of prices like 3000|5000");
}
void HasPicture(const DataRow& row) {
  if (row.Number("show_type") && row.Text("background").empty())
    row.Report("background", "is no picture, and adverts show nothing else");
}

// Games say that all other cards last for ever, and would sell them again.
void OnlyMonthCardsEnd(const DataRow& row) {
  // The card's name decides, not the number of days: the two month cards may have any number that
  // the column allows, all others only 0 or an empty cell.
  const std::string name = row.Text("name");
  if (row.Number("days") && name != Cards::kMonth && name != Cards::kSecondMonth)
    row.Report("days", "must be 0, since this card is sold as a permanent one");
}

using Files = std::map<std::string, ServerFile, std::less<>>;
// An entry is a file's name, its columns and, for some, a function for cells that depend on each
// other. Columns that are Needed or have a `least` above 0 must be in the file's heading. So
// adding such a column here makes all lines of a file without it faulty until an operator adds it
// there.
Files AllFiles() {
  const ServerColumn item = RowOf<StdItem>("item");
  const ServerColumn pool = RowOf<StdGlobalShop>("pool");
  Files files{
      {"activities.tsv",
       {{Needed(Unique(Text("name"))), Unique(Number("id", 0, kAnyId)), Number("type", 0, kRank), Needed(Text("when")),
         Days("days"), Days("after"), Days("before"), Number("rank", 0, kRank), Number("people", 0, kWeight),
         Word("page", {"none", "daily", "time"}), Numbers("param", 0, kAnyId), Text("text"),
         Word("tag", {"hot", "recommend"}), Text("picture")}}},
      {"activity_lines.tsv",
       {{Needed(Text("activity")), Number("set", 0, kRank), Unique(Number("id", 1, kAnyId)),
         Several(RowOf<StdTaskComplete>("task")), Items("takes"), Needed(Items("gives")), Number("most", 0, kWeight),
         Number("after", 0, kAnyId), RowOf<StdQuickJump>("jump"), Number("box", 0, kRank), Number("off", 0, 99)}}},
      {"aim.tsv", {{Unique(Number("rank", 1, kRank)), Number("friends", 10, 10'000), Number("enemies", 10, 10'000)}}},
      {"banned.tsv", {{Needed(Text("name")), Day("until"), Text("why")}}},
      {"battle_rewards.tsv",
       {{Needed(Text("draw")), item, Number("count", 0, kWeight), Number("weight", 1, kWeight),
         Number("rank", 0, kRank)},
        HasCount}},
      {"box_luck.tsv", {{Needed(pool), Number("luck", 1, kWeight), Needed(Items("items"))}}},
      {"box_rounds.tsv", {{Needed(Unique(pool)), Number("rounds", 0, kWeight)}}},
      {"calendar.tsv",
       {{Mode(), Numbers("days", 0, 6), Number("begin", 0, 24), Number("end", 0, 24), VehicleTypes("vehicles"),
         Number("runs", 0, kRank), Number("hot", 0, 24), Number("cold", 0, 24)},
        HasHours}},
      {"cards.tsv",
       {{Needed(Unique(Text("name"))), Number("days", 0, 36'500), Items("first"), Items("more"), Items("daily"),
         Several(RowOf<Stdmultiselect>("sets")), Text("text"), Items("owners"), Text("owners_text")},
        OnlyMonthCardsEnd}},
      {"charge.tsv",
       {{Number("ItemType", 0, 1),
         Needed(Unique(Text("ItemID"))),
         Text("ItemName"),
         Text("Page"),
         Text("Icon"),
         Text("PriceType"),
         Number("Price", 1, kMany),
         Number("CNY", 0, kMany),
         Number("Sort", 0, kAnyId),
         Number("Diamond", 0, kMany),
         Number("FirstDiamond", 0, kMany),
         Number("RewardDiamond", 0, kMany),
         Number("BlackGold", 0, kMany),
         Number("FirstBlackGold", 0, kMany),
         Number("RewardBlackGold", 0, kMany),
         Unique(Number("InsideID", 0, kAnyId)),
         Number("ShowType", 0, 2),
         Text("activity_tag"),
         Number("SwitchID", 0, kAnyId),
         Number("FirstActiviteID", 0, kAnyId)}}},
      {"codes.tsv", {{Needed(Unique(Text("code"))), Day("from"), Day("until"), Needed(Items("gives"))}}},
      {"draws.tsv",
       {{Needed(Text("draws")), Needed(Text("part")), Several(RowOf<StdItem>("items")), Number("count", 0, kMany),
         Number("weight", 0, kWeight), Number("latest", 0, 10'000), Number("row", 0, kAnyId),
         Number("turn", 0, 62),  // each is a bit of a counter
         Number("pot", 0, kWeight), Number("shared", 0, 1)}}},
      {"gift_bags.tsv",
       {{Needed(Unique(RowOf<StdFlashgift>("id"))), Needed(Word("event", {"weekendbag", "rankbag"})),
         Number("rank", 0, kRank), Text("tag"), Currency(), Number("price", 0, kMany), Number("discount", 0, 10'000),
         Needed(Items("items"))},
        HasPriceOrTag}},
      {"guild_wheel.tsv", {{Needed(item), Number("count", 1, kMany), Number("weight", 1, kWeight)}}},
      {"lucky.tsv", {{Needed(Unique(RowOf<StdLuckyBuy>("id"))), Currency(), Number("price", 0, kMany)}, HasPrice}},
      {"mails.tsv", {{Needed(Unique(Text("id"))), RowOf<StdMailTemplate>("template"), Text("text"), Items("items")}}},
      {"maps.tsv",
       {{Unique(Number("id", 1, kAnyId)), Needed(Text("scene")), Needed(Text("name")), Text("music"),
         Needed(Numbers("modes", 1, kMostRules)), Number("seconds", 30, 2 * kHour), Number("night", 0, 1)}}},
      {"medal_boards.tsv", {{Needed(Text("name")), Text("text"), Currency(), Numbers("prices", 1, kMany)}, HasPrices}},
      {"missions.tsv",
       {{Mode(), Number("level", 1, kRank), Number("seconds", 0, 2 * kHour), Number("spare", 0, 2 * kHour),
         Number("lives", 0, kRank), Number("more", 0, 10), Number("rank", 0, 5), Number("points", 0, 10'000),
         Number("growth", 0, kRank), Number("leader", 0, 10'000), Number("waves", 0, kRank),
         RowOf<StdVehicle>("target"), Number("target_points", 0, 10'000)}}},
      {"modes.tsv",
       {{Unique(Mode()), Needed(Numbers("battle", 1, kMostRules)), Number("seats", 1, 15), Number("wait", 0, kHour),
         Number("late", 0, kHour), Number("ladder", 0, 1), Number("seconds", 0, 2 * kHour)}}},
      {"notices.tsv",
       {{Unique(Number("record_id", 1, kAnyId)), Text("name"), Text("title"), Text("content"), Day("from"),
         Day("until"), Number("sort", 0, kAnyId), Number("status", 0, 3), Number("link_type", 0, 5), Text("link_value"),
         Text("background"), Number("show_type", 0, 1), Number("notice_type", 0, 2)},
        HasPicture}},
      {"pack_bonuses.tsv", {{Number("gift_type", 0, 3), Needed(Items("items"))}}},
      {"peak.tsv",
       {{Unique(Number("id", 1, kAnyId)), Number("set", 1, 2), Number("day", 1, 7), Needed(Text("text")),
         // Whoever can't finish a task doesn't get to the next ones, either.
         Needed(RowOf<StdTaskComplete>("needs")), Needed(Items("gives"))}}},
      {"play_money.tsv", {{Number("month", 0, kMany), Number("most", 0, kMany)}}},
      {"start.tsv", {{Needed(item), Number("count", 1, kMany)}}},
  };
  // Each language has a file with the same two columns. Neither is needed, so any text passes.
  for (const char* language :
       {"ChineseSimplified", "ChineseTraditional", "English", "Indonesian", "Russian", "Spanish", "Thai", "Vietnamese"})
    files[Format("names/{0}.tsv", language)] = {{Text("first"), Text("second")}};
  return files;
}
// Built at the first call and not changed afterwards, so pointers from DeclaredFile stay valid
// while the server runs. The `exists` functions aren't called while it is built, only when cells
// are checked.
const Files& Declared() {
  static const Files files = AllFiles();
  return files;
}

// Reports at most one fault for a cell. The range comes before `exists`, so that the conversion to
// an integer can't overflow. `isNeeded` comes last: a needed "0" whose range begins at 0 passes
// the range, skips `exists`, and is then reported as needed.
void CheckNumber(const DataRow& row, const ServerColumn& column) {
  const std::string text = row.Text(column.name);
  // An empty cell goes through the same tests as a written 0. With a `least` of 1 it is out of
  // range, since 0 < 1.
  const auto number = text.empty() ? std::optional(0.0) : ReadNumber<double>(text);
  // The text 2.5 can be read as a double but not as an integer, so only Fraction accepts it.
  const bool isWhole = column.kind == ServerColumn::Fraction || text.empty() || ReadNumber<std::int64_t>(text);
  if (!number || !isWhole)
    row.Report(column.name, "is no number that fits here");
  else if (*number < column.least || *number > column.most)
    row.Report(column.name, Format("must be a number from {0} to {1}", WriteNumber(std::int64_t(column.least)),
                                   WriteNumber(std::int64_t(column.most))));
  else if (column.exists && *number != 0 && !column.exists(std::int64_t(*number)))
    row.Report(column.name, Format("is no {0}", column.named));
  else if (column.isNeeded && *number == 0)
    row.Report(column.name, "is needed");
}

// Ids itself reports parts that are no numbers; those it could read are still tested here. The
// first wrong one ends the loop: with a range from 1 to 15, "3,16,20" is reported at 16, and 20
// isn't looked at. A 0 within the range isn't looked up.
void CheckNumbers(const DataRow& row, const ServerColumn& column) {
  for (const std::int32_t one : row.Ids(column.name))
    if (one < column.least || one > column.most)
      return row.Report(column.name, Format("must be numbers from {0} to {1}", WriteNumber(std::int64_t(column.least)),
                                            WriteNumber(std::int64_t(column.most))));
    else if (column.exists && one && !column.exists(one))
      return row.Report(column.name, Format("has a number that is no {0}", column.named));
}

// Number and Fraction go first, because for them an empty cell has a value. For the other kinds it
// is a fault only if the column is needed, and no further test follows. Text has no test beyond
// that.
void Check(const DataRow& row, const ServerColumn& column) {
  const std::string text = row.Text(column.name);
  if (column.kind == ServerColumn::Number || column.kind == ServerColumn::Fraction) return CheckNumber(row, column);
  if (text.empty()) {
    if (column.isNeeded) row.Report(column.name, "is needed");
    return;
  }
  if (column.kind == ServerColumn::Numbers) CheckNumbers(row, column);
  // ItemList and Day report a bad cell themselves, so they are called just for that, and their
  // results are dropped.
  if (column.kind == ServerColumn::Items) row.ItemList(column.name);
  if (column.kind == ServerColumn::Day) row.Day(column.name);
  // The comparison is exact: "Hot" isn't "hot".
  if (column.kind == ServerColumn::Word && !std::ranges::count(column.words, text))
    row.Report(column.name, "isn't explained at the top of this file");
}

}  // namespace

// std::less<> in the map lets it search with the view, without making a string. The table keeps
// owning the file.
const ServerFile* DeclaredFile(std::string_view name) {
  const auto found = Declared().find(name);
  return found == Declared().end() ? nullptr : &found->second;
}

// Sorted by name, since the map is.
std::vector<std::string> DeclaredFiles() {
  std::vector<std::string> names;
  for (const auto& [name, file] : Declared()) names.push_back(name);
  return names;
}

// Lines are taken from top to bottom, so of two with the same unique value the first keeps it and
// the second is reported. `known` begins empty at each call, so all rows of a file must come in
// one call.
void CheckCells(std::vector<DataRow>& rows, const ServerFile& file) {
  std::map<std::string_view, std::set<std::string>> known;  // of the unique columns
  for (DataRow& row : rows) {
    bool faulty = false;
    for (const ServerColumn& column : file.columns) {
      // Report only ever sets this flag. Cleared before each column, it tells afterwards whether
      // this very cell failed, while `faulty` collects the result for the line.
      row.faulty = false;
      Check(row, column);
      // `insert` must stay last: a cell that is wrong, empty or "0" then doesn't occupy a value. A
      // good cell does, even if another cell of its line is wrong.
      if (const std::string text = row.Text(column.name);
          !row.faulty && column.isUnique && !text.empty() && text != "0" && !known[column.name].insert(text).second)
        row.Report(column.name, "belongs to another line already");
      if (!row.faulty) continue;
      faulty = true;
      // Done after the report, which quotes the cell's text. Whoever keeps faulty lines then reads
      // it as empty or 0. A line with fewer cells than columns may not have this one at all.
      if (const auto cell = row.find(column.name); cell != row.end()) cell->second.clear();
    }
    // Must be set before `check`, whose own reports set the flag again. Lines with a fault skip
    // `check`, since an emptied cell would read as 0 there and could be reported a second time for
    // the same mistake.
    row.faulty = faulty;
    if (file.check && !faulty) file.check(row);
  }
}

}  // namespace localserver
