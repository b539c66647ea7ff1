/*
 * Keeps the lines of the activity centre's events in memory and works out which of them a player
 * sees now. Read replaces the whole list, and Renew calls it again once the file's time has
 * changed, both on a timer and before each query for a player. Event names are announced through
 * the callback from OnActivity, each once. Lines are handed out as shared pointers, so one that a
 * caller still holds outlives a reload.
 */
#include "localserver/activities/CentreLines.h"

#include "localserver/lobby/ServerData.h"
#include "rules/activities/CentrePrice.h"
#include "tables/helpers.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>

namespace localserver {

namespace {

// Otherwise players would get goods for nothing.
bool IsSound(const CentreLine& line, const DataRow& row) {
  const bool isTrade = !line.IsTask() && !line.IsTaskBox();
  const Items price = line.Price(1);
  // The price of one piece after the discount is what counts, and each item in it must be at least
  // 1. The test for an empty price comes first, since min needs at least one element.
  if (isTrade && (price.empty() || std::ranges::min(price, {}, &ItemCount::count).count < 1))
    row.Report("takes", "is no price");
  return !row.faulty;
}

}  // namespace

bool CentreLine::IsSold() const {
  return !IsTask() && !IsTaskBox() && takes.size() == 1 && CurrencyOf(GetMetaData<StdItem>(takes[0].id)) != 0;
}

Items CentreLine::Price(std::int64_t count) const {
  Items price = takes;
  // The discount applies to one piece before multiplying, so ten pieces cost exactly ten times as
  // much as one.
  for (ItemCount& one : price) one.count = CentrePrice(one.count, percent) * count;
  return price;
}

CentreLines::CentreLines(Lobby& lobby) : lobby_(lobby) {
  Read();
  constexpr double kLook = 30;  // s: as often as the calendar
  lobby.schedule.Every(kLook, [this] { Renew(); });
}

void CentreLines::OnActivity(std::function<void(const std::string& name)> begin) {
  begin_ = std::move(begin);
  BeginNew();
}
void CentreLines::BeginNew() {
  // The constructor reads the table before there is a callback; OnActivity then catches up on
  // those names.
  if (!begin_) return;
  for (const std::string& name : Activities())
    if (begun_.insert(name).second) begin_(name);
}

void CentreLines::Read() {
  // Taken before the rows are read: if the file is written in between, read_ holds the older time
  // and the next Renew reads again.
  const auto change = LastChange(lobby_, kFile);
  std::vector<Line> lines;
  for (const DataRow& row : ServerRows(lobby_, kFile)) {
    const auto number = [&](std::string_view column) { return std::uint32_t(row.Number(column)); };
    constexpr std::uint32_t kWhole = 100;
    // An `off` of 30 becomes a percent of 70; without `off` it is 0. The clamp keeps the unsigned
    // subtraction from wrapping.
    CentreLine line{.activity = row.Text("activity"),
                    .set = int(row.Number("set")),
                    .id = number("id"),
                    .tasks = row.Ids("task"),
                    .takes = row.ItemList("takes"),
                    .gives = row.ItemList("gives"),
                    .most = row.Number("most"),
                    .after = number("after"),
                    .jump = number("jump"),
                    .box = number("box"),
                    .percent = number("off") ? kWhole - std::min(number("off"), kWhole) : 0};
    if (IsSound(line, row)) lines.push_back(std::make_shared<CentreLine>(std::move(line)));
  }
  // Must come before BeginNew, which takes the names from lines_.
  lines_ = std::move(lines);
  read_ = change;
  BeginNew();
}

void CentreLines::Renew() {
  if (LastChange(lobby_, kFile) != read_) Read();
}

std::set<std::string> CentreLines::Activities() const {
  std::set<std::string> names;
  for (const Line& line : lines_) names.insert(line->activity);
  return names;
}

std::vector<CentreLines::Line> CentreLines::OfRun(std::string_view activity, const Run& run) const {
  std::vector<Line> lines;
  for (const Line& line : lines_)
    if (line->activity == activity && (!line->set || line->set == run.param)) lines.push_back(line);
  return lines;
}

std::vector<CentreLines::Open> CentreLines::Of(const Player& player) {
  Renew();
  std::vector<Open> open;
  for (const std::string& activity : Activities())
    if (const auto run = lobby_.Part<localserver::Activities>().Now(player, activity))
      for (Line& line : OfRun(activity, *run)) open.push_back({std::move(line), *run});
  return open;
}

CentreLines::Line CentreLines::Find(std::uint32_t id) const {
  const auto found = std::ranges::find(lines_, id, [](const Line& line) { return line->id; });
  return found == lines_.end() ? nullptr : *found;
}

std::optional<CentreLines::Open> CentreLines::Find(const Player& player, std::uint32_t id) {
  // Of also renews the table, and includes events that are shown but can't be played, hence the
  // test of IsOn.
  for (const Open& one : Of(player))
    if (one.line->id == id && one.run.IsOn()) return one;
  return std::nullopt;
}

}  // namespace localserver
