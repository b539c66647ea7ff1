#pragma once

#include "localserver/Server.h"
#include "localserver/battle/Battle.h"
#include "protocol/PROTO_ARENA_MAIN.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

namespace localserver {

// All battles of the server, in memory: when it starts, there is none. Players come to them by tickets, over the
// battles' port.
//
//   const std::string id = battles.Start(plan);
//   for (const SeatPlan& seat : plan.seats) Tell(seat.role, *battles.TicketOf(seat.role));
class Battles {
public:
  Battles(std::shared_ptr<IoLoop> loop, Server& server, std::uint32_t seed = 1);
  ~Battles();
  Battles(const Battles&) = delete;
  Battles& operator=(const Battles&) = delete;

  std::string Start(BattlePlan plan);  // its id

  // What a player needs to enter: they log in with the three. Each ticket makes the role's older one void.
  struct Ticket {
    std::string battle, role, code;
    bool used = false;  // by a spectator
  };
  std::optional<Ticket> TicketOf(const std::string& role);  // nothing unless they have a seat in a running battle

  // For 150/2, or 150/1 if they are called as all others are: they may watch how somebody fights. Nothing unless that
  // one does.
  std::optional<Ticket> WatchTicketOf(const std::string& role, const std::string& target);
  std::optional<Ticket> WatchedBy(
      const std::string& role);  // their ticket for the running battle that they were watching

  // Replaces a computer player with a player who joins late, of their camp if they have one; the battle continues.
  // Empty if there is none, or the battle is over.
  std::optional<Ticket> Join(const std::string& battle, const SeatPlan& unit);
  void Leave(const std::string& role);  // for good: their vehicle stays without player

  bool AnyRuns() const;
  Battle* Find(const std::string& battle);
  Battle* Of(const std::string& role);  // in which they have a seat

  // The battle is over for this player, called exactly once for each: bring them back to the lobby (16/14).
  std::function<void(const std::string& role, const std::string& battle)> released;

  // A battle has ended from which this seat's player had gone home, once they were out of it.
  std::function<void(Seat&)> settled;

  // The same for spectators.
  std::function<void(const std::string& role)> unwatched;

  // Simulated connection quality of a player; none: the server's options.
  std::function<BadNetworkOptions(const std::string& role)> lineOf;

private:
  struct Link;
  struct Running;
  void Login(Connection& connection, const PROTO_ARENA_MAIN::TCM_LOGIN& login);
  void Watch(Connection& connection, const PROTO_ARENA_MAIN::TCM_WATCH_WAR& wish);
  void Connect(Connection& connection, const std::shared_ptr<Running>& running, const std::string& role,
               const std::function<Seat&(Battle&, BattleClient&)>& enter);
  void SeeOff(const std::function<bool(const Link&)>& whom);
  void Turn(const std::string& battle);
  std::string NewCode();
  Ticket& NewTicket(const std::string& battle, const std::string& role);
  void Release(const std::string& role);
  void Forget(const Connection& connection);  // the player of this connection has left
  void ReleaseAll(const std::string& battle);

  const std::shared_ptr<IoLoop> loop_;
  Server& server_;
  std::map<std::string, std::shared_ptr<Running>> battles_;
  std::map<std::string, Ticket> tickets_;                         // by role
  std::map<std::pair<std::string, std::string>, Ticket> guests_;  // by battle and role: they may choose among several
  std::map<const Connection*, std::shared_ptr<Link>> links_;
  std::mt19937 random_;        // of the battles
  std::random_device secret_;  // of the tickets
  const std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
  std::uint64_t last_ = 0;
};

}  // namespace localserver
