/*
 * Turns the calendar's lines into one entry per mode and weekday, and answers from them whether a
 * mode is open, when it opens next and whether its rewards are raised. Openings made by OpenFor
 * live in opened_, in memory only, and take precedence over the listed hours. Runs and victories
 * are kept in the player's tallies, and the calendar supplies just the daily limit. Queries read
 * the lines through ServerRows instead of keeping a copy in the class.
 */
#include "localserver/match/Calendar.h"

#include "base/Clock.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/lobby/ServerData.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

namespace localserver {

using namespace PROTO_TEAM;

namespace {

// `begun` selects the day whose counter is used, which matters for battles that pass midnight.
Counter RunsOf(const Player& player, std::int64_t mode, std::int64_t begun = Clock::UnixTime()) {
  return player.DayTally("runs." + std::to_string(mode), begun);
}

// Whole local hours, with the end excluded: 18 to 20 covers 18:00 to 19:59. DayID counts like
// tm_wday, from 0 for Sunday. A window can't pass midnight, since 22 to 2 matches no hour.
bool IsIn(const std::vector<TDayOpenTime>& windows, const TDayModel& day, const std::tm& now) {
  return int(day.DayID) == now.tm_wday && std::ranges::any_of(windows, [&](const TDayOpenTime& window) {
           return int(window.BeginTime) <= now.tm_hour && now.tm_hour < int(window.EndTime);
         });
}

using Opened = std::map<std::uint32_t, std::pair<std::int64_t, std::int64_t>>;
// Ended entries stay in the map, so the end has to be compared each time.
bool IsOpenedNow(const Opened& opened, std::uint32_t mode) {
  const auto found = opened.find(mode);
  return found != opened.end() && Clock::UnixTime() < found->second.second;
}

std::vector<TDayOpenTime> HoursOf(const DataRow& row, std::string_view begin, std::string_view end) {
  return {{.ID = 1, .BeginTime = row.Number<std::uint32_t>(begin), .EndTime = row.Number<std::uint32_t>(end)}};
}

}  // namespace

// A line for three days gives three entries that differ only in DayID. Faulty lines give none, but
// IsListed still sees them, which is what keeps their modes closed.
std::vector<TDayModel> Calendar::Week() const {
  std::vector<TDayModel> days;
  for (const DataRow& row : ServerRows(lobby_, kFile, Faulty::Kept)) {
    if (row.faulty) continue;
    TDayModel one{.Model = std::uint32_t(row.Number("mode")), .OpenTime = HoursOf(row, "begin", "end")};
    // Without a `cold` cell HotTime stays empty, and IsHot finds no window for this entry.
    if (!row.Text("cold").empty()) one.HotTime = HoursOf(row, "hot", "cold");
    for (const std::int32_t type : row.Ids("vehicles")) one.VehicleLimit.push_back(std::uint32_t(type));
    for (const std::int32_t day : row.Ids("days")) {
      one.DayID = std::uint32_t(day);
      days.push_back(one);
    }
  }
  return days;
}

// A mode with a line is closed outside of its hours, also if the line has a wrong cell.
bool Calendar::IsListed(std::uint32_t mode) const {
  return std::ranges::any_of(ServerRows(lobby_, kFile, Faulty::Kept),
                             [mode](const DataRow& row) { return row.Number("mode") == std::int64_t(mode); });
}

// Unlisted modes and those opened by OpenFor pass at once, without a check of the vehicle.
// Otherwise the first entry that is open now decides which vehicle types are permitted.
void Calendar::Need(std::uint32_t mode, std::uint32_t vehicle) const {
  if (!IsListed(mode) || IsOpenedNow(opened_, mode)) return;
  const std::vector<TDayModel> all = Week();
  const std::tm now = Clock::LocalDate();
  const auto open = std::ranges::find_if(
      all, [&](const TDayModel& day) { return day.Model == mode && IsIn(day.OpenTime, day, now); });
  if (open == all.end()) throw Refused(eTeam_Closed);
  const auto* row = GetMetaData<StdVehicle>(vehicle);
  const auto& types = open->VehicleLimit;
  // An empty list permits every vehicle, even one that has no StdVehicle row. With a list, a
  // vehicle without a row is refused.
  if (!types.empty() && (!row || std::ranges::find(types, std::uint32_t(row->type)) == types.end()))
    throw Refused(eTeam_Limits);
}

// Looks for the window with the earliest begin that hasn't ended yet, so a window in progress
// comes before later ones.
std::optional<std::pair<std::int64_t, std::int64_t>> Calendar::Opening(std::uint32_t mode) const {
  if (IsOpenedNow(opened_, mode)) return opened_.at(mode);
  std::optional<std::pair<std::int64_t, std::int64_t>> next;
  const std::tm now = Clock::LocalDate();
  for (const TDayModel& day : Week())
    for (int days = 0; days <= 7 && day.Model == mode; ++days) {
      // The remainder wraps the week: on Saturday (6), two days ahead is 8 % 7 = 1, Monday.
      if (int(day.DayID) != (now.tm_wday + days) % 7) continue;
      for (const TDayOpenTime& window : day.OpenTime) {
        const std::pair at{LocalHour(days, int(window.BeginTime)), LocalHour(days, int(window.EndTime))};
        if (at.second > Clock::UnixTime() && (!next || at < *next)) next = at;
      }
    }
  return next;
}

// Opening is empty both for unlisted modes and for listed ones that never open, so IsListed has to
// tell them apart.
bool Calendar::IsOpen(std::uint32_t mode) const {
  const auto window = Opening(mode);
  return window ? window->first <= Clock::UnixTime() : !IsListed(mode);
}

// Replaces an earlier opening of the mode. With 0 seconds it has ended at once, and the listed
// hours count again.
void Calendar::OpenFor(std::uint32_t mode, std::int64_t seconds) {
  opened_[mode] = {Clock::UnixTime(), Clock::UnixTime() + seconds};
}

// Weekday and hour both come from `unixTime`, so a battle can be judged by its begin after the hot
// hours are over. OpenFor has no effect here.
bool Calendar::IsHot(std::uint32_t mode, std::int64_t unixTime) const {
  const std::tm then = Clock::LocalDate(unixTime);
  return std::ranges::any_of(Week(),
                             [&](const TDayModel& day) { return day.Model == mode && IsIn(day.HotTime, day, then); });
}

// One entry per mode: if several lines name it, the first one sets the limit. Faulty lines are
// included. The stored counter may exceed the limit, so it is capped for display: 5 battles with a
// limit of 3 show as 3 of 3.
std::vector<TPVEDATE> Calendar::Runs(const Player& player) const {
  std::vector<TPVEDATE> runs;
  for (const DataRow& row : ServerRows(lobby_, kFile, Faulty::Kept)) {
    const std::int64_t mode = row.Number("mode"), most = row.Number("runs");
    if (std::ranges::find(runs, std::uint32_t(mode), &TPVEDATE::Model) != runs.end()) continue;
    runs.push_back({.UsedCount = std::uint32_t(std::min<std::int64_t>(RunsOf(player, mode), most)),
                    .MaxCount = std::uint32_t(most),
                    .PveFightCount = Victories(player, std::uint32_t(mode)),
                    .Model = std::uint32_t(mode)});
  }
  return runs;
}

// Unlisted modes have no limit and aren't counted. For others the counter also grows beyond the
// limit: with a limit of 3, the third battle returns true and the fourth false. Subtracting
// `seconds` books the battle on the day it began.
bool Calendar::CountRun(const Player& player, std::uint32_t mode, std::int64_t seconds) const {
  const std::vector<TPVEDATE> runs = Runs(player);
  const auto of = std::ranges::find(runs, mode, &TPVEDATE::Model);
  if (of == runs.end()) return true;
  Counter used = RunsOf(player, mode, Clock::UnixTime() - seconds);
  return ++used <= std::int64_t(of->MaxCount);
}

Counter Calendar::Victories(const Player& player, std::uint32_t mode, int difficulty) {
  return player.Tally("won." + std::to_string(mode) + "." + std::to_string(difficulty), Period::Ever);
}
// Index 0 holds difficulty 1, so callers must subtract one from a difficulty.
std::vector<std::uint32_t> Calendar::Victories(const Player& player, std::uint32_t mode) {
  std::vector<std::uint32_t> all;
  for (int difficulty = 1; difficulty <= EPveDifficulty_Count; ++difficulty)
    all.push_back(std::uint32_t(Victories(player, mode, difficulty)));
  return all;
}
Counter Calendar::BestWave(const Player& player) { return player.Tally("endless.wave", Period::Ever); }

}  // namespace localserver
