#pragma once

#include "localserver/battle/Battles.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_MATCH.h"

#include <functional>
#include <string>
#include <vector>

namespace localserver {

// Between lobby and battles: calls players into their battle, and back. Start all battles here:
//
//   lobby.Part<Fights>().Start(plan);  // SeatPlan::role is Player::Uid()
class Fights {
public:
  explicit Fights(Lobby& lobby);

  // The players are called at once, unless the caller does that with `CallOf`.
  std::string Start(BattlePlan plan, bool call = true);
  PROTO_MATCH::TSM_ROOM_FIGHT_START CallOf(const std::string& role);  // with a new code each time
  // They take over a vehicle without player in a battle that runs. False when there is none any more.
  bool Join(const std::string& battle, const SeatPlan& seat);
  bool IsFighting(const Player& player) { return battles.Of(player.Uid()) != nullptr; }
  Seat* SeatOf(const Player& player);  // in the battle that they fight; null: in none

  // A battle's rewards: one transaction, before the players get the result. They see what is written into
  // `BattleResult::Of::report`.
  void OnEnded(std::function<void(BattleResult&)> give) { ended_.push_back(std::move(give)); }

  // For a player.
  void OnBegun(std::function<void(const std::string& role)> hear) { begun_.push_back(std::move(hear)); }

  // A battle is over for a player, or they have left it for good.
  void OnReleased(std::function<void(const std::string& role, const std::string& battle)> hear) {
    released_.push_back(std::move(hear));
  }

  Battles battles;

private:
  PROTO_MATCH::TSM_ROOM_FIGHT_START CallWith(const Battles::Ticket& ticket);
  void Release(const std::string& role, const std::string& battle);
  void Begin(const std::string& role);
  void Enter(Player& player);
  void Keep(const Seat& seat, const std::string& role);  // the result that the battle sent them
  void TellResult(const Player& player);
  void TellDriven(const Player& player);  // which of their vehicles is away
  void Forget(const Player& player);      // the player knows that their battle is over

  Lobby& lobby_;
  std::vector<std::function<void(BattleResult&)>> ended_;
  std::vector<std::function<void(const std::string&)>> begun_;
  std::vector<std::function<void(const std::string&, const std::string&)>> released_;
};

// A player's place in a battle, in this vehicle of theirs.
SeatPlan SeatOf(const Player& player, const Garage::Owned& vehicle, std::uint32_t camp);

// Milliseconds of their best race on this map; 0: they have finished none.
std::uint32_t BestRace(Player player, std::uint32_t map);

}  // namespace localserver
