/*
 * Runs the players' requests, logins and changes of day on one database. Receive gives logins to
 * Login and the rest to Serve, which settles the day and then dispatches to a feature's handler
 * inside Run. Run makes one transaction of the work and holds messages back until the commit, so
 * that clients hear only of what is stored. A visit goes from Login through Enter to Left, and the
 * features' steps on that way run in Each, where one that fails doesn't spoil the others. The
 * launcher's HTTP requests use the same transactions.
 */
#include "localserver/lobby/Lobby.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "base/HostAndPort.h"
#include "localserver/World.h"
#include "localserver/battle/Fights.h"
#include "localserver/http/Json.h"
#include "localserver/lobby/Accounts.h"
#include "localserver/lobby/Midnight.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROLE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/access.h"
#include "protocol/codec.h"
#include "protocol/refusals.h"
#include "protocol/tables.h"
#include "rules/economy/ItemKind.h"
#include "rules/lobby/Errors.h"

#include <algorithm>
#include <chrono>
#include <string_view>
#include <variant>

using namespace PROTO_CMD_TYPE;
using namespace PROTO_ROOM_MAIN;

namespace localserver {
namespace {

constexpr const char* kToday = "today";  // a counter that has the value of `Day`

// The field in which chat lines have their number, and their refusals that of the refused line. 0: there is none.
int LineField(const proto::Record& type) {
  const auto found =
      std::ranges::find(type.fields, std::string_view("Number"), [](const proto::Field& one) { return one.name; });
  return found == std::ranges::end(type.fields) ? 0 : found->number;
}

// The number of a chat line, with which the game finds it again; 0 for all other requests.
std::uint32_t LineIn(const MessageObject& request) {
  const auto* row = proto::FindCommand(proto::Sender::Client, {request.CmdType, request.Cmd});
  const void* record = row && row->record ? request.Obj.Record(row->record) : nullptr;
  if (!record) return 0;
  const proto::Value number = proto::GetValue({row->record, const_cast<void*>(record)}, LineField(*row->record));
  // A field of another type counts as no line number.
  return std::holds_alternative<std::uint32_t>(number) ? std::get<std::uint32_t>(number) : 0;
}

// The code goes into the record's first field, so every record that RefusalOf can return must
// begin with it.
MessageObject Refusal(const MessageObject& request, std::uint32_t code) {
  const proto::Command& row = proto::RefusalOf(request.CmdType);
  const std::shared_ptr<void> record = proto::MakeRecord(*row.record);
  proto::SetValue({row.record, record.get()}, code, row.record->fields[0].number);
  if (const std::uint32_t line = LineIn(request))
    proto::SetValue({row.record, record.get()}, line, LineField(*row.record));
  return MessageObject::New(row.type, row.command, Param(record, row.record));
}

}  // namespace

// Seed 0 means none: the random device then gives the first one.
Lobby::Lobby(World& owner, Database& database, std::shared_ptr<IoLoop> loop, std::uint32_t seed)
    : world(owner), db(database), Random(seed ? seed : std::random_device()()), schedule(*this, std::move(loop)) {
  // The last step may run only once: afterwards 3001 to 3005 are medals, and a second run would
  // turn them into crates.
  Tables("roles",
         {"CREATE TABLE role (id INTEGER PRIMARY KEY, name TEXT UNIQUE COLLATE NOCASE, level INTEGER DEFAULT 1, "
          "created INTEGER, "
          "day INTEGER);"
          "CREATE TABLE money (role INTEGER, currency INTEGER, amount INTEGER, PRIMARY KEY (role, currency)) WITHOUT "
          "ROWID;"
          "CREATE TABLE item (id INTEGER PRIMARY KEY AUTOINCREMENT, role INTEGER, item INTEGER, count INTEGER, "
          "due INTEGER DEFAULT 0);"
          "CREATE INDEX item_of_role ON item (role, item);"
          "CREATE TABLE tally (role INTEGER, name TEXT, period INTEGER, count INTEGER, PRIMARY KEY (role, name)) "
          "WITHOUT ROWID",
          "CREATE INDEX item_due ON item (due) WHERE due > 0",
          // Crates got new ids, since medals now use 3001 to 3005.
          "UPDATE item SET item = item + 100 WHERE item BETWEEN 3001 AND 3005"});
}

Lobby::~Lobby() {
  while (!madeParts_.empty()) madeParts_.pop_back();  // later ones may use earlier ones
}

// The stored counter tells on which day the server last worked, so a day that began while it was
// down is noticed as a new one.
void Lobby::Start() {
  day_ = Tally(kToday, Period::Ever);
  Tick();
}

// ---- requests

Lobby::Command Lobby::CommandOf(const proto::Record& type) {
  if (!type.cmdType) throw std::logic_error(std::string(type.name) + " has no row in protocol/schema/commands.tsv");
  return {type.cmdType, type.cmd};
}

void Lobby::Handle(Command command, Handler handler, Who who) {
  if (!handlers_.emplace(command, Handling{std::move(handler), who}).second)
    throw std::logic_error(Format("two features handle {0}/{1}", int(command.first), int(command.second)));
}

// A call within a running one joins the outer transaction: its exception passes through, and the
// outermost Run rolls back everything. Commit and rollback happen only there.
void Lobby::Run(const std::function<void()>& work) {
  if (running_) return work();
  // Players see some of the numbers, such as in proposed names, and could compute the next ones from them.
  if (!world.options.seed) Random.seed(std::random_device()());
  running_ = true;
  try {
    db.Execute("BEGIN");
    work();
    db.Execute("COMMIT");
  } catch (...) {
    running_ = false;
    // Quietly doesn't restore this when an exception passes through it, and the player would get
    // no more messages.
    quiet_ = 0;
    // These would tell of changes that are now undone.
    sent_.clear();
    whenReceived_.clear();
    forAll_.clear();
    // Guarded, so that a failing rollback neither replaces the first exception nor keeps the undo
    // functions from running.
    Guard("localserver::Lobby", [this] { db.Rollback(); });
    Undo(0);
    throw;
  }
  // Cleared before Flush, so that whatever is posted from here on goes out at once instead of
  // waiting for another commit.
  running_ = false;
  undos_.clear();
  Flush();
}

// Reverses what the database can't roll back, from the given entry to the end, oldest first. The
// entries leave the list before they run, and each is guarded, so that one failure doesn't stop
// the rest.
void Lobby::Undo(std::size_t from) {
  const auto first = undos_.begin() + std::ptrdiff_t(from);
  const std::vector<std::function<void()>> undos(first, undos_.end());
  undos_.erase(first, undos_.end());
  for (const auto& undo : undos) Guard("localserver::Lobby", undo);
}

// False means that the work failed and was rolled back. Inside a running transaction nothing is
// caught here: the exception must reach the outer Run, or half of the work would be committed.
bool Lobby::Do(std::string_view name, const std::function<void()>& work) {
  if (running_) return work(), true;
  return Guard(name, [&] { Run(work); });
}

// Each list is emptied before its loop, since the calls may add new entries. Messages go first, so
// that work which waits for their receipt comes after them. What was meant for a closed connection
// is dropped.
void Lobby::Flush() {
  for (const auto& [to, message] : std::exchange(sent_, {}))
    if (const auto connection = to.lock()) connection->Send(message);
  for (auto& [by, work] : std::exchange(whenReceived_, {}))
    if (const auto connection = by.lock())
      connection->WhenReceived(schedule.WhileOpen([this, work = std::move(work)] { Do("received", work); }));
  for (const PlayerStep& work : std::exchange(forAll_, {})) schedule.ForOnline(work);
}

void Lobby::WhenReceived(RoleId role, std::function<void()> work) {
  whenReceived_.emplace_back(ConnectionOf(role), std::move(work));
  if (!running_) Flush();
}

// A visit is enough, even before the player has entered: the loading screen needs its data too.
// For players who are away nothing is kept, and for the one whom Quietly handles nothing is sent.
void Lobby::Post(RoleId to, MessageObject message) {
  const auto visit = visits_.find(to);
  if (visit == visits_.end() || to == quiet_) return;
  sent_.emplace_back(visit->second.connection, std::move(message));
  if (!running_) Flush();
}

// ---- players

std::optional<Player> Lobby::Online(RoleId role) {
  // A player who has logged in isn't online yet; that begins at the end of Enter.
  const auto visit = visits_.find(role);
  if (visit == visits_.end() || !visit->second.entered) return std::nullopt;
  return Player(*this, role);
}

std::int64_t Lobby::LoginOf(RoleId role) const {
  const auto visit = visits_.find(role);
  return visit == visits_.end() ? 0 : visit->second.since;
}

std::vector<Player> Lobby::Online() {
  std::vector<Player> players;
  for (const auto& [role, visit] : visits_)
    if (visit.entered) players.emplace_back(*this, role);
  return players;
}

// Wrapped in Each, so that a failure for one player is undone for that player alone. It starts
// after the commit.
void Lobby::ForAll(PlayerStep work) {
  forAll_.push_back([this, steps = std::vector{std::move(work)}](Player& player) { Each(player, steps); });
  if (!running_) Flush();
}

// Without a player the message is the server's own, which has a bar of its own. In row 0 the first gap is the whole
// text.
void Lobby::Bulletin(std::uint32_t notice, std::vector<std::string> gaps, RoleId about) {
  // Generic, since the two kinds of bulletin are different records with the same three fields.
  const auto send = [this, notice, gaps = std::move(gaps), about](auto line) {
    line.TemplateID = notice;
    line.ParamList.assign(gaps.begin(), gaps.end());
    line.RoleID = about ? std::to_string(about) : "";
    ForAll([line](const Player& player) { player.Send(line); });
  };
  if (about)  // whoever buys hundreds of draws a second wins as often
    schedule.TellOthers("news about " + std::to_string(about), [=] { send(PROTO_CHAT::TSM_CHAT_ROLLINGBULLETIN{}); });
  else
    send(PROTO_CHAT::TSM_CHAT_SYSTEM_ROLLINGBULLETIN{});
}

// Before a login, a connection's other messages are dropped without an answer.
void Lobby::Receive(Connection& connection, const MessageObject& message) {
  if (message.Is(CMD_TYPE_ROOM_MAIN, CM_LOGIN)) return Login(connection, message);
  if (const auto visitor = visitors_.find(&connection); visitor != visitors_.end()) Serve(visitor->second, message);
}

Lobby::Outcome Lobby::Serve(RoleId role, const MessageObject& message) {
  // What belongs to yesterday must be settled before anything is stored under the new day.
  TurnDay();
  schedule.CatchUp(role);
  Outcome outcome;
  Guard(Format("request {0}/{1}", message.CmdType, message.Cmd), [&] {
    try {
      // A failing Run discards all waiting messages, so the refusals below are posted outside it.
      Run([&] { Dispatch(role, message); });
      outcome.granted = true;
    } catch (const Refused& refused) {
      outcome.refusal = refused.code;
      Post(role, Refusal(message, refused.code));
    } catch (...) {  // the player's buttons wait for an answer
      // Without their data, such as on a full disk, players would stay on the loading screen. This error logs them out.
      // Those who are driving ask again after the battle.
      constexpr std::uint32_t kNoData = 1;
      const Seat* const seat = Part<Fights>().SeatOf(Player(*this, role));
      const bool waits = message.Is(CMD_TYPE_ROOM_MAIN, CM_READY) && !(seat && seat->Present());
      outcome.refusal = waits ? kNoData : std::uint32_t(eRoom_Failed);
      Post(role, Refusal(message, outcome.refusal));
      // The outcome is already set; Guard still has to see the error.
      throw;
    }
  });
  return outcome;
}

void Lobby::Dispatch(RoleId role, const MessageObject& message) {
  Player player(*this, role);
  if (message.Is(CMD_TYPE_ROOM_MAIN, CM_READY)) {
    // The first request after a login always passes, as `entered` is still false. Repeated ones
    // count against the limit and get no answer beyond it.
    if (visits_[role].entered && !entries_.Take(role, Clock::Now())) return;  // games ask once after each login
    // The name is empty until CreateRole has stored the row.
    if (!player.Name().empty()) return Enter(player);
    // No SM_DATA_END: it would open the lobby over the naming screen.
    player.Send(CMD_TYPE_ROOM_MAIN, SM_DATA_BEGIN);
    return player.Send(CMD_TYPE_ROLE, PROTO_ROLE::SM_NO_ROLE);
  }
  const Command command{std::uint8_t(message.CmdType), std::uint8_t(message.Cmd)};
  const auto handling = handlers_.find(command);
  if (handling == handlers_.end()) {
    // The set lets each unknown command be reported once, not with every message.
    if (unknown_.insert(command).second)
      ReportException("localserver", Format("no feature handles {0}/{1}", message.CmdType, message.Cmd));
  } else if (visits_[role].entered || handling->second.who == Who::Anybody) {
    // Until the player has entered, only handlers for Who::Anybody get here; other requests are
    // dropped.
    handling->second.handler(player, message);
  }
}

// The order matters. The connection's former visit ends first, and the role's visit on another
// connection is kicked before the new one is stored, since Kick would otherwise end the new one.
void Lobby::Login(Connection& connection, const MessageObject& message) {
  Left(connection);
  connection.Known(false);
  Accounts& accounts = Part<Accounts>();
  std::optional<Accounts::LoginData> login;
  // On a failure `login` stays empty, which gets the same answer as a request that can't be read.
  if (const auto request = message.Rec<TCM_LOGIN>())
    Do("login", [&] { login = accounts.OfLoginData(request->login_data); });
  if (!login) return connection.Send(TSM_LOGIN{.Error = EInsideLoginError_StatusError});
  const RoleId role = login->account;
  if (accounts.BannedUntil(role))
    return connection.Send(TSM_REFUSED_LOGIN{.RefuseLoginReason = ERefuseLoginReason_Locked});
  // Checked before the kick, so that an attempt over the limit doesn't throw out the connection
  // that the role has now.
  if (!entries_.Take(role, Clock::Now())) return;  // the game tries again when nothing answers
  Kick(role, ERefuseLoginReason_Kick);
  Do("login", [&] { accounts.Enters(*login); });
  if (IsHostName(login->host)) connection.SetHost(login->host);
  connection.Known(true);
  // The key is the bare address, so Left must be called before the connection is destroyed. The
  // visit itself holds the connection only weakly.
  visitors_[&connection] = role;
  visits_[role] = {.connection = connection.weak_from_this(), .since = Clock::UnixTime()};
  connection.Send(TSM_LOGIN{.Error = EInsideLoginError_Sccess, .UserID = std::to_string(role)});
  connection.WhenReceived({});  // games follow the time in probes after one has agreed with their clock
  // Now, since entering takes long enough.
  schedule.Gradually([this, role] {
    // The player may have left or entered by now, or has no name yet. If this gets its turn first,
    // BeginDay in Enter finds the day already begun and returns at once.
    if (Player player(*this, role); visits_.contains(role) && !visits_[role].entered && !player.Name().empty())
      BeginDay(player);
    return false;
  });
}

// The connection stays open for a while: the client should get the reason, and not reconnect at once.
void Lobby::Kick(RoleId role, std::uint32_t reason) {
  const auto connection = ConnectionOf(role);
  if (!connection) return;
  connection->Send(TSM_REFUSED_LOGIN{.RefuseLoginReason = reason});
  End(role);
}

void Lobby::End(RoleId role) {
  const auto connection = ConnectionOf(role);
  if (!connection) return;
  connection->Known(false);
  Left(*connection);
}

// The visit ends first, so that the steps for leaving still find the role's data. A role without a
// name has no row, and nothing to delete.
void Lobby::Delete(RoleId role) {
  End(role);
  Player player(*this, role);
  if (!player.Name().empty()) Quietly(player, delete_);
}

// A second call for the same connection does nothing, since its entry in visitors_ is gone.
void Lobby::Left(Connection& connection) {
  const auto visitor = visitors_.find(&connection);
  if (visitor == visitors_.end()) return;
  Player player(*this, visitor->second);
  // Read before the erase: afterwards the brackets would create an empty visit.
  const bool entered = visits_[player.role].entered;
  visits_.erase(player.role);
  visitors_.erase(visitor);
  schedule.Forget(player.role);
  // These steps run after the visit has gone: Online no longer has the player, and messages to
  // them are dropped.
  if (entered) Do("leaving", [&] { Each(player, leave_); });
}

// Games can also ask again from within the lobby. Clearing `entered` makes the player count as
// away until all data is sent, so BeginDay works quietly and nothing for online players gets in
// between.
void Lobby::Enter(Player& player) {
  visits_[player.role].entered = false;
  schedule.Forget(player.role);
  BeginDay(player);
  // Quietly, since the data that follows already contains what these steps change.
  Quietly(player, beforeEnter_);
  player.Send(CMD_TYPE_ROOM_MAIN, SM_DATA_BEGIN);
  for (const auto& [turn, steps] : enter_) Each(player, steps);
  player.Send(CMD_TYPE_ROOM_MAIN, SM_DATA_END);
  visits_[player.role].entered = true;
  Each(player, entered_);
}

void Lobby::CreateRole(Player& player, const std::string& name) {
  // Day 0 differs from any present day, so the first BeginDay takes it as a new one.
  db.Run("INSERT INTO role (id, name, created, day) VALUES (?, ?, ?, 0)", player.role, name, Clock::UnixTime());
  Quietly(player, newRole_);
}

// Gives every step a savepoint. When one throws, the database and the lists go back to where they
// were before it, and the next step still runs: if 3 messages waited and the step added 2, the
// list is cut to 3 again.
void Lobby::Each(Player& player, const std::vector<PlayerStep>& steps) {
  const auto shorten = [](auto& list, std::size_t size) {
    list.erase(list.begin() + std::ptrdiff_t(std::min(size, list.size())), list.end());
  };
  for (const PlayerStep& step : steps) {
    const std::size_t sent = sent_.size(), received = whenReceived_.size(), forAll = forAll_.size(),
                      undos = undos_.size();
    db.Run("SAVEPOINT step");
    if (!Guard("a player's step into, through or out of the lobby", [&] { step(player); })) {
      db.Run("ROLLBACK TO step");
      shorten(sent_, sent);
      shorten(whenReceived_, received);
      shorten(forAll_, forAll);
      Undo(undos);
    }
    // Also needed after a failure, since ROLLBACK TO leaves the savepoint itself open.
    db.Run("RELEASE step");
  }
}

// Post drops messages to this player meanwhile, while others still get theirs. The former value is
// put back, so that calls can be nested.
void Lobby::Quietly(const Player& of, const std::vector<PlayerStep>& steps) {
  Player player = of;
  const RoleId before = std::exchange(quiet_, player.role);
  Each(player, steps);
  quiet_ = before;
}

const Lobby::Kind* Lobby::KindOf(const StdItem* item) const {
  const auto kind = TurnsInto(item) ? goods_.find(std::uint32_t(item->item_to_param1)) : goods_.end();
  return kind == goods_.end() ? nullptr : &kind->second;
}
const Lobby::Kind* Lobby::BecomesAtOnce(const StdItem* item) const {
  return item && !item->can_use ? KindOf(item) : nullptr;
}

const Lobby::CheatWork* Lobby::FindCheat(std::string_view name) const {
  const auto cheat = cheats_.find(name);
  return cheat == cheats_.end() ? nullptr : &cheat->second;
}

std::shared_ptr<Connection> Lobby::ConnectionOf(RoleId role) const {
  const auto visit = visits_.find(role);
  return visit == visits_.end() ? nullptr : visit->second.connection.lock();
}
std::string Lobby::HostFor(RoleId role) const {
  const auto connection = ConnectionOf(role);
  return connection ? connection->Host() : "127.0.0.1";
}
std::string Lobby::WebAddress(RoleId role) const {
  return Format("http://{0}:{1}", HostForUrl(HostFor(role)), world.LauncherPort());
}
// Names must match exactly. Others may cheat only with machineCheats, and only over a connection
// from the server's own machine.
bool Lobby::MayCheat(const Player& player) const {
  const std::set<std::string>& named = world.options.cheats;
  if (named.contains("*") || named.contains(player.Name())) return true;
  const auto connection = ConnectionOf(player.role);
  return world.options.machineCheats && connection && connection->FromSameMachine();
}
std::string Lobby::NetworkOf(RoleId role) const {
  const auto connection = ConnectionOf(role);
  return connection ? connection->Network() : "";
}

// ---- days

namespace {
// Counts days from 1 January 1970 by the local calendar, not by UTC: local 2 January 1970 is 1.
// The additions are there because std::tm counts years from 1900 and months from 0.
std::int64_t DayOf(std::int64_t time) {
  const std::tm date = Clock::LocalDate(time);
  const auto day = std::chrono::year(date.tm_year + 1900) / (date.tm_mon + 1) / date.tm_mday;
  return std::chrono::sys_days(day).time_since_epoch().count();
}
}  // namespace

// When the system's clock is set back a little, the day doesn't begin again: what was counted for it would be lost. If
// the clock was ahead by more, everybody would wait too long for the next day.
std::int64_t Lobby::Day() const {
  // With day_ at 100, a clock that shows day 98 or 99 still gives 100, but day 97 is taken as it
  // is. While EndDays settles a day, that day is the answer.
  constexpr std::int64_t kMostAhead = 2;
  if (endedDay_) return *endedDay_;
  const std::int64_t day = DayOf(Clock::UnixTime());
  return day < day_ && day_ <= day + kMostAhead ? day_ : day;
}
// Weeks change on Mondays: Sunday, day 3, is in week 0, and Monday, day 4, in week 1.
std::int64_t Lobby::Week() const { return (Day() + 3) / 7; }  // 1970 began on a Thursday
// Stays within the day that Day gives: the last second of a day that is being settled, or the
// first of a day that is kept although the clock went back.
std::int64_t Lobby::Time() const {
  const std::int64_t now = Clock::UnixTime(), day = DayOf(now);
  if (endedDay_) return Midnight(int(*endedDay_ + 1 - day), now) - 1;
  return Day() > day ? Midnight(int(Day() - day), now) : now;
}

// Counts the days being settled that something lasting until `due` still covers, and 0 at other
// times. With endedDay_ 100, nextDay_ 104 and `due` during day 101 these are min(104, 102) - 100 =
// 2. The - 1 keeps an end exactly at midnight from counting the day that begins there.
std::int64_t Lobby::PaidDays(std::int64_t due) const {
  const std::int64_t end = due > Clock::UnixTime() ? nextDay_ : std::min(nextDay_, DayOf(due - 1) + 1);
  return endedDay_ ? std::max<std::int64_t>(end - *endedDay_, 0) : 0;
}

void Lobby::BeginDay(Player& player) {
  // The update is also the test: it changes no row when the day has already begun for this role,
  // or when the role has none.
  if (!db.Run("UPDATE role SET day = ? WHERE id = ? AND day <> ?", Day(), player.role, Day())) return;
  EndDays(player);
  if (!Online(player.role)) return Quietly(player, newDay_);
  Each(player, newDay_);
}

// Several missed days are settled in one go, under the date of the first; the steps learn from
// PaidDays how many of them count.
void Lobby::EndDays(Player& player) {
  const std::int64_t today = Day();
  Counter open = player.Tally("day", Period::Ever);  // the first day that isn't settled
  const std::int64_t first = open;
  // While endedDay_ is set, a settlement is already running and must not start another.
  if (endedDay_ || first == today) return;
  open = today;
  if (!first || first > today) return;  // a new player; the clock was ahead
  nextDay_ = today;
  // The destructor clears endedDay_ even when an exception passes; otherwise Day and Time would
  // stay in the past for everybody.
  struct Ended {
    std::optional<std::int64_t>& day;
    ~Ended() { day.reset(); }
  } ended{endedDay_ = first};
  if (Online(player.role))
    Each(player, dayEnded_);
  else
    Quietly(player, dayEnded_);
}

// Until it is their turn, players are like those who are away.
void Lobby::TurnDay() {
  // Requests and Tick both come here; after the exchange, the later one finds the same day and
  // returns.
  const std::int64_t today = Day(), before = std::exchange(day_, today);
  if (before == today) return;
  if (Do("new day", [&] { Tally(kToday, Period::Ever) = today; }))
    schedule.ForOnline([this](Player& player) { BeginDay(player); });
  else
    day_ = before;  // on a full disk, the next request tries again
}

void Lobby::Tick() {
  // Looks once a second, and waits for kBehind after midnight. A request in that time turns the
  // day at once, through Serve.
  if (Clock::UnixTime() >= Midnight(0) + kBehind) TurnDay();
  schedule.At(Clock::Now() + 1, [this] { Tick(); });
}

// ---- the launcher's port

namespace {
HttpAnswer ErrorAnswer(const Refused& refused) {
  return JsonAnswer({{"error", refused.code}, {"message", refused.text}});
}
}  // namespace

// A path that matches as a whole wins, then the longest one that ends in "/" and begins the
// request's path: with "/" and "/a/", the request "/a/b" gets "/a/".
const Lobby::HttpPath* Lobby::FindHttp(const std::string& path) const {
  if (const auto whole = http_.find(path); whole != http_.end()) return &whole->second;
  const HttpPath* found = nullptr;
  for (const auto& [begin, below] : http_)  // the longest one comes last
    if (begin.ends_with('/') && path.starts_with(begin)) found = &below;
  return found;
}

std::size_t Lobby::LongestBody(const std::string& path) const {
  const HttpPath* found = FindHttp(path);
  return found ? found->longest : kUsualBody;
}

HttpAnswer Lobby::Answer(const HttpRequest& request) {
  const HttpPath* found = FindHttp(request.path);
  // This 500 remains when the handler fails with anything but Refused.
  HttpAnswer answer{.body = "{}", .status = 500};
  if (!found) return {.body = "{}", .status = 404};
  Guard("request " + request.path, [&] {
    try {
      HttpAnswer given;
      Run([&] { given = found->handler(request); });
      answer = std::move(given);  // only after the commit
    } catch (const Refused& refused) {
      answer = ErrorAnswer(refused);
    }
  });
  return answer;
}

}  // namespace localserver
