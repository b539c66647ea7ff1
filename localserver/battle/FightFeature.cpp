// From the lobby into a battle, as long as nobody makes teams: a test drive alone, or whoever else asks within 10 seconds.
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/lobby/Garage.h"
#include "protocol/PROTO_CMD_TYPE.h"

#include <algorithm>
#include <memory>

using namespace localserver;
using namespace PROTO_MATCH;

namespace {

constexpr double kGather = 10;  // seconds
constexpr std::size_t kSide = 5, kTargets = 5;

struct Waiting {
  std::vector<std::pair<RoleId, Garage::Owned>> players;  // and the vehicles that they chose
  bool timer = false;
};

SeatPlan SeatOf(const Player& player, Garage::Owned vehicle, std::uint32_t camp) {
  SeatPlan seat{.role = player.Uid(), .camp = camp, .vehicle = VehicleOf(vehicle.vehicle, int(vehicle.rank))};
  seat.vehicle.PlayerName = player.Name();
  seat.player.Level = player.Level();
  return seat;
}
SeatPlan Target(std::size_t number, std::uint32_t camp) {
  SeatPlan seat{.camp = camp, .vehicle = VehicleOf(number % 2 ? 110025 : 110024)};
  seat.vehicle.PlayerName = "T-" + std::to_string(number + 1);
  return seat;
}

void TestDrive(Fights& fights, const Player& player, std::uint32_t vehicle) {  // any vehicle that there is
  BattlePlan plan{.map = BattleMaps::Any(EBattleMode::EBattleModeTestDrive),
                  .mode = EBattleMode::EBattleModeTestDrive,
                  .matchMode = EMatchMode::EMatchModeTestDrive,
                  .countdown = 0,
                  .endless = true};
  plan.seats.push_back(SeatOf(player, vehicle ? Garage::Owned{vehicle} : Garage::Chosen(player, 0), 0));
  for (std::size_t i = 0; i < kTargets; ++i) plan.seats.push_back(Target(i, 1));
  fights.Start(std::move(plan));
}

void Fight(Lobby& lobby, Waiting& waiting) {
  waiting.timer = false;
  BattlePlan plan{.map = BattleMaps::Any(EBattleMode::EBattleModeNormal, lobby.Random())};
  plan.seconds = plan.map.seconds;
  while (!waiting.players.empty() && plan.seats.size() < 2 * kSide) {
    const auto [role, vehicle] = waiting.players.front();
    waiting.players.erase(waiting.players.begin());
    if (const auto player = lobby.Online(role)) plan.seats.push_back(SeatOf(*player, vehicle, std::uint32_t(plan.seats.size() % 2)));
  }
  if (plan.seats.empty()) return;
  while (plan.seats.size() < 2 * kSide) plan.seats.push_back(Target(plan.seats.size(), std::uint32_t(plan.seats.size() % 2)));
  lobby.Part<Fights>().Start(std::move(plan));
}

}  // namespace

void FightFeature(Lobby& lobby) {
  Fights& fights = lobby.Part<Fights>();
  const auto waiting = std::make_shared<Waiting>();
  lobby.On([&lobby, &fights, waiting](Player& player, const TCM_ROOM_MATCH_ENTER& wish) {
    if (fights.IsFighting(player)) return player.Send(fights.CallOf(player.Uid()));
    if (EMatchMode(wish.Mode) == EMatchMode::EMatchModeTestDrive) return TestDrive(fights, player, wish.ShipID);
    const Garage::Owned vehicle = Garage::Chosen(player, wish.ShipID);
    std::erase_if(waiting->players, [&](const auto& one) { return one.first == player.role; });
    waiting->players.emplace_back(player.role, vehicle);
    player.Send(TSM_ROOM_MATCH_ENTER{.error = 0, .waittime = std::uint32_t(kGather), .can_Cancel = true, .Mode = wish.Mode});
    if (waiting->players.size() >= 2 * kSide) return Fight(lobby, *waiting);
    if (!std::exchange(waiting->timer, true)) lobby.After(kGather, [&lobby, waiting] { Fight(lobby, *waiting); });
  });
  // "@hurt 9000": for trying what only weapons do otherwise.
  lobby.Cheat("hurt", [&fights](Player& player, const Lobby::Words& words) -> std::string {
    Battle* battle = fights.battles.Of(player.Uid());
    Seat* seat = battle ? battle->SeatOf(player.Uid()) : nullptr;
    if (!seat) return "not in a battle";
    return std::to_string(battle->Hurt(*seat, *seat, words.empty() ? 1000 : std::atoi(words[0].c_str()), PROTO_ARENA_LOGIC::eDamage_Normal));
  });
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_MATCH, CM_ROOM_MATCH_CANCEL, [waiting](Player& player) {
    std::erase_if(waiting->players, [&](const auto& one) { return one.first == player.role; });
    player.Send(TSM_ROOM_MATCH_LEAVE{.error = 0});
  });
}
