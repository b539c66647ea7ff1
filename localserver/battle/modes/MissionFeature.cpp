#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/battle/modes/Missions.h"
#include "localserver/match/BestTimes.h"
#include "rules/battle/TowerTime.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;

namespace {

constexpr std::uint32_t kBlockhouse = 110044;
constexpr std::uint32_t kEnemies[] = {110024, 110026};

constexpr std::pair<const char*, EMatchMode> kKinds[] = {{"convoy", EMatchMode::EMatchModePVEEscort},
                                                         {"defence", EMatchMode::EMatchModePVEDefend},
                                                         {"endless", EMatchMode::EMatchModeInfinite},
                                                         {"tower", EMatchMode::EMatchModeClimbingTower}};

// Floors that are about something have it behind the player, or lead by the first enemy.
void AddTargetOf(const StdClimbingTower& floor, BattlePlan& plan) {
  enum { kProtect = 3, kProtectForATime, kBoss };
  if (floor.BattleUItype == kBoss) {
    plan.target = 2;
    SeatPlan& boss = plan.seats[plan.target - 1];
    boss.vehicle = VehicleOf(110027, 5);
  } else if (floor.BattleUItype == kProtect || floor.BattleUItype == kProtectForATime) {
    AddTarget(plan, kBlockhouse, 3, OnTheRoad(plan.map, 1));
  }
}

void MakeFloor(Lobby& lobby, BattlePlan& plan, const StdClimbingTower& floor, int rank) {
  plan.mode = EBattleMode::EBattleModeClimbingTower;
  plan.seconds = 300;
  plan.countdown = 6;
  plan.floor = std::uint32_t(floor.ID);
  for (const std::uint32_t enemy : kEnemies) plan.seats.push_back({.camp = 1, .vehicle = VehicleOf(enemy)});
  AddTargetOf(floor, plan);
  MakeOpponents(plan, rank, lobby.Random);
  if (plan.target && plan.seats[plan.target - 1].camp == 0) {  // nobody sits in it
    VehicleInfo& target = plan.seats[plan.target - 1].vehicle;
    target.AIkismit = "stand";
    target.PlayerName.clear();
    target.paints.clear();
  }
  plan.buyReturn = [&lobby](const std::string& role) {
    return lobby.Do("a return in the tower", [&] {
      lobby.Of(RoleOf(role)).Pay({MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), TowerReturnPrice()});
    });
  };
  plan.ended = [&lobby, board = BestTimes::Tower(plan.floor)](BattleResult& result) {
    NoteTimes(lobby, result, board);
  };
}

void Start(Lobby& lobby, const Player& player, EMatchMode mode, int level) {
  BattlePlan plan{.map = BattleMaps::Any(EBattleMode::EBattleModePVEEscort),
                  .matchMode = mode,
                  .difficulty = std::clamp(level, 1, 3)};
  plan.seats.push_back(SeatOf(player, Garage::Chosen(player, 0), 0));
  if (IsMission(mode))
    MakeMission(lobby, plan, int(player.Level()));
  else
    MakeFloor(lobby, plan, *GetMetaData<StdClimbingTower>(level), int(player.Level()));
  lobby.Part<Fights>().Start(std::move(plan));
}

}  // namespace

// Battles of one player against the computer, at once: "@mission convoy 2", "@mission tower 5". Behind it stands how
// hard it is, or the floor.
void MissionFeature(Lobby& lobby) {
  lobby.Cheat("mission", [&lobby](Player& player, const Lobby::Words& words) -> std::string {
    const auto* kind = std::ranges::find(kKinds, words.Text(0), [](const auto& one) { return std::string(one.first); });
    if (kind == std::end(kKinds)) return "convoy, defence, tower or endless";
    if (lobby.Part<Fights>().IsFighting(player)) return "in a battle already";
    const int level = words.Number(1, 1);
    if (kind->second == EMatchMode::EMatchModeClimbingTower && !GetMetaData<StdClimbingTower>(level))
      return "there is no such floor";
    Start(lobby, player, kind->second, level);
    return "The battle begins";
  });
}
