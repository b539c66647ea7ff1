/*
 * Turns the calendar in activities.tsv into runs of events, stored as rows of activity_run: with
 * role 0 for everybody, or with the role of the one player they belong to. Turn reads the
 * calendar, stores the runs that are due to be announced, and passes those whose next moment has
 * come to Step, which calls the handlers that features registered and notes in `told` how far it
 * got. What players see is read from the same rows, except for events that are always on, which
 * have none. Rewards left unclaimed are mailed to one player at a time, with the progress kept in
 * the row, so that a restart continues there.
 */
#include "localserver/activities/Activities.h"

#include "base/Format.h"
#include "base/Guard.h"
#include "base/LocalTime.h"
#include "base/Number.h"
#include "base/Split.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_ERROR.h"
#include "rules/economy/ItemSums.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <ranges>
#include <set>
#include <tuple>

namespace localserver {

namespace {

constexpr const char* kCalendar = "activities.tsv";
using Clock::kDay;
constexpr std::uint32_t kBegun = 6;  // row of StdNotice
constexpr std::int64_t kNews = 300;  // s; later the start of an event isn't announced any more

// The same time of day, a number of days later or earlier.
std::int64_t Later(std::int64_t time, double days) {
  // Rounds down for negative numbers too, so `part` is never negative: 1.5 days are 1 day and
  // 43200 s, and -0.25 days are -1 day and 64800 s.
  const double whole = std::floor(days);
  const std::int64_t part = std::llround((days - whole) * kDay);
  if (whole == 0) return time + part;  // its hour may come twice on that day
  // Whole days are counted on the calendar and not as 86400 s each, because a day on which the
  // clocks change has 23 or 25 hours.
  std::tm date = Clock::LocalDate(time);
  date.tm_mday += int(whole);
  return Clock::TimeOf(date) + part;
}

// `tm_wday` starts with Sunday as 0. Monday becomes (1 + 6) % 7 = 0 and Sunday (0 + 6) % 7 = 6.
int DaysSinceMonday(std::int64_t time) { return (Clock::LocalDate(time).tm_wday + 6) % 7; }
std::int64_t MondayBefore(std::int64_t time) { return Midnight(-DaysSinceMonday(time), time); }
// The Monday after an event that began on one, even if the machine's time zone has changed since.
std::int64_t MondayAfter(std::int64_t begin, std::int64_t end) {
  constexpr std::int64_t kWeek = 7 * kDay;
  // Rounds up to whole weeks, but forgives less than half a day, such as the hour of a clock
  // change: 7 days and 1 hour are 1 week, 7.5 days are 2. Even the shortest event takes a whole
  // week.
  const std::int64_t weeks = std::max<std::int64_t>(1, (end - begin + kWeek - kDay / 2) / kWeek);
  // Half a week after its begin is the middle of the event's first week. From there the search
  // finds the right Monday even if `begin` now falls on a Sunday evening.
  return Midnight(int(7 * weeks), MondayBefore(begin + kWeek / 2));
}

std::vector<std::string> Split(std::string_view text, std::string_view separators) {
  std::vector<std::string> parts;
  ForEachPart(text, separators, [&](std::string_view part) { parts.emplace_back(part); });
  return parts;
}

constexpr std::array<std::string_view, 7> kDays{"sun", "mon", "tue", "wed", "thu", "fri", "sat"};

// Whether the calendar explains this `when`.
bool IsKnown(const std::vector<std::string>& when) {
  constexpr std::array<std::string_view, 6> kWords{"ring", "with", "always", "never", "first", "rank"};
  // The position of the word that decides: 1 after a leading "2", otherwise 0.
  const std::size_t place = when[0] == "2" && when.size() > 1;
  const std::string &word = when[place], &last = when.back();
  const auto isNumber = [](std::string_view text, int least, int most) {
    const auto number = ReadNumber<int>(text);
    return number && least <= *number && *number <= most;
  };
  // The hour may be missing. With "2 fri 18", `place` is 1 and `last` is "18"; with "fri", the
  // size is place + 1 and no number is needed.
  if (std::ranges::count(kDays, word)) return when.size() == place + 1 || isNumber(last, 0, 23);
  // If the number is missing, `last` is the word itself, which is no number, so "month" alone
  // isn't accepted.
  if (word == "month") return isNumber(last, 1, 31);
  if (word == "back") return isNumber(last, 1, 1000);
  if (word == "year")
    return std::ranges::all_of(Split(last, "|"), [&](std::string_view day) {
      const std::vector<std::string> parts = Split(day, "-");
      return parts.size() == 2 && isNumber(parts[0], 1, 12) && isNumber(parts[1], 1, 31);
    });
  return std::ranges::count(kWords, word) > 0;
}

// When an event begins on the day that starts at `midnight`, or nothing if it doesn't. `when` is "fri 18", "2 fri 18"
// (every second Friday), "month 10" or "year 12-24|04-01".
std::optional<std::int64_t> BeginOn(const std::vector<std::string>& when, std::int64_t midnight) {
  const std::tm date = Clock::LocalDate(midnight);
  // Gives an empty text for a missing word, so that the checks below need no look at the size.
  const auto word = [&](std::size_t place) { return place < when.size() ? when[place] : std::string(); };
  // An optional without a value equals no number, so a cell that can't be read matches no day.
  if (word(0) == "month") return ReadNumber<int>(word(1)) == date.tm_mday ? std::optional(midnight) : std::nullopt;
  if (word(0) == "year") {
    const bool matches = std::ranges::any_of(Split(word(1), "|"), [&](const std::string& day) {
      const std::vector<std::string> parts = Split(day, "-");
      // `tm_mon` counts from 0 but the calendar file from 1, so "12-24" matches a `tm_mon` of 11.
      return parts.size() == 2 && ReadNumber<int>(parts[0]) == date.tm_mon + 1 &&
             ReadNumber<int>(parts[1]) == date.tm_mday;
    });
    return matches ? std::optional(midnight) : std::nullopt;
  }
  const bool everySecond = word(0) == "2";
  // `everySecond` serves as an index here: the weekday is word 1 after a leading "2", otherwise
  // word 0.
  if (word(everySecond) != kDays[std::size_t(date.tm_wday)]) return std::nullopt;
  constexpr std::int64_t kSomeMonday = 4 * kDay;  // 5 January 1970
  // Counts weeks since that Monday and skips the odd ones. Friday 9 January 1970 gives 4.5 days
  // and week 0, so the event begins; the 16th gives 11.5 days and week 1, so it doesn't. The half
  // day keeps the result steady, since local midnight is some hours away from that of UTC.
  if (everySecond && (midnight + kDay / 2 - kSomeMonday) / (7 * kDay) % 2) return std::nullopt;
  // Without an hour the event begins at midnight.
  return LocalHour(0, ReadNumber<int>(word(everySecond + 1)).value_or(0), midnight);
}

}  // namespace

// The second of `begin` belongs to the run, that of `end` doesn't.
bool Run::IsOn() const { return begin <= Clock::UnixTime() && Clock::UnixTime() < end; }

// The key of name, role and begin is what lets `Store` try a run again without doubling it. The
// last index holds only the runs whose rewards are being mailed, which are few, so that MailNext
// finds them quickly in a table that keeps growing.
Activities::Activities(Lobby& lobby) : lobby_(lobby) {
  // `told`: how many of the run's steps (begun, over, ended) have been called.
  lobby.Tables("activities",
               {"CREATE TABLE activity_run (name TEXT, role INTEGER, begin INTEGER, shown INTEGER, end "
                "INTEGER, show_end INTEGER, param INTEGER, ring TEXT, told INTEGER DEFAULT 0, PRIMARY KEY "
                "(name, role, begin)) WITHOUT ROWID;"
                "CREATE INDEX activity_run_told ON activity_run (told)",
                // Each player has runs of their own, so the table grows for years.
                "CREATE INDEX activity_run_ring ON activity_run (ring, begin);"
                "CREATE INDEX activity_run_shown ON activity_run (shown)",
                // The last player who got what they hadn't claimed by mail; NULL: it isn't time for that, or all have.
                "ALTER TABLE activity_run ADD COLUMN mailed INTEGER;"
                "CREATE INDEX activity_run_mailed ON activity_run (mailed) WHERE mailed IS NOT NULL"});
  Read();
  read_ = {};  // the first turn reads it again, and finds events that no feature holds
}

void Activities::On(std::string_view name, Steps steps) { steps_.emplace(name, std::move(steps)); }

// ---- the calendar

void Activities::Read() {
  // Nothing is read while the file is the same, so this can be called as often as one likes.
  const auto change = LastChange(lobby_, kCalendar);
  if (change == read_) return;
  std::vector<Line> lines;
  // A wrong cell must not end an event that runs: its line stays.
  for (const DataRow& row : ServerRows(lobby_, kCalendar, Faulty::Kept)) {
    if (row.Text("name").empty()) continue;
    const auto number = [&](std::string_view column) { return std::uint32_t(row.Number(column)); };
    lines.push_back({.name = row.Text("name"),
                     .text = row.Text("text"),
                     .page = row.Text("page"),
                     .tag = row.Text("tag"),
                     .picture = row.Text("picture"),
                     .when = Split(row.Text("when"), " "),
                     .days = row.Number<double>("days"),
                     .after = row.Number<double>("after"),
                     .before = row.Number<double>("before"),
                     .rank = number("rank"),
                     .id = number("id"),
                     .type = number("type"),
                     .people = row.Number("people"),
                     .params = row.Ids("param")});
    // What follows only reports. A line with a problem stays in the list, so that a run of it
    // which is stored already still finds its rank, id and text.
    const Line& line = lines.back();
    if (!IsKnown(line.when))
      row.Report("when", "isn't explained at the top of this file");
    else if (!line.days && !line.Is("always") && !line.Is("never"))
      row.Report("days", "is no duration, so the event never takes place");
    // The constructor reads the file before the features have registered.
    if (!steps_.empty() && !IsHeld(line))
      row.Report("name", "is no event of this server, and has no lines in activity_lines.tsv yet");
  }
  // This ends the life of the old lines: a pointer from Find or FindLeader must not be used after
  // a call of Read or Turn.
  lines_ = std::move(lines);
  read_ = change;
}

const Activities::Line* Activities::Find(std::string_view name) const {
  const auto found = std::ranges::find(lines_, name, &Line::name);
  return found == lines_.end() ? nullptr : &*found;
}

// The event that players know: that of a line `with` it.
const Activities::Line* Activities::FindLeader(std::string_view name) const {
  // Goes one step only. If the line named after `with` is missing, the result is null, although
  // the line itself exists.
  const Line* line = Find(name);
  return line && line->Is("with") ? Find(line->when.back()) : line;
}

// A notice is only shown, so it needs no feature. Other events without a registered one are
// neither begun nor treated as always on.
bool Activities::IsHeld(const Line& line) const {
  return line.type == PROTO_ACTIVITY::EACTIVITY_NOTICE || steps_.contains(line.name);
}

// An event that begins on Friday at 18:00 with `days` 2, `before` 1 and `after` 0.5 is shown from
// Thursday 18:00, ends on Sunday 18:00 and disappears on Monday at 6:00.
Run Activities::Line::At(std::int64_t begin) const {
  const std::int64_t end = Later(begin, days);
  return {.shown = Later(begin, -before), .begin = begin, .end = end, .showEnd = Later(end, after)};
}

// ---- what is shown now

std::vector<Run> Activities::ShownTo(RoleId role, std::string_view name) const {
  // Role 0 asks for the runs of everybody. The one that began last comes first, and callers that
  // want a single run take that one. Runs that are only announced, or over but still shown, are
  // included.
  const std::int64_t now = lobby_.Time();
  std::vector<Run> runs;
  for (const auto& [shown, begin, end, showEnd, param] :
       lobby_.db.Rows<std::int64_t, std::int64_t, std::int64_t, std::int64_t, int>(
           "SELECT shown, begin, end, show_end, param FROM activity_run WHERE name = ? AND role = ? AND shown <= ? AND "
           "show_end > ? ORDER BY begin DESC",
           name, role, now, now))
    runs.push_back({shown, begin, end, showEnd, param, role});
  return runs;
}

std::optional<Run> Activities::Now(std::string_view name) const {
  const Line *line = Find(name), *leader = FindLeader(name);
  // An event that is always on has no row, so its run is made up here; events `with` it are always
  // on too. A leader exists only if the line does, so `line` needs no check of its own.
  if (leader && leader->Is("always") && IsHeld(*line))
    return Run{.end = Run::kForever, .showEnd = Run::kForever, .param = line->params.empty() ? 0 : line->params[0]};
  const std::vector<Run> runs = ShownTo(0, name);
  return runs.empty() ? std::nullopt : std::optional(runs.front());
}

std::optional<Run> Activities::ShownTo(const Player& player, const Line& line) const {
  // A run for everybody goes before one of the player's own.
  if (const auto run = Now(line.name)) return run;
  const std::vector<Run> runs = ShownTo(player.role, line.name);
  return runs.empty() ? std::nullopt : std::optional(runs.front());
}

// Also returns runs that haven't begun or are over but still shown; Need and IsOn tell these
// apart. Below the line's rank there is nothing.
std::optional<Run> Activities::Now(const Player& player, std::string_view name) const {
  const Line* line = Find(name);
  return line && line->rank <= player.Level() ? ShownTo(player, *line) : std::nullopt;
}

std::vector<Run> Activities::AllNow(const Player& player, std::string_view name) const {
  const Line* line = Find(name);
  if (!line || line->rank > player.Level()) return {};
  if (const auto run = Now(name)) return {*run};
  return ShownTo(player.role, name);
}

// Refuses before the begin in any case. After the end, while the event is still shown, it refuses
// only those who want to play, so that a caller without `plays` still gets the run.
Run Activities::Need(const Player& player, std::string_view name, bool plays) const {
  const auto run = Now(player, name);
  if (!run || Clock::UnixTime() < run->begin || (plays && !run->IsOn()))
    throw Refused(PROTO_ERROR::eTeam_TaskVehicle_ActivityNotOpen);
  return *run;
}

// Works the other way round than other events: while the event called `closing` is on, something
// else is closed.
bool Activities::IsClosed(std::string_view closing) const {
  const auto run = Now(closing);
  return run && run->IsOn();
}
void Activities::NeedOpen(std::string_view closing) const {
  if (IsClosed(closing)) throw Refused(eRoom_Closed);
}

// The begin tells one run from the next. If there is no run, each call gives the current time, so
// the result isn't fit as a lasting key.
std::int64_t Activities::Period(std::string_view name) const {
  const auto run = Now(name);
  return run ? run->begin : Clock::UnixTime();
}

// The begin is part of the counter's identity, so the value of an earlier run doesn't carry over.
// Step sets it when the run begins.
static Counter LeastCounter(Lobby& lobby, std::string_view name, const Run& run) {
  return lobby.Tally(Format("least for {0}", name), run.begin);
}
std::int64_t Activities::LeastFor(std::string_view name, const Run& run) const {
  return LeastCounter(lobby_, name, run);
}

namespace {
// Names without a dot are pictures that our game has.
bool GameHas(const std::string& picture) { return picture.find('.') == std::string::npos; }
// A name without a dot travels in the message's `picture` instead, so the address stays empty. A
// full address goes out as it is, and a mere file name is turned into one for this player.
std::string PictureFor(const Player& player, const std::string& picture) {
  if (GameHas(picture)) return {};
  return picture.find("://") == std::string::npos ? PictureAddress(player, picture) : picture;
}
}  // namespace

void Activities::Send(const Player& player) const {
  PROTO_ACTIVITY::TSM_ACTIVITY_LIST list;
  for (const Line& line : lines_) {
    // Clients know events by their id, so a line without one works on the server but isn't listed.
    if (!line.id) continue;
    const auto run = ShownTo(player, line);
    if (!run) continue;
    constexpr std::uint32_t kNoPage = 2;  // clients know the event, but show it on no page
    // Counts as new on its first day. A tag of "hot" or "recommend" in the calendar goes before
    // that.
    const bool isNew = run->IsOn() && Clock::UnixTime() < run->begin + kDay;
    list.activities.push_back({.activity_id = line.id,
                               .start_time = ClientTime(run->begin),
                               .end_time = ClientTime(run->end),
                               .show_start_time = ClientTime(run->shown),
                               .show_end_time = ClientTime(run->showEnd),
                               .activity_name = line.text,
                               .description = line.text + "Text",
                               .activity_type = line.type,
                               .page_type = line.page == "none"   ? kNoPage
                                            : line.page == "time" ? std::uint32_t(PROTO_ACTIVITY::EPAGE_TIME_LIMIT)
                                                                  : std::uint32_t(PROTO_ACTIVITY::EPAGE_DAILY),
                               .status = line.tag == "hot"         ? std::uint32_t(PROTO_ACTIVITY::ESTATUS_HOT)
                                         : line.tag == "recommend" ? std::uint32_t(PROTO_ACTIVITY::ESTATUS_RECOMMEND)
                                         : isNew                   ? std::uint32_t(PROTO_ACTIVITY::ESTATUS_NEW)
                                                                   : std::uint32_t(PROTO_ACTIVITY::ESTATUS_NONE),
                               .sort = std::uint32_t(lines_.size() - list.activities.size()),
                               .cumstom_param = std::uint32_t(run->param),
                               .advert_url = PictureFor(player, line.picture),
                               .show_level = line.rank,
                               .tab_hide = line.page.empty() ? 1u : 0u,
                               .picture = GameHas(line.picture) ? line.picture : ""});
  }
  player.Send(std::move(list));
  // Features add messages of their own, after the list to which these may refer.
  for (const auto& send : senders_) send(player);
}

std::uint32_t Activities::IdOf(std::string_view name) const {
  const Line* line = Find(name);
  return line ? line->id : 0;
}

// Collects the changes of one turn of the loop into a single list for each player. The flag is
// cleared before the sending, so that a change during it leads to another list.
void Activities::Changed() {
  if (std::exchange(changed_, true)) return;  // several events begin and end at once
  lobby_.schedule.After(0, [this] {
    changed_ = false;
    lobby_.ForAll([this](const Player& player) { Send(player); });
  });
}

// ---- unclaimed rewards

void Activities::MailUnclaimed() {
  // `mails_` is true while the job runs, so there is at most one. MailNext returns false when no
  // row waits, which ends the job and lets the next call start another.
  if (!std::exchange(mails_, true)) lobby_.schedule.Gradually([this] { return mails_ = MailNext(); });
}

// To one player at a time. Continues where a server that was killed has stopped.
bool Activities::MailNext() {
  const auto found = lobby_.db.First<std::string, RoleId, std::int64_t, std::int64_t, std::int64_t, std::int64_t, int,
                                     int, RoleId>(
      "SELECT name, role, begin, shown, end, show_end, param, told, mailed FROM activity_run WHERE mailed IS NOT NULL");
  if (!found) return false;
  const auto& [name, owner, begin, shown, end, showEnd, param, told, mailed] = *found;
  const Run run{shown, begin, end, showEnd, param, owner};
  // A player's own run concerns only its owner. For everybody's run, `mailed` is the last role
  // served, starting from 0, and the search takes the next higher one among those seen since the
  // begin.
  std::optional<RoleId> next = owner;
  if (!owner)
    next = lobby_.db.First<RoleId>("SELECT role FROM last_seen WHERE role > ? AND time >= ? ORDER BY role", mailed,
                                   begin - Clock::kMinute);  // players are seen once a minute
  if (next) MailUnclaimed(lobby_.Of(*next), name, run, told);
  constexpr auto kWhere = " WHERE name = ? AND role = ? AND begin = ?";
  // With players 3 and 7, `mailed` goes from 0 to 3, then to 7, and the third call finds nobody
  // and sets NULL. A run of one player is finished after the first mail.
  if (owner || !next)
    lobby_.db.Run(std::string("UPDATE activity_run SET mailed = NULL") + kWhere, name, owner, begin);
  else
    lobby_.db.Run(std::string("UPDATE activity_run SET mailed = ?") + kWhere, *next, name, owner, begin);
  return true;
}

void Activities::MailUnclaimed(const Player& player, std::string_view name, const Run& run, int told) const {
  // The values of `told` from which a feature's rewards can no longer be claimed: when the event
  // is over if `claimsUntilEnd` is set, otherwise when it is no longer shown. Step uses the same
  // two moments to start the mailing.
  constexpr int kOver = 2, kEnded = 3;
  Items rest;
  const auto [first, last] = steps_.equal_range(name);
  for (auto one = first; one != last; ++one)
    if (const Steps& steps = one->second; steps.unclaimed && told >= (steps.claimsUntilEnd ? kOver : kEnded))
      // A fault in one feature must not cost the others' rewards.
      Guard("unclaimed rewards", [&] { std::ranges::copy(steps.unclaimed(player, run), std::back_inserter(rest)); });
  if (rest.empty()) return;
  Mail mail{.template_ = kUnclaimedMail, .items = Summed(rest)};  // the event has no text, or its line was removed
  // Uses the text of the leading event, because players don't know the names of those that merely
  // go with it.
  if (const Line* line = FindLeader(name); line && !line->text.empty()) {
    mail.template_ = kEventMail;
    mail.params = {line->text};
  }
  lobby_.Part<Mails>().Send(player.role, mail);
}

// ---- starting runs

std::int64_t Activities::PeopleFor(std::string_view name, std::int64_t since) const {
  // Counts only players who have the rank that the event needs. For a name without a line, every
  // level counts.
  const Line* line = Find(name);
  return lobby_.db
      .First<std::int64_t>(
          "SELECT COUNT(*) FROM last_seen JOIN role ON role.id = last_seen.role WHERE time > ? AND level >= ?", since,
          line ? line->rank : 0)
      .value_or(0);
}

bool Activities::CanBegin(const Line& line, const Run& run) const {
  const std::int64_t now = Clock::UnixTime();
  // An event that comes each week may overlap with itself after the machine's time zone has changed.
  const std::int64_t overlap = std::min(kDay / 2, (run.showEnd - run.shown) / 2);
  // Whoever returns after a longer break isn't counted yet, so this is the last week in which anybody was here.
  const std::int64_t last = lobby_.db.First<std::int64_t>("SELECT MAX(time) FROM last_seen").value_or(0);
  // A last visit in the future, from a clock that was ahead, is replaced by the present time.
  const std::int64_t week = std::min(last, now) - 7 * kDay;
  // The query also finds the very run that is asked about, once it is stored. That is why
  // TurnDates and TurnRing can try the same dates at each turn. The allowed overlap is at most
  // half of the shown time: 3 hours for an event shown for 6, and 12 hours for one shown for a
  // week.
  return IsHeld(line) && now < run.end && (!line.people || line.people <= PeopleFor(line.name, week)) &&
         !lobby_.db.First<int>("SELECT 1 FROM activity_run WHERE name = ? AND role = 0 AND show_end > ?", line.name,
                               run.shown + overlap);
}

bool Activities::Store(const Line& line, Run run, std::string_view ring) {
  if (!line.params.empty()) {
    // The parameters take turns by the number of runs so far. With 5, 7, 9 and four earlier runs,
    // 4 % 3 = 1 chooses 7. This has to be counted before the new row is inserted.
    const auto before = lobby_.db.First<std::size_t>("SELECT COUNT(*) FROM activity_run WHERE name = ? AND role = ?",
                                                     line.name, run.role);
    run.param = line.params[before.value_or(0) % line.params.size()];
  }
  // An existing row is left alone, with its `told` and parameter, and its companions aren't stored
  // again.
  if (!lobby_.db.Run("INSERT OR IGNORE INTO activity_run (name, role, begin, shown, end, show_end, param, ring) "
                     "VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
                     line.name, run.role, run.begin, run.shown, run.end, run.showEnd, run.param, ring))
    return false;
  // Companions begin and are announced together with this run, but last as long as their own line
  // says. They may have companions in turn; a circle of them ends, because a run that is stored
  // already returns false above.
  for (const Line& one : lines_)
    if (one.GoesWith(line.name) && IsHeld(one)) {
      Run companion = one.At(run.begin);
      companion.shown = run.shown;
      companion.role = run.role;
      Store(one, companion);
    }
  return true;
}

// A ring is a group of events that take turns, one a week. Stores this week's event, unless there is one, and the next
// one once it is announced.
bool Activities::TurnRing(const std::string& ring) {
  const std::int64_t now = Clock::UnixTime(), monday = MondayBefore(now);
  bool changed = false;
  std::vector<const Line*> lines;
  for (const Line& line : lines_)
    if (line.Is("ring") && line.when.back() == ring) lines.push_back(&line);
  // This week comes first, as the choice for the next one depends on the event stored last.
  for (const std::int64_t begin : {monday, Midnight(7, monday)}) {
    const auto last = lobby_.db.First<std::string, std::int64_t, std::int64_t>(
        "SELECT name, begin, end FROM activity_run WHERE ring = ? ORDER BY begin DESC LIMIT 1", ring);
    // The last event still fills this week. One that began on Monday the 1st and lasts 7 days
    // leaves the 8th free; if it lasts 14 days, the 15th is the first free Monday.
    if (last && begin < MondayAfter(std::get<1>(*last), std::get<2>(*last))) continue;
    // Puts the successor of the last event in front: with A, B, C and B as the last, the order
    // becomes C, A, B. If there was none, or its line is gone, the order of the file remains.
    const auto after = std::ranges::find(lines, last ? std::get<0>(*last) : std::string(), &Line::name);
    if (after != lines.end()) std::ranges::rotate(lines, after + 1);
    const auto companions = [&](const Line& of) {
      return lines_ | std::views::filter([&](const Line& one) { return one.GoesWith(of.name); });
    };
    // Takes the first event that can begin together with all its companions that a feature holds.
    // Those that can't, for instance because too few people play, lose their turn to the next in
    // line.
    const auto next = std::ranges::find_if(lines, [&](const Line* line) {
      return CanBegin(*line, line->At(begin)) && std::ranges::all_of(companions(*line), [&](const Line& one) {
               return !IsHeld(one) || CanBegin(one, one.At(begin));
             });
    });
    // Next week's event is stored only when its announcement is due, so until then the calendar or
    // the number of players can still change the choice.
    if (next == lines.end() || now < (*next)->At(begin).shown) continue;
    changed |= Store(**next, (*next)->At(begin), ring);
  }
  return changed;
}

bool Activities::TurnDates(const Line& line) {
  const std::int64_t now = Clock::UnixTime();
  bool changed = false;
  // Looks back as far as the event lasts, so that one which began while the server was off is
  // still found, and ahead as far as it is announced. With `days` 2.5 and `before` 1, these are
  // the days from -3 to 1.
  for (int day = -int(std::ceil(line.days)); day <= int(std::ceil(line.before)); ++day)
    if (const auto begin = BeginOn(line.when, Midnight(day)))
      if (const Run run = line.At(*begin); run.shown <= now && CanBegin(line, run)) changed |= Store(line, run);
  return changed;
}

// Events of a single player, which begin after the first login, after an absence, or at a rank.
void Activities::TurnOwn(const Player& player, std::int64_t lastSeen) {
  const std::int64_t now = Clock::UnixTime(), level = player.Level();
  for (const Line& line : lines_) {
    // A run that is still shown keeps the same event from beginning again. Those of a rank are
    // excepted, since a player may reach the next one while the last is still shown.
    if (!IsHeld(line) || (!line.Is("rank") && !ShownTo(player.role, line.name).empty())) continue;
    std::optional<Run> run;
    // Counts from the day on which the player was created, not from now. If they joined 10 days
    // ago and the event lasts 7, it has ended already and is dropped below.
    if (line.Is("first")) {
      run = line.At(
          Midnight(0, lobby_.db.First<std::int64_t>("SELECT created FROM role WHERE id = ?", player.role).value_or(0)));
    } else if (line.Is("back")) {
      // For "back 30", the last visit must be at least 30 days ago. A `lastSeen` of 0 means that
      // this isn't a return.
      const std::int64_t away = ReadNumber<std::int64_t>(line.when.back()).value_or(0) * kDay;
      if (lastSeen && away && lastSeen + away <= now) run = line.At(Midnight(0));
    } else if (line.Is("rank")) {
      // Takes the highest of the listed ranks that the player has reached: of 10, 20 and 30, level
      // 25 gives 20. A player who rises past several at once gets a run only for the highest.
      std::int64_t reached = 0;
      for (const std::int32_t rank : ReadIds(line.when.back()))
        if (rank <= level) reached = std::max<std::int64_t>(reached, rank);
      const auto had = lobby_.db.First<std::int64_t>("SELECT MAX(param) FROM activity_run WHERE name = ? AND role = ?",
                                                     line.name, player.role);
      // The rank is kept as the run's parameter, which is how later calls know what the player has
      // had. `Store` leaves it as it is only if the line has no parameters of its own.
      if (reached > had.value_or(0)) {
        run = line.At(now);
        run->param = int(reached);
      }
    }
    if (!run || run->end <= now) continue;
    run->role = player.role;
    Store(line, *run);
  }
}

void Activities::Came(const Player& player) {
  // Brings the runs for everybody up to date first if the last turn was a while ago.
  if (turned_ + kLook <= Clock::UnixTime()) Turn();
  TurnOwn(player, player.LastSeen());
}
void Activities::Rose(const Player& player) {
  // The 0 keeps events for returning players from beginning. The list is sent even if no run
  // began, because the new level may open events that were hidden.
  TurnOwn(player, 0);
  Send(player);
}

void Activities::Turn() {
  const auto known = read_;
  Read();
  MailUnclaimed();  // those that a killed server has left
  // Runs are stored when they are announced. Those of the future come from a clock that was ahead, and would delay all
  // others. What it has ended too early ends again.
  const std::int64_t future = Clock::UnixTime() + 2 * kDay;
  lobby_.db.Run("DELETE FROM activity_run WHERE shown > ?", future);
  // Done at the first turn, or if the last one was itself made by a clock that was ahead. A run
  // whose end still lies beyond `future` goes back to 1, and one with only its disappearance
  // beyond goes back to 2.
  if (!turned_ || turned_ > future) {
    lobby_.db.Run("UPDATE activity_run SET told = 2 WHERE told = 3 AND show_end > ?", future);
    lobby_.db.Run("UPDATE activity_run SET told = 1 WHERE told > 1 AND end > ?", future);
  }
  bool changed = known != read_;
  std::set<std::string> rings;
  std::set<std::string, std::less<>> always;
  // Words that give no date. Events `with` another are stored together with it, those that are
  // always or never on need no row, and the last three are left to TurnOwn.
  constexpr std::string_view kOthers[] = {"with", "always", "never", "first", "back", "rank"};
  for (const Line& line : lines_)
    if (line.Is("always") && IsHeld(line))
      always.insert(line.name);
    else if (line.Is("ring"))
      rings.insert(line.when.back());
    else if (std::ranges::find(kOthers, line.when[0]) == std::end(kOthers))
      changed |= TurnDates(line);
  for (const std::string& ring : rings) changed |= TurnRing(ring);
  // Events that are always on leave no trace in the table, so comparing the names is the only way
  // to notice that one was added or removed.
  changed |= std::exchange(always_, always) != always;
  if (changed) Changed();

  turned_ = Clock::UnixTime();
  // `told` selects the moment that comes next: 0 the begin, 1 the end, 2 the disappearance. The
  // latest begin is sorted to the front because the list is used up from its back, so the oldest
  // runs go first.
  auto due = lobby_.db.Rows<std::string, RoleId, std::int64_t>(
      "SELECT name, role, begin FROM activity_run WHERE told < 3 AND CASE told WHEN 0 THEN begin WHEN 1 THEN end ELSE "
      "show_end END <= ? ORDER BY begin DESC",
      turned_);
  if (due.empty()) return;
  lobby_.schedule.Gradually([this, left = std::make_shared<decltype(due)>(std::move(due))] {
    if (left->empty()) return false;
    const auto [name, role, begin] = left->back();
    left->pop_back();  // first: the others come even if this one fails, and the next turn tries it again
    Step(name, role, begin);
    return true;
  });
}

void Activities::BeginDay() {
  // Does nothing if there was a turn since midnight.
  if (turned_ < Midnight(0)) Turn();
}

void Activities::Step(const std::string& name, RoleId role, std::int64_t begin) {
  // Reads the row again, since it may have been removed or moved on between the listing and this
  // call.
  const auto row = lobby_.db.First<std::int64_t, std::int64_t, std::int64_t, int, int>(
      "SELECT shown, end, show_end, param, told FROM activity_run WHERE name = ? AND role = ? AND begin = ?", name,
      role, begin);
  if (!row) return;
  const auto& [shown, end, showEnd, param, called] = *row;
  const Run run{shown, begin, end, showEnd, param, role};
  const std::int64_t times[] = {begin, end, showEnd};
  constexpr std::function<void(const Run&)> Steps::* kSteps[] = {&Steps::begun, &Steps::over, &Steps::ended};
  int next = called;
  bool claims = false;
  // Catches up with everything that has passed. If a whole run went by while the server was off,
  // its begin, end and disappearance are called one after the other.
  for (; next < 3 && times[next] <= Clock::UnixTime(); ++next) {
    const auto [first, last] = steps_.equal_range(name);
    for (auto one = first; one != last; ++one) {
      const Steps& steps = one->second;
      if (const auto& call = steps.*kSteps[next]) call(run);
      if (next == 0 && steps.least) LeastCounter(lobby_, name, run) = steps.least;
      claims |= steps.unclaimed && next == (steps.claimsUntilEnd ? 1 : 2);
    }
  }
  // Nothing was due, for example because an earlier job has done this run already.
  if (next == called) return;
  // Written after the handlers. If one of them throws, `told` keeps its old value and a later turn
  // calls the same step again.
  lobby_.db.Run("UPDATE activity_run SET told = ? WHERE name = ? AND role = ? AND begin = ?", next, name, role, begin);
  if (claims) {
    // 0 lies below the role of any player, so MailNext starts with the first one.
    lobby_.db.Run("UPDATE activity_run SET mailed = 0 WHERE name = ? AND role = ? AND begin = ?", name, role, begin);
    MailUnclaimed();
  }
  const Line* line = Find(name);
  // Announced only if the begin was the one step just taken, so not for a run that is over
  // already, and not if the server comes back more than 300 s late. The text is sent without its
  // first three letters: "ID_Race" becomes "Race".
  if (line && line->Is("ring") && called == 0 && next == 1 && begin > Clock::UnixTime() - kNews &&
      line->text.starts_with("ID_"))
    lobby_.ForAll([rank = line->rank, text = line->text.substr(3)](const Player& player) {
      if (rank <= player.Level())  // the others wouldn't find it
        player.Send(
            PROTO_CHAT::TSM_CHAT_SYSTEM_ROLLINGBULLETIN{.TemplateID = kBegun, .ParamList = {text}, .RoleID = ""});
    });
  const auto tellOfEnd = [this, name](const Player& player) {
    // Stays silent while another run of the same event is shown to this player, as the message
    // names only the event and would remove that one too.
    if (const Line* ended = Find(name); ended && ended->id && !ShownTo(player, *ended))
      player.Send(PROTO_ACTIVITY::TSM_ACTIVITY_EXPIRED{.activity_id = {ended->id}});
  };
  // A run of one player concerns nobody else. If they are offline, there is nothing to send: the
  // row is up to date.
  if (role) {
    const auto player = lobby_.Online(role);
    if (player && next == 3) tellOfEnd(*player);
    if (player) Send(*player);
    return;
  }
  if (next == 3) lobby_.ForAll(tellOfEnd);
  Changed();
}

// ---- cheats

void Activities::Put(std::string_view name, const Run& run) {
  const std::int64_t now = Clock::UnixTime();
  // Makes room for the new run. Others that haven't begun are deleted without a trace, while those
  // that have are cut off now, so that the turn below still calls their last steps.
  lobby_.db.Run("DELETE FROM activity_run WHERE name = ? AND role = 0 AND begin <> ? AND told = 0", name, run.begin);
  lobby_.db.Run(
      "UPDATE activity_run SET end = MIN(end, ?), show_end = ? WHERE name = ? AND role = 0 AND begin <> ? AND show_end "
      "> ?",
      now, now, name, run.begin, now);
  lobby_.db.Run(
      "INSERT INTO activity_run (name, role, begin, shown, end, show_end, param, ring) VALUES (?, 0, ?, ?, ?, ?, ?, "
      "'') "
      "ON CONFLICT DO UPDATE SET shown = excluded.shown, end = excluded.end, show_end = excluded.show_end",
      name, run.begin, run.shown, run.end, run.showEnd, run.param);
  // Lets the steps begin at once. Changed follows in any case, because Turn reports only what it
  // has altered itself.
  Turn();
  Changed();
}

// Starts the event and all that go directly with it for the same time, whatever duration their
// lines give. A `param` of 0 stands for the first parameter of each line. Returns false if the
// calendar has no such name.
bool Activities::Start(std::string_view name, std::int64_t seconds, int param) {
  Read();
  if (!Find(name)) return false;
  const std::int64_t now = Clock::UnixTime();
  for (const Line& line : std::vector(lines_))  // a copy: `Put` reads the lines again
    if (line.name == name || line.GoesWith(name))
      Put(line.name, {.shown = now,
                      .begin = now,
                      .end = now + seconds,
                      .showEnd = now + seconds,
                      .param = param || line.params.empty() ? param : line.params[0]});
  return true;
}

}  // namespace localserver
