#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_TASKCOND.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

struct StdTaskComplete;

namespace localserver {

// How far players have come with what tasks ask for: rows of StdTaskComplete. Battles of every mode count, except in
// rooms and test drives, and only for who has fought.
//
//   TaskCounts& counts = lobby.Part<TaskCounts>();
//   counts.Add({.open = [](const Player& player) { return TasksOf(player); },  // {.name = "study 7", .condition = 31,
//   …}
//               .moved = [](Player& player, BattleResult::Of*) { Tell(player); }});
//   counts.Of(player, task);                                       // for the record's `progressval`
//   counts.Did(player, PROTO_TASKCOND::ETaskCondType_Painting);   // what battles can't know
class TaskCounts {
public:
  explicit TaskCounts(Lobby& lobby);

  struct Task {
    std::string name;           // his alone: no other task of his has it with the same condition
    int condition = 0;          // StdTaskComplete
    std::uint32_t vehicle = 0;  // counts only what he does with it; 0: with any
    Period period = Period::Ever;
  };
  struct Tasks {
    std::function<std::vector<Task>(const Player& player)> open;  // those that run now
    // Some of them have come nearer. What they bring from a battle may be written into its report; null: it was no
    // battle.
    std::function<void(Player& player, BattleResult::Of* battle)> moved;
  };
  void Add(Tasks tasks) { tasks_.push_back(std::move(tasks)); }

  // What he has done since the task began, and never more than it asks for.
  std::int64_t Of(const Player& player, const Task& task) const;
  bool Done(const Player& player, const Task& task) const;
  void Forget(const Player& player, const Task& task) const;  // it begins again

  // The same in all his time here, also before anybody thought of the task.
  std::int64_t Ever(const Player& player, const StdTaskComplete& condition) const;

  // He has done something outside of battles. `about` is what the condition may ask for in ConditionP3, such as a
  // vehicle.
  void Did(Player& player, PROTO_TASKCOND::ETaskCondType what, std::int64_t count = 1, std::uint32_t about = 0);

  // What isn't done but reached, such as a rank: it is asked for each time.
  using State = std::function<std::int64_t(const Player& player, const StdTaskComplete& condition)>;
  void Knows(PROTO_TASKCOND::ETaskCondType what, State state) { states_[what] = std::move(state); }

  void Count(BattleResult& result);  // a battle has ended

private:
  using Amount = std::function<std::int64_t(const StdTaskComplete& condition)>;
  void Advance(Player& player, const Amount& amount, std::uint32_t vehicle, BattleResult::Of* battle);

  Lobby& lobby_;
  std::vector<Tasks> tasks_;
  std::map<int, State> states_;
};

}  // namespace localserver
