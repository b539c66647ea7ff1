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

// Leads players from the lobby into battles: they wait in the queue, and are called when it has a battle for them.
// Players enter as a unit, which stays together:
//
//   lobby.Part<Matchmaker>().Enter("7", row, {{player.role, 110024}});
//
// Each of them gets 102/7 and then 102/10, or 102/9 if it is cancelled.
class Matchmaker {
public:
  explicit Matchmaker(Lobby& lobby);

  struct Fighter {
    RoleId role = 0;
    std::uint32_t vehicle = 0;  // StdVehicle; 0: their first one
  };
  // Refuses with a ServerError what the queue can't take.
  void Enter(const std::string& unit, const StdTeamMode& mode, std::vector<Fighter> fighters);
  // A feature's check for units that enter its mode: it refuses, or adds data for the queue to the unit.
  using Condition = std::function<void(const StdTeamMode& mode, const std::vector<Fighter>& fighters, MatchUnit& unit)>;
  void OnWish(Condition ask) { conditions_.push_back(std::move(ask)); }
  bool Waits(const std::string& unit) const { return waiting_.contains(unit); }
  std::optional<std::string> UnitOf(RoleId role) const;  // in which they wait
  void Cancel(const std::string& unit);                  // one of them has cancelled
  void Drop(const std::string& unit);                    // the same without delay: it no longer is what it was

  bool IsBusy(const Player& player) { return UnitOf(player.role) || fights_.IsFighting(player); }

  // Why they may not fight there: too little fuel or credit, as a ServerError. 0: they may.
  static std::uint32_t LackFor(const Player& player, const StdTeamMode& mode);

  // Back into the battle that a player is in. False when there is none.
  bool Recall(const Player& player);

  // Their next battle is fought by these rules, whatever is drawn: for trying them.
  void Wish(const Player& player, EBattleMode rules) { wishes_[player.Uid()] = rules; }

  // A unit waits no longer: because it fights, or not.
  void OnDone(std::function<void(const std::string& unit, bool fights)> hear) { done_.push_back(std::move(hear)); }
  // A player waits, or no longer.
  void OnMoved(std::function<void(RoleId role)> hear) { moved_.push_back(std::move(hear)); }

private:
  Queue& Waiting();
  std::uint32_t QueueOf(const StdTeamMode& mode);  // missions of different difficulty have their own
  void Step();
  void StepSoon();
  void Begin(const Queue::Start& start);
  void TakeBack(const Queue::Orders& orders, const std::map<std::string, std::vector<Fighter>>& before);
  EBattleMode DrawRules(const Queue::Start& start, const BattleMap& map);
  void Join(const Queue::Join& join);
  void Call(const std::string& role);
  std::vector<Fighter> Take(const std::string& unit, bool fights);
  void Moved(const std::vector<Fighter>& fighters) const;
  std::int64_t FuelFor(std::uint32_t queue) const;
  bool TakeFuel(const std::string& role, std::uint32_t queue) const;
  SeatPlan SeatFor(const std::string& role, const MatchVehicle& vehicle, int camp, std::uint32_t team) const;
  void Released(const std::string& role, const std::string& battle);
  template <class T> void Tell(const std::vector<Fighter>& fighters, const T& record) const {
    for (const Fighter& one : fighters) lobby_.Of(one.role).Send(record);
  }

  Lobby& lobby_;
  Fights& fights_;
  std::optional<Queue> queue_;                               // once the tables are loaded
  std::map<std::uint32_t, std::vector<EBattleMode>> rules_;  // by match mode
  std::map<std::uint32_t, const StdTeamMode*> missions_;     // by their queue
  std::map<std::string, EBattleMode> wishes_;                // by role
  std::map<std::uint32_t, std::int64_t> seconds_;            // 0: as in the map's row
  std::map<std::string, std::vector<Fighter>> waiting_;      // by unit
  std::map<int, std::string> battles_;                       // by the queue's number
  std::vector<Condition> conditions_;
  std::vector<std::function<void(const std::string&, bool)>> done_;
  std::vector<std::function<void(RoleId)>> moved_;
  bool stepping_ = false;
  std::uint32_t lateTeam_ = 100;  // late players get numbers after everybody who was there at the start
};

}  // namespace localserver
