#include "localserver/battle/modes/Tower.h"

#include "localserver/battle/Opponents.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/battle/modes/Missions.h"
#include "localserver/match/BestTimes.h"
#include "rules/battle/TowerTime.h"
#include "tables/helpers.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>

namespace localserver {

namespace {

// The enemies come from near enough to begin soon, and from out of sight.
void PlaceEnemies(BattlePlan& plan, const Place& about) {
  constexpr float kAway = 250;  // metres
  std::vector<Place> places = plan.map.scattered;
  std::ranges::sort(places, {}, [&](const Place& at) { return std::abs(Distance(at, about) - kAway); });
  auto next = places.begin();
  for (SeatPlan& seat : plan.seats)
    if (seat.camp == 1 && next != places.end()) seat.place = *next++;
}

}  // namespace

void MakeFloor(Lobby& lobby, BattlePlan& plan, const StdClimbingTower& floor, int rank) {
  plan.floor = std::uint32_t(floor.ID);
  plan.level = LevelOf(lobby, EMatchMode::EMatchModeClimbingTower, int(floor.ID));
  plan.mode = EBattleMode::EBattleModeClimbingTower;
  plan.seconds = plan.level.seconds;
  plan.countdown = 6;
  const auto task = FloorTask(floor.BattleUItype);
  const std::size_t players = plan.seats.size();
  const int grade = std::max(1, plan.level.rank);
  if (const auto* row = GetMetaData<StdClimbingTowerIntelligence>(floor.ID))
    for (const ItemCount& enemy : ReadPairs(*row, "Theenemy{}", "Thekeytarget{}", PairRule::StopAtEmptyId))
      plan.seats.push_back(
          {.camp = 1, .grade = std::uint32_t(grade), .vehicle = VehicleOf(std::uint32_t(enemy.id), grade)});
  const std::size_t enemies = plan.seats.size() - players;
  const bool leads = task == FloorTask::Leader && enemies > 0;
  if (leads) plan.target = std::uint32_t(players + 1);
  Place about = plan.BornOf(0).empty() ? Place{} : plan.BornOf(0).front();
  if (task == FloorTask::Protect || task == FloorTask::ProtectForATime) {
    constexpr float kBeside = 20;  // metres
    about = OnTheRoad(plan.map, 1);
    AddTarget(plan, enemies, about);
    for (std::size_t i = 0; i < players; ++i) plan.seats[i].place = Place{about.x + kBeside, about.y, about.z};
  }
  PlaceEnemies(plan, about);
  MakeOpponents(plan, rank, lobby.Random);
  ScaleEnemies(plan);
  if (leads) ScalePoints(plan.seats[players].vehicle, plan.level.leader);
  LeaveTargetAlone(plan);
  plan.buyReturn = [&lobby](const std::string& role) {
    return lobby.Do("a return in the tower", [&] {
      lobby.Of(RoleOf(role)).Pay({MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), TowerReturnPrice()});
    });
  };
  plan.ended = [&lobby, board = BestTimes::Tower(plan.floor)](BattleResult& result) {
    NoteTimes(lobby, result, board);
  };
}

}  // namespace localserver
