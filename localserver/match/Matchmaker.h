#pragma once

#include "localserver/battle/Fights.h"
#include "localserver/match/Queue.h"

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

struct StdTeamMode;

namespace localserver {

// Leads players from the lobby into battles: they wait in the queue until it has a battle for them. Players enter as a
// unit, which stays together:
//
//   lobby.Part<Matchmaker>().Enter("7", row, {{player.role, 110024}});
//
// Each player gets 102/7, and then 102/10, or 102/9 after a cancellation.
class Matchmaker {
public:
  explicit Matchmaker(Lobby& lobby);

  struct Fighter {
    RoleId role = 0;
    std::uint32_t vehicle = 0;  // StdVehicle; 0: the player's first one
  };
  // Refuses with a ServerError if the unit can't enter the queue.
  void Enter(const std::string& unit, const StdTeamMode& mode, std::vector<Fighter> fighters);
  // A feature's check for units that enter its mode: it refuses the unit, or adds data for the queue to it.
  using Condition = std::function<void(const StdTeamMode& mode, const std::vector<Fighter>& fighters, MatchUnit& unit)>;
  void AddCondition(Condition ask) { conditions_.push_back(std::move(ask)); }
  bool Waits(const std::string& unit) const { return waiting_.contains(unit); }
  std::optional<std::string> UnitOf(RoleId role) const;  // the waiting unit that the player belongs to
  void Cancel(const std::string& unit);                  // a member has cancelled
  void Drop(const std::string& unit);                    // the same without a delay, after the unit has changed

  bool IsBusy(const Player& player) { return UnitOf(player.role) || fights_.IsFighting(player); }

  // The ServerError that keeps the player out of this mode: not enough fuel or credit, or a vehicle that is too weak or
  // too strong (0: they haven't chosen one yet). 0: none.
  static std::uint32_t LackFor(const Player& player, const StdTeamMode& mode, std::uint32_t vehicle);

  // Calls the player back into their running battle. False if there is none.
  bool Recall(const Player& player);

  // For tests: sets the rules of the player's next battle. Players can't choose any, so those who wait together share a
  // battle whatever was set; the first player's rules count.
  void SetNextRules(const Player& player, EBattleMode rules) { nextRules_[player.Uid()] = rules; }

  // A unit doesn't wait any more.
  void OnDone(std::function<void(const std::string& unit)> listener) { done_.push_back(std::move(listener)); }
  // A player has entered or left the queue.
  void OnMoved(std::function<void(RoleId role)> listener) { moved_.push_back(std::move(listener)); }

private:
  void ReadModes();
  Queue& Waiting();
  std::uint32_t QueueOf(const StdTeamMode& mode) const;
  void Step();
  void StepSoon();
  void Begin(const Queue::Start& start);
  int AddSeats(BattlePlan& plan, const Queue::Start& start);
  void TakeBack(const Queue::Orders& orders, const std::map<std::string, std::vector<Fighter>>& before);
  EBattleMode DrawRules(const Queue::Start& start, const BattleMap& map);
  void Join(const Queue::Join& join);
  void Call(const std::string& role, const std::string& unit, std::uint32_t queue);  // into its battle, from the queue
  std::vector<Fighter> Take(const std::string& unit);
  void Moved(const std::vector<Fighter>& fighters) const;
  std::int64_t FuelFor(std::uint32_t queue) const;
  bool TakeFuel(const std::string& role, std::uint32_t queue) const;
  SeatPlan SeatFor(const std::string& role, const MatchVehicle& vehicle, int camp, std::uint32_t team) const;
  void Released(const std::string& role, const std::string& battle);
  template <class T> void Send(const std::vector<Fighter>& fighters, const T& record) const {
    for (const Fighter& one : fighters) lobby_.Of(one.role).Send(record);
  }

  Lobby& lobby_;
  Fights& fights_;
  std::vector<QueueMode> modes_;
  std::optional<Queue> queue_;                               // created for the first player
  std::map<std::uint32_t, std::vector<EBattleMode>> rules_;  // by match mode
  // Each difficulty of a mission has a queue of its own, and so has each range of vehicles. By queue: mode_id.
  std::map<std::uint32_t, const StdTeamMode*> special_;
  std::map<std::string, EBattleMode> nextRules_;         // by role
  std::map<std::uint32_t, std::int64_t> seconds_;        // time limit; 0: as in the map's row
  std::map<std::string, std::vector<Fighter>> waiting_;  // by unit
  std::map<int, std::string> battles_;                   // by the queue's battle number
  std::vector<Condition> conditions_;
  std::vector<std::function<void(const std::string&)>> done_;
  std::vector<std::function<void(RoleId)>> moved_;
  bool stepping_ = false;
  std::uint32_t lateTeam_ = 100;  // each late player gets a new number, above those of the first teams
};

}  // namespace localserver
