#pragma once

#include "localserver/battle/Battles.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_MATCH.h"

#include <functional>
#include <string>
#include <vector>

namespace localserver {

// Leads players from the lobby into their battles, and back. Start all battles here:
//
//   lobby.Part<Fights>().Start(plan);  // SeatPlan::role is Player::Uid()
class Fights {
public:
  explicit Fights(Lobby& lobby);

  // Calls the players at once, unless the caller sends them `CallOf`.
  std::string Start(BattlePlan plan, bool call = true);
  PROTO_MATCH::TSM_ROOM_FIGHT_START CallOf(const std::string& role);  // with a new ticket each time
  PROTO_MATCH::TSM_ROOM_FIGHT_START CallWith(const Battles::Ticket& ticket) const;
  // Gives the player a computer player's vehicle in a running battle. False if there is none left.
  bool Join(const std::string& battle, const SeatPlan& seat);
  // What the player's current battle has cost. They get it back if it never ends.
  void Paid(const std::string& role, std::int64_t fuel);
  void PaidGold(const Player& player, std::int64_t more);
  bool IsFighting(const Player& player) { return battles.Of(player.Uid()) != nullptr; }
  Seat* SeatOf(const Player& player);  // in the player's current battle; null: none

  // Called once per battle to give its rewards, in one transaction, before the players get the result: that contains
  // what is written into `BattleResult::Of::report`.
  void OnEnded(std::function<void(BattleResult&)> give) { ended_.push_back(std::move(give)); }

  // A player's battle begins.
  void OnBegun(std::function<void(const std::string& role)> listener) { begun_.push_back(std::move(listener)); }

  // A battle is over for a player, or they have left it permanently.
  void OnReleased(std::function<void(const std::string& role, const std::string& battle)> listener) {
    released_.push_back(std::move(listener));
  }

  Battles battles;

private:
  void Release(const std::string& role, const std::string& battle);
  void Begin(const std::string& role);
  void ForgetOld(const Player& player);  // the result of a battle that the player left more than a day ago
  void Enter(Player& player);
  void Keep(const Seat& seat, const std::string& role);  // stores the result that the battle has sent
  void SendResult(const Player& player);
  void SendDrivenVehicles(const Player& player);  // which of the player's vehicles is in a battle
  void Forget(const Player& player);              // deletes the stored result: the player has received it

  Lobby& lobby_;
  std::vector<std::function<void(BattleResult&)>> ended_;
  std::vector<std::function<void(const std::string&)>> begun_;
  std::vector<std::function<void(const std::string&, const std::string&)>> released_;
};

// A player's seat in a battle, with this vehicle.
SeatPlan SeatOf(const Player& player, const Garage::Owned& vehicle, std::uint32_t camp);

// Milliseconds of the player's best race on this map; 0: none.
std::uint32_t BestRace(Player player, std::uint32_t map);

}  // namespace localserver
