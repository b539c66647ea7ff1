#include "localserver/battle/Battles.h"

#include "base/Clock.h"
#include "base/Guard.h"
#include "localserver/battle/Score.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_CMD_TYPE.h"

#include <algorithm>
#include <utility>

namespace localserver {

using namespace PROTO_ARENA_MAIN;
using namespace PROTO_CMD_TYPE;

namespace {

constexpr double kWithoutPlayers = 120;       // seconds until a battle that waits for its players is given up
constexpr double kStoodStill = 60;            // s between two turns; in that time nobody could return
constexpr std::uint32_t kBattleGone = 10003;  // the game has a text for this error

}  // namespace

struct Battles::Running {
  Running(const std::string& id, BattlePlan plan, std::uint32_t seed) : battle(id, std::move(plan), seed) {}
  // The operators learn who plays with a modified game, and `tools/bad_line.py` whether honest ones are taken for one.
  ~Running() {
    if (const std::string doubts = battle.Doubts(); !doubts.empty())
      ReportException("refused in battle " + battle.id, doubts);
  }
  Battle battle;
  double lastPlayer = Clock::Now();  // when a player was last connected
  double turned = lastPlayer;        // when the battle was last stepped by Turn
};

// A player's connection. What is sent in one turn of the loop leaves in one write.
struct Battles::Link final : BattleClient, std::enable_shared_from_this<Link> {
  std::shared_ptr<IoLoop> loop;
  std::weak_ptr<Connection> connection;
  std::shared_ptr<Running> running;  // keeps the battle alive while the player is connected
  Seat* seat = nullptr;
  std::vector<std::uint8_t> waiting;

  void Send(std::span<const std::uint8_t> package) override {
    if (waiting.empty()) loop->Post([self = shared_from_this()] { self->Flush(); });
    waiting.insert(waiting.end(), package.begin(), package.end());
  }
  void Flush() {
    std::vector<std::uint8_t> bytes = std::move(waiting);
    waiting.clear();
    if (const auto to = connection.lock(); to && !bytes.empty()) to->SendPackages(bytes);
  }
  void Close() override {
    Flush();
    if (const auto to = connection.lock()) to->Close();
    const auto kept = shared_from_this();
    closed();
  }
  std::string Network() const override {
    const auto to = connection.lock();
    return to ? to->Network() : "";
  }
  std::function<void()> closed;
};

Battles::Battles(std::shared_ptr<IoLoop> loop, Server& server, std::uint32_t seed)
    : loop_(std::move(loop)), server_(server), seed_(seed), random_(seed) {
  server_.entered = [](Connection& connection) { connection.Send(CMD_TYPE_ARENA_MAIN, SM_ARENA_READY); };
  server_.left = [this](Connection& connection) { Forget(connection); };
  server_.On(CMD_TYPE_ARENA_MAIN, CM_LOGIN, [this](Connection& connection, const MessageObject& message) {
    if (const auto login = message.Rec<TCM_LOGIN>()) Login(connection, *login);
  });
  server_.On(CMD_TYPE_ARENA_MAIN, CM_WATCH_WAR, [this](Connection& connection, const MessageObject& message) {
    if (const auto request = message.Rec<TCM_WATCH_WAR>()) Watch(connection, *request);
  });
  server_.other = [this](Connection& connection, const MessageObject& message) {
    const auto link = links_.find(&connection);
    if (link == links_.end()) return;
    const std::shared_ptr<Link> from = link->second;  // a copy, since the battle may close the connection
    Battle& battle = from->running->battle;
    battle.Step(Clock::Now());
    battle.Receive(*from->seat, message, *from, connection.Length());
  };
}

Battles::~Battles() {
  *alive_ = false;
  server_.entered = server_.left = {};
  server_.other = {};
}

void Battles::Forget(const Connection& connection) {
  const auto link = links_.extract(&connection);
  if (link) link.mapped()->running->battle.Leave(*link.mapped()->seat, *link.mapped());
}

void Battles::Login(Connection& connection, const TCM_LOGIN& login) {
  if (const auto guest = guests_.find({login.battleid, login.roleid});
      guest != guests_.end() && guest->second.code == login.token)
    return Watch(connection,
                 {.battleid = login.battleid, .roleid = login.roleid, .friend_roleid = "", .token = login.token});
  const auto ticket = tickets_.find(login.roleid);
  const auto found = battles_.find(login.battleid);
  if (ticket == tickets_.end() || found == battles_.end() || ticket->second.battle != login.battleid ||
      ticket->second.code != login.token || links_.contains(&connection)) {
    connection.Send(TSM_LOGIN{.error = kBattleGone});
    Forget(connection);
    return connection.Close();
  }
  if (!entries_.Take(login.roleid, Clock::Now())) return connection.Close();  // games try again
  Seat& seat = *found->second->battle.SeatOf(login.roleid);
  Connect(connection, found->second, login.roleid, [&](Battle& battle, BattleClient& client) -> Seat& {
    seat.connection.steers = login.steers;
    battle.Enter(seat, client);
    return seat;
  });
}

// Whom a spectator watches: the player that they ask for, if they may. Others are on the side whose chat they get, too.
const Seat* Battles::TargetOf(Battle& battle, const Ticket& ticket, const std::string& wanted) {
  const bool any = battle.plan.matchMode == EMatchMode::EMatchModeCustom;
  const Seat* target = any || ticket.targets.contains(wanted) ? battle.SeatOf(wanted) : nullptr;
  if (!target) target = battle.Watched(ticket.role);
  for (const Seat& seat : battle.Seats())  // the owner of a room may be a spectator
    if (!target && !seat.role.empty() && (any || ticket.targets.contains(seat.role))) target = &seat;
  return target;
}

void Battles::Watch(Connection& connection, const TCM_WATCH_WAR& request) {
  const auto ticket = guests_.find({request.battleid, request.roleid});
  const auto found = battles_.find(request.battleid);
  const bool valid = ticket != guests_.end() && ticket->second.code == request.token && found != battles_.end() &&
                     !links_.contains(&connection);
  const Seat* target = valid ? TargetOf(found->second->battle, ticket->second, request.friend_roleid) : nullptr;
  if (!target) {
    connection.Send(TSM_WATCH_WAR{.error = kBattleGone});
    Forget(connection);
    return connection.Close();
  }
  ticket->second.used = true;
  if (watched) watched(request.roleid);
  Connect(connection, found->second, request.roleid,
          [&](Battle& battle, BattleClient& client) -> Seat& { return battle.Watch(request.roleid, *target, client); });
}

void Battles::Connect(Connection& connection, const std::shared_ptr<Running>& running, const std::string& role,
                      const std::function<Seat&(Battle&, BattleClient&)>& enter) {
  const auto link = std::make_shared<Link>();
  link->loop = loop_;
  link->connection = connection.shared_from_this();
  link->running = running;
  link->closed = [this, of = &connection] { links_.erase(of); };
  links_[&connection] = link;
  connection.Known(true);
  if (lineOf) connection.SetLine(lineOf(role));
  running->battle.Step(Clock::Now());
  link->seat = &enter(running->battle, *link);
}

// Players without a place in the battle disconnect by themselves, once they have seen why. This closes their connection
// a while later, since a modified client might stay and keep the battle alive.
void Battles::DisconnectLater(const std::function<bool(const Link&)>& leaves) {
  constexpr double kPatience = 60;  // s
  for (const auto& [connection, link] : links_)
    if (leaves(*link))
      loop_->At(Clock::Now() + kPatience, [this, alive = alive_, guest = link->connection] {
        const auto to = guest.lock();
        if (!to || !*alive) return;
        Forget(*to);
        to->Close();
      });
}

std::string Battles::Start(BattlePlan plan) {
  const std::string id = std::to_string(Clock::UnixTime()) + "-" + std::to_string(++last_);
  for (const SeatPlan& seat : plan.seats)
    if (!seat.role.empty()) Leave(seat.role);  // players can't be in two battles
  const auto running = std::make_shared<Running>(id, std::move(plan), seed_ ? std::uint32_t(random_()) : 0);
  battles_[id] = running;
  Battle& battle = running->battle;
  battle.punctuality = punctuality_;
  for (const Seat& seat : battle.Seats())
    if (!seat.role.empty()) NewTicket(id, seat.role);
  battle.quit = [this, id](Seat& seat) {
    if (!seat.Watches()) return Leave(seat.role);
    const auto guest = guests_.find({id, seat.role});  // not erased, since they may return
    if (guest != guests_.end() && std::exchange(guest->second.used, false) && unwatched) unwatched(seat.role);
  };
  // Released a little later, so that the players' battle connections get the end first.
  battle.finished = [this, id] {
    loop_->At(Clock::Now() + 0.2, [this, id, alive = alive_] {
      if (*alive) ReleaseAll(id);
    });
  };
  Turn(id);
  return id;
}

// Steps a battle in each of its frames, until it is over or given up and all players have disconnected.
void Battles::Turn(const std::string& id) {
  const auto found = battles_.find(id);
  if (found == battles_.end()) return;
  const std::shared_ptr<Running> running = found->second;
  Battle& battle = running->battle;
  const double now = Clock::Now(), since = now - std::exchange(running->turned, now);
  if (battle.Running() && since > kStoodStill) running->lastPlayer += since;
  Guard("localserver::Battles", [&] { battle.Step(now); });
  // Spectators don't keep a running battle going, since no game would drive its vehicles. When it is over, it waits for
  // all connections: those are its users besides `battles_` and this call.
  if (battle.Over() ? running.use_count() > 2 : !battle.Empty()) running->lastPlayer = now;
  const bool abandoned = std::ranges::all_of(battle.Seats(), [](const Seat& seat) { return seat.role.empty(); });
  if (now - running->lastPlayer > (battle.Over() || abandoned ? 1 : kWithoutPlayers)) {
    // Players who fought get their rewards, even if none of them came back to see the end.
    const bool earned = std::ranges::any_of(battle.Seats(), [](const Seat& seat) { return !seat.earns.empty(); });
    if (battle.Running() && earned && !battle.plan.endless)
      Guard("localserver::Battles", [&] { EndWithoutPlayers(battle); });
    ReleaseAll(id);
    std::erase_if(guests_, [&](const auto& one) { return one.second.battle == id; });
    battles_.erase(id);
    return;
  }
  loop_->At(battle.NextStep(), [this, id, alive = alive_] {
    if (*alive) Turn(id);
  });
}

std::string Battles::NewCode() {
  std::string code;
  for (int i = 0; i < 4; ++i) code += std::to_string(secret_());
  return code;
}

Battles::Ticket& Battles::NewTicket(const std::string& battle, const std::string& role) {
  for (auto& [key, guest] : guests_)
    if (key.second == role) guest.used = false;  // players who fight don't watch any more
  return tickets_[role] = {battle, role, NewCode()};
}

std::optional<Battles::Ticket> Battles::WatchTicketOf(const std::string& role, const std::string& target) {
  const Battle* battle = Of(target);
  if (!battle || battle->Over()) return {};
  Ticket& ticket = guests_[{battle->id, role}];  // one for the whole battle, and for returning to it
  if (ticket.code.empty()) ticket = {battle->id, role, NewCode()};
  ticket.targets.insert(target);
  return ticket;
}

std::optional<Battles::Ticket> Battles::WatchedBy(const std::string& role) {
  for (const auto& [key, ticket] : guests_)
    if (const Battle* battle = Find(key.first); key.second == role && ticket.used && battle && !battle->Over())
      return ticket;
  return {};
}

std::optional<Battles::Ticket> Battles::TicketOf(const std::string& role) {
  const auto known = tickets_.find(role);
  const Battle* battle = Of(role);
  if (!battle || battle->Over()) return {};
  return NewTicket(std::string(known->second.battle), role);
}

std::optional<Battles::Ticket> Battles::Join(const std::string& id, const SeatPlan& unit) {
  Battle* battle = Find(id);
  if (!battle || unit.role.empty()) return {};
  if (battle->SeatOf(unit.role)) return TicketOf(unit.role);
  if (!battle->Replace(unit)) return {};
  if (const auto before = tickets_.find(unit.role); before != tickets_.end()) Leave(unit.role);
  return NewTicket(id, unit.role);
}

void Battles::Leave(const std::string& role) {
  Battle* battle = Of(role);
  if (!battle) return;
  const std::string name = role;  // a copy, since the seat forgets it
  if (Seat* seat = battle->SeatOf(name)) {
    DisconnectLater([&](const Link& link) { return link.seat == seat; });
    battle->Dismiss(*seat);
  }
  Release(name);
}

void Battles::ReleaseAll(const std::string& battle) {
  DisconnectLater([&](const Link& link) { return link.running->battle.id == battle; });
  std::vector<std::string> roles;
  for (const auto& [role, ticket] : tickets_)
    if (ticket.battle == battle) roles.push_back(role);
  for (const std::string& role : roles) Release(role);
  if (Battle* fought = Find(battle); fought && fought->Over() && settled)
    for (Seat& seat : fought->Seats())
      if (seat.role.empty() && !seat.earns.empty() && !seat.sent.empty()) {
        settled(seat);
        seat.sent.clear();
      }
  for (const auto& [key, ticket] : std::map(guests_))  // includes disconnected spectators
    if (key.first == battle && guests_.erase(key) && ticket.used && unwatched) unwatched(key.second);
}

void Battles::Release(const std::string& role) {
  const auto ticket = tickets_.extract(role);
  if (ticket && released) released(ticket.mapped().role, ticket.mapped().battle);
}

Battle* Battles::Find(const std::string& battle) {
  const auto found = battles_.find(battle);
  return found == battles_.end() ? nullptr : &found->second->battle;
}
Battle* Battles::Of(const std::string& role) {
  const auto ticket = tickets_.find(role);
  return ticket == tickets_.end() ? nullptr : Find(ticket->second.battle);
}

}  // namespace localserver
