/*
 * Starts a battle for one player against computer seats when they enter the "mission" cheat. The
 * words select a row of a constant table and a level. From these a plan is built: seats first,
 * then what must be protected or beaten, then the opponents' details, and Fights starts it. Later
 * steps find seats by their index, so the order in which seats are added matters. When the battle
 * ends, a callback in the plan notes the time of a won one on a board for this mission and
 * difficulty, or for this tower floor.
 */
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/lobby/BestTimes.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;

namespace {

constexpr std::uint32_t kTruck = 110043, kBlockhouse = 110044;
// Start indexes both from 0 without a check, so they need at least as many entries as a Kind can
// ask for: at present 2 friends, and 3 + 2 = 5 enemies.
constexpr std::uint32_t kFriends[] = {110025, 110024}, kEnemies[] = {110024, 110026, 110025, 110030, 110024, 110027};

struct Kind {
  const char* name;
  EBattleMode rules;
  EMatchMode mode;
  int friends, enemies, seconds;  // enemies: of the easiest
  bool stronger;                  // harder ones have more enemies
};
constexpr Kind kKinds[] = {
    {"convoy", EBattleMode::EBattleModePVEEscort, EMatchMode::EMatchModePVEEscort, 2, 3, 360, true},
    {"defence", EBattleMode::EBattleModePVEDefendAthena, EMatchMode::EMatchModePVEDefend, 2, 3, 330, true},
    {"tower", EBattleMode::EBattleModeClimbingTower, EMatchMode::EMatchModeClimbingTower, 0, 2, 300, false},
    {"endless", EBattleMode::EBattleModeInfinite, EMatchMode::EMatchModeInfinite, 2, 3, 1200, false},
};

// What must be protected stands in the seat behind all others; its graph doesn't drive. `times`: its usual hit points.
void AddTarget(BattlePlan& plan, std::uint32_t vehicle, std::uint32_t times, const Place& at) {
  SeatPlan& seat = plan.seats.emplace_back(SeatPlan{.camp = 0, .vehicle = VehicleOf(vehicle), .place = at});
  seat.vehicle.HP *= times;
  // The maximum is also held as a property, which has to agree with the multiplied HP.
  for (auto& prop : seat.vehicle.props)
    if (prop.prop_id == kMaxHp) prop.prop_value = std::int32_t(seat.vehicle.HP);
  // The number of the seat counted from 1, so that 0 can mean no target. The size right after
  // adding is that number.
  plan.target = std::uint32_t(plan.seats.size());
}

// Whoever was faster than before, or has done it at last.
void NoteTimes(Lobby& lobby, BattleResult& result, const std::string& board) {
  // Camp 0 is the player's side; a lost battle leaves no time.
  if (result.winner != 0) return;
  BestTimes& times = lobby.Part<BestTimes>();
  for (BattleResult::Of& of : result.seats) {
    const RoleId role = RoleOf(of.role);
    if (!role) continue;
    // Must be read before Note, which enters this battle's time on the same board.
    of.report.pveFirstS = times.Of(board, role).place == 0;
    times.Note(board, role, result.seconds, of.report.stdVehicleID);
  }
}

// A place on the map's road, never its last point: with 2 points, point 1 becomes 0. Maps without
// a road give the first starting place of camp 0, or a default Place if there is none.
Place OnTheRoad(const BattleMap& map, std::size_t point) {
  if (map.road.size() < 2) return map.born[0].empty() ? Place{} : map.born[0].front();
  Place at = map.road[std::min(point, map.road.size() - 2)];
  at.y = map.born[0].empty() ? 0 : map.born[0].front().y;
  at.heading = 60;
  return at;
}

// Floors that are about something have it behind the player, or lead by the first enemy.
void AddTargetOf(const StdClimbingTower& floor, BattlePlan& plan) {
  enum { kProtect = 3, kProtectForATime, kBoss };
  if (floor.BattleUItype == kBoss) {
    // Seat 2 is index 1, the first enemy behind the player, so the enemies must have been added
    // already. It keeps camp 1.
    plan.target = 2;
    SeatPlan& boss = plan.seats[plan.target - 1];
    boss.vehicle = VehicleOf(110027, 5);
  } else if (floor.BattleUItype == kProtect || floor.BattleUItype == kProtectForATime) {
    AddTarget(plan, kBlockhouse, 3, OnTheRoad(plan.map, 1));
  }
}

// Seats are added in a fixed order: the player at 0, then enemies, friends and the protected
// target. `level` is a floor for the tower, otherwise a difficulty limited to 1 to 3.
void Start(Lobby& lobby, const Player& player, const Kind& kind, int level) {
  const auto* floor = kind.rules == EBattleMode::EBattleModeClimbingTower ? GetMetaData<StdClimbingTower>(level) : nullptr;
  BattlePlan plan{.map = BattleMaps::Any(kind.rules),
                  .mode = kind.rules,
                  .matchMode = kind.mode,
                  .seconds = kind.seconds,
                  .countdown = 6,
                  .difficulty = std::clamp(level, 1, 3),
                  .floor = floor ? std::uint32_t(floor->ID) : 0};
  plan.seats.push_back(SeatOf(player, Garage::Chosen(player, 0), 0));
  // "convoy 3" has 3 + 3 - 1 = 5 enemies; "endless 3" still has 3.
  const int enemies = kind.enemies + (kind.stronger ? plan.difficulty - 1 : 0);
  for (int i = 0; i < enemies; ++i) plan.seats.push_back({.camp = 1, .vehicle = VehicleOf(kEnemies[i])});
  for (int i = 0; i < kind.friends; ++i) plan.seats.push_back({.camp = 0, .vehicle = VehicleOf(kFriends[i])});
  if (floor) AddTargetOf(*floor, plan);
  if (kind.rules == EBattleMode::EBattleModePVEEscort) AddTarget(plan, kTruck, 2, OnTheRoad(plan.map, 0));
  if (kind.rules == EBattleMode::EBattleModePVEDefendAthena) AddTarget(plan, kBlockhouse, 4, OnTheRoad(plan.map, 1));
  MakeOpponents(plan, int(player.Level()), lobby.Random);
  // A boss is a target too, but in camp 1, and keeps its driver and name. This comes after
  // MakeOpponents so that nothing set there remains.
  if (plan.target && plan.seats[plan.target - 1].camp == 0) {  // nobody sits in it
    VehicleInfo& target = plan.seats[plan.target - 1].vehicle;
    target.AIkismit = "stand";
    target.PlayerName.clear();
    target.paints.clear();
  }
  // The first friend: with 4 enemies in seats 1 to 4 it is seat 5. A kind with these rules
  // therefore needs at least one friend.
  if (kind.rules == EBattleMode::EBattleModePVEEscort) plan.seats[std::size_t(enemies) + 1].vehicle.AIkismit = "escort";
  const std::string board = floor ? BestTimes::Tower(plan.floor) : BestTimes::Pve(std::uint32_t(kind.mode), std::uint32_t(plan.difficulty));
  // Runs long after this function has returned, hence the copy of `board`. Fights may call it
  // again if storing the end of the battle failed.
  plan.ended = [&lobby, board](BattleResult& result) { NoteTimes(lobby, result, board); };
  lobby.Part<Fights>().Start(std::move(plan));
}

}  // namespace

// Battles of one player against the computer, at once: "@mission convoy 2", "@mission tower 5". Behind it stands how hard it is, or the
// floor.
void MissionFeature(Lobby& lobby) {
  lobby.Cheat("mission", [&lobby](Player& player, const Lobby::Words& words) -> std::string {
    const auto* kind = std::ranges::find(kKinds, words.empty() ? "" : words[0], [](const Kind& one) { return std::string(one.name); });
    if (kind == std::end(kKinds)) return "convoy, defence, tower or endless";
    if (lobby.Part<Fights>().IsFighting(player)) return "in a battle already";
    const int level = words.size() > 1 ? std::atoi(words[1].c_str()) : 1;
    // Start would otherwise go on without a floor. Text that isn't a number counts as 0, which the
    // other kinds raise to difficulty 1.
    if (kind->rules == EBattleMode::EBattleModeClimbingTower && !GetMetaData<StdClimbingTower>(level)) return "there is no such floor";
    Start(lobby, player, *kind, level);
    return "The battle begins";
  });
}
