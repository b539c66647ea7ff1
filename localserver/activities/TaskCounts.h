#pragma once

#include "localserver/activities/TaskBook.h"
#include "localserver/battle/BattlePlan.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_TASKCOND.h"

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <map>
#include <string_view>
#include <vector>

struct StdTaskComplete;

namespace localserver {

// Counts what players do, for the conditions of tasks: rows of StdTaskComplete. Battles are counted automatically, in
// every mode except rooms and test drives, and only for players who have fought. Everything else is reported by its
// feature, with one line:
//
//   Did(player, PROTO_TASKCOND::ETaskCondType_Painting);                          // something was done
//   Knows(lobby, PROTO_TASKCOND::ETaskCondType_Friends, [](const Player& player, auto&) { return FriendsOf(player); });
//   Did(player, PROTO_TASKCOND::ETaskCondType_Friends);                           // that may have changed
//
// Tasks with rewards are a TaskBook.
class TaskCounts {
public:
  explicit TaskCounts(Lobby& lobby);

  // What a player has done since the role was created, even before any task asked for it.
  std::int64_t Ever(const Player& player, const StdTaskComplete& condition) const;

  // Called when some tasks of the book have progressed. Their results from a battle can be written into its report;
  // null: it wasn't a battle. Without a function players aren't notified.
  using Moved = std::function<void(Player& player, const std::vector<std::uint32_t>& tasks, BattleResult::Of* battle)>;
  void Follow(const TaskBook& book, Moved moved);
  void Finish(Player& player, std::string_view book) const;  // all tasks of the book; an empty name: of every book

  using What = PROTO_TASKCOND::ETaskCondType;
  void Did(const Player& player, What what, std::int64_t count, std::uint32_t about);
  using State = std::function<std::int64_t(const Player& player, const StdTaskComplete& condition)>;
  void Knows(What what, State state) { states_[what] = std::move(state); }
  bool IsState(const StdTaskComplete& condition) const;

  void Count(BattleResult& result);  // a battle has ended

private:
  friend struct TaskBook;
  Counter EverOf(const Player& player, const StdTaskComplete& condition) const;

  struct Followed {
    TaskBook book;
    Moved moved;
  };
  using Amount = std::function<std::int64_t(const StdTaskComplete& condition)>;
  struct Progress;
  using AllProgress = std::map<int, Progress>;  // by condition
  void Advance(const Player& player, const Amount& amount, std::uint32_t vehicle, BattleResult::Of* battle);
  AllProgress CountEver(const Player& player, const Amount& amount, bool inBattle) const;
  bool AdvanceTask(const Player& player, const TaskBook& book, const TaskBook::Task& task,
                   const AllProgress& progress) const;

  Lobby& lobby_;
  std::vector<Followed> books_;
  std::map<int, State> states_;
};

// A player has done something outside of battles. `about` is compared with ConditionP3, such as a vehicle.
inline void Did(const Player& player, TaskCounts::What what, std::int64_t count = 1, std::uint32_t about = 0) {
  player.lobby.Part<TaskCounts>().Did(player, what, count, about);
}

inline void Did(const Player& player, std::initializer_list<TaskCounts::What> all, std::int64_t count = 1,
                std::uint32_t about = 0) {
  for (const TaskCounts::What what : all) Did(player, what, count, about);
}

// For values such as a rank: a function that returns the current value. Also call `Did` when it has changed, so that
// the players' open tasks are updated.
inline void Knows(Lobby& lobby, TaskCounts::What what, TaskCounts::State state) {
  lobby.Part<TaskCounts>().Knows(what, std::move(state));
}

}  // namespace localserver
