#pragma once

#include "localserver/match/Sides.h"

#include <cstdint>
#include <optional>
#include <random>
#include <set>
#include <string>
#include <vector>

namespace localserver {

// Settings of a mode for the queue.
struct QueueMode {
  std::uint32_t id = 0;   // StdRoomMatchMode
  int seats = 10;         // maximum per side
  double wait = 3;        // seconds from the first player to the start
  double late = 90;       // seconds after the start in which players can still join
  bool ladder = false;    // starts as soon as it is full; players can't join later
  bool together = false;  // all players are on one side, against the computer
  std::vector<std::string> maps;
  std::vector<std::string> newcomerMaps;  // empty: all
};

// Decides which battles start, and which waiting units join a running one. It uses no clock, socket or database:
//
//   queue.Add({.id = "7", .mode = 1, .players = {ann, bob}}, now);  // a team is one unit, never split
//   for (const Queue::Start& start : queue.Step(now).starts) …
class Queue {
public:
  struct Start {
    int battle = 0;  // the queue's own number of the battle
    std::uint32_t mode = 0;
    std::string map;
    std::vector<MatchSeat> seats;  // both sides, camp 0 first
    bool newcomers = false;        // only newcomers take part
  };
  struct Join {
    int battle = 0;
    MatchUnit unit;
    int camp = 0;
  };
  struct Orders {
    std::vector<Start> starts;
    std::vector<Join> joins;
  };

  Queue(std::vector<QueueMode> modes, std::vector<MatchVehicle> vehicles, std::uint32_t seed);

  // False: the mode doesn't exist, the team is too large, or the unit is already waiting.
  bool Add(MatchUnit unit, double now);
  bool Remove(const std::string& unit);  // false: not in the queue, perhaps because its battle has begun
  bool Waits(const std::string& unit) const;
  bool Empty() const { return waiting_.empty(); }

  // `othersMayCome` = false shortens the wait, since no other player is free. `most`: battles that begin, and units
  // that join others; the rest has to wait for the next step.
  Orders Step(double now, bool othersMayCome = true, std::size_t most = SIZE_MAX);

  // A player has left permanently: a computer player continues, and the player isn't sent there again. Without players
  // the battle is over.
  void Left(int battle, const std::string& role);
  void Over(int battle);
  void NeedRank(int battle, int rank);  // players below this rank can't join the battle late
  void NeedSide(int battle, int camp);  // players who join late must be on this side

private:
  struct Waiting {
    MatchUnit unit;
    double since = 0;
  };
  struct Running {
    int number = 0;
    const QueueMode* mode = nullptr;
    double begin = 0;
    bool newcomers = false;
    std::vector<MatchSeat> seats;
    int leastRank = 0;
    std::optional<int> camp{};
    std::set<std::string> left{};
  };
  const QueueMode* Find(std::uint32_t mode) const;
  bool Enter(const Waiting& waiting, double now, Orders& orders);
  void Gather(const QueueMode& mode, double wait, double now, std::size_t most, Orders& orders);
  Start Begin(const QueueMode& mode, std::vector<MatchUnit> units, double now);
  const std::string& MapOf(const std::vector<std::string>& maps);

  const std::vector<QueueMode> modes_;
  const std::vector<MatchVehicle> vehicles_;
  std::vector<Waiting> waiting_;  // in order of arrival
  std::vector<Running> running_;
  std::mt19937 random_;
  std::string lastMap_;
  std::set<std::string> came_;  // maps that wait until the others of their mode have come
  int last_ = 0;
};

}  // namespace localserver
