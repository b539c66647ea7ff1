#pragma once

#include "base/RateLimit.h"
#include "localserver/Server.h"
#include "localserver/battle/Battle.h"
#include "protocol/PROTO_ARENA_MAIN.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>

namespace localserver {

// All running battles of the server, which are kept in memory only. Players enter them over the battles' port with a
// ticket.
//
//   const std::string id = battles.Start(plan);
//   for (const SeatPlan& seat : plan.seats) Send(seat.role, *battles.TicketOf(seat.role));
class Battles {
public:
  Battles(std::shared_ptr<IoLoop> loop, Server& server, std::uint32_t seed = 1);  // as in World::Options
  ~Battles();
  Battles(const Battles&) = delete;
  Battles& operator=(const Battles&) = delete;

  std::string Start(BattlePlan plan);  // its id

  // The login data for a battle. A new ticket invalidates the role's previous one.
  struct Ticket {
    std::string battle, role, code;
    // Of a spectator: whether it was used, and the players whom they may watch. In custom rooms they may watch all.
    bool used = false;
    std::set<std::string> targets{};
  };
  std::optional<Ticket> TicketOf(const std::string& role);  // nothing unless the player has a seat in a running battle

  // A spectator's ticket for the battle of `target`. Nothing unless the target has a seat in a running battle.
  std::optional<Ticket> WatchTicketOf(const std::string& role, const std::string& target);
  // The ticket of a spectator for the running battle that they have watched.
  std::optional<Ticket> WatchedBy(const std::string& role);

  // Replaces a computer player with a player who joins late, on the same side if `unit` has one. Nothing if there is no
  // computer player, or the battle is over.
  std::optional<Ticket> Join(const std::string& battle, const SeatPlan& unit);
  void Leave(const std::string& role);  // permanently: a computer player takes over

  Battle* Find(const std::string& battle);
  Battle* Of(const std::string& role);  // in which the player has a seat; null: none

  // The battle is over for this player: return them to the lobby (16/14). Called exactly once for each player.
  std::function<void(const std::string& role, const std::string& battle)> released;

  // A battle has ended whose player had left it before: the seat contains their result.
  std::function<void(Seat&)> settled;

  // A spectator enters a battle.
  std::function<void(const std::string& role)> watched;

  // The battle is over for a spectator.
  std::function<void(const std::string& role)> unwatched;

  // Simulated connection quality of a player; none: the server's options.
  std::function<BadNetworkOptions(const std::string& role)> lineOf;

private:
  struct Link;
  struct Running;
  void Login(Connection& connection, const PROTO_ARENA_MAIN::TCM_LOGIN& login);
  void Watch(Connection& connection, const PROTO_ARENA_MAIN::TCM_WATCH_WAR& request);
  static const Seat* TargetOf(Battle& battle, const Ticket& ticket, const std::string& wanted);
  void Connect(Connection& connection, const std::shared_ptr<Running>& running, const std::string& role,
               const std::function<Seat&(Battle&, BattleClient&)>& enter);
  void DisconnectLater(const std::function<bool(const Link&)>& leaves);
  void Turn(const std::string& battle);
  std::string NewCode();
  Ticket& NewTicket(const std::string& battle, const std::string& role);
  void Release(const std::string& role);
  void Forget(const Connection& connection);  // the connection has ended
  void ReleaseAll(const std::string& battle);

  const std::shared_ptr<IoLoop> loop_;
  Server& server_;
  std::map<std::string, std::shared_ptr<Running>> battles_;
  std::map<std::string, Ticket> tickets_;                         // by role
  std::map<std::pair<std::string, std::string>, Ticket> guests_;  // by battle and role: a spectator can have several
  std::map<const Connection*, std::shared_ptr<Link>> links_;
  const std::uint32_t seed_;
  std::mt19937 random_;        // for the battles' seeds
  std::random_device secret_;  // for the tickets' codes
  const std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
  std::uint64_t last_ = 0;
  const std::shared_ptr<Punctuality> punctuality_ = std::make_shared<Punctuality>();
  RateLimits<std::string> entries_{10, 0.5};  // each makes all clients of the battle change who computes what
};

}  // namespace localserver
