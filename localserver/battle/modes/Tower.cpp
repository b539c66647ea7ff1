/*
 * Turns a row of the tower into a battle plan, and a victory there into progress and rewards.
 * MakeFloor appends the enemies behind the players' seats, so that a seat's position tells the two
 * apart, and then places and scales them. It also leaves callbacks in the plan: one sells returns
 * for gold, the other notes the times and lets Climb pay the winners. The tally "tower" is the
 * only progress kept; first victories and the repeatable elite floor are both derived from it.
 */
#include "localserver/battle/modes/Tower.h"

#include "localserver/World.h"
#include "localserver/activities/DoubleCards.h"
#include "localserver/activities/Seasons.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/Score.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/battle/modes/Missions.h"
#include "localserver/match/BestTimes.h"
#include "rules/battle/TowerTime.h"
#include "rules/economy/Crates.h"
#include "tables/helpers.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>

namespace localserver {

namespace {

// On the road, between what the players protect and the next point. Nothing solid stands on a road, so that there is
// room for the camera behind them.
Place OnGuard(const Place& target, const Place& next) {
  constexpr float kBefore = 20;  // metres
  // With x as the first argument, heading 0 points along z: a next point that differs only by +10
  // in x gives 90 degrees.
  const float heading = std::atan2(next.x - target.x, next.z - target.z) / kRadians;
  return Ahead({target.x, target.y, target.z, heading}, kBefore);
}

// Enemies start near enough to arrive soon, but out of sight.
void PlaceEnemies(BattlePlan& plan, const Place& about) {
  constexpr float kAway = 250;  // metres
  std::vector<Place> places = plan.map.scattered;
  // Sorts by how far each distance misses 250 m, nearer or farther alike: a place at 240 m comes
  // before one at 300 m.
  std::ranges::sort(places, {}, [&](const Place& at) { return std::abs(Distance(at, about) - kAway); });
  auto next = places.begin();
  // Each place is used once. If the map has fewer places than there are enemies, the remaining
  // enemies keep the place they had.
  for (SeatPlan& seat : plan.seats)
    if (seat.camp == kEnemyCamp && next != places.end()) seat.place = *next++;
}

// The first victory opens the next floor. Floors that were only reached by a cheat give no rewards.
void Climb(Lobby& lobby, BattleResult& result, const StdClimbingTower& floor) {
  constexpr float kLongEnough = 0.5f;  // as for all rewards
  for (BattleResult::Of& of : result.seats) {
    const RoleId role = RoleOf(of.role);
    if (!role || !result.Won(of) || !HasFought(of) || of.share < kLongEnough) continue;
    const Player player = lobby.Of(role);
    // Must be asked before the tally rises. Otherwise an elite floor won for the first time would
    // already count as repeated and give the wrong drop.
    const bool again = IsRepeated(player, floor);
    Counter won = FloorsWon(player);
    // With 6 floors won, only floor 7 is a first victory. Floor 9 gives nothing, and floor 6 gives
    // something only if it is the repeatable one.
    of.report.pveFirstS = won + 1 == floor.ID;
    if (!of.report.pveFirstS && !again) continue;
    if (of.report.pveFirstS) ++won;
    const bool doubled = DoubleCards::Use(player, PROTO_DOUBLE_REWARD::emDoubleTyppe_Drop,
                                          std::uint32_t(EMatchMode::EMatchModeClimbingTower));
    // The shift by a bool doubles or does nothing: 5 items stay 5, or become 10 with a card.
    for (const ItemCount& find : WholeDrop(again ? floor.ThroughTheGateDorp : floor.FirstChoiceDorp))
      of.report.itemRewards.push_back(
          {.itemId = std::uint32_t(find.id), .count = std::uint32_t(find.count << doubled)});
  }
}

}  // namespace

Counter FloorsWon(const Player& player) { return player.Tally("tower", Period::Ever); }

bool IsRepeated(const Player& player, const StdClimbingTower& floor) {
  const std::int64_t won = FloorsWon(player);
  // If floors 5, 10 and 15 are elite and 12 floors are won, only 10 qualifies: 5 has a later elite
  // floor that is won, and 15 is not won yet.
  return floor.Elite == 1 && floor.ID <= won &&
         std::ranges::none_of(GetMetaDataMap<StdClimbingTower>(), [&](const StdClimbingTower& later) {
           return later.Elite == 1 && later.ID > floor.ID && later.ID <= won;
         });
}

void MakeFloor(Lobby& lobby, BattlePlan& plan, const StdClimbingTower& floor) {
  plan.floor = std::uint32_t(floor.ID);
  plan.level = LevelOf(lobby, EMatchMode::EMatchModeClimbingTower, int(floor.ID));
  plan.mode = EBattleMode::EBattleModeClimbingTower;
  plan.seconds = plan.level.seconds;
  plan.countdown = 6;
  const auto task = FloorTask(floor.BattleUItype);
  // Taken before the enemies are added, so that it is also the index of the first enemy.
  const std::size_t players = plan.seats.size();
  const int grade = std::max(1, plan.level.rank);
  if (const auto* row = GetMetaData<StdClimbingTowerIntelligence>(floor.ID))
    for (const ItemCount& enemy : ReadPairs(*row, "Theenemy{}", "Thekeytarget{}", PairRule::StopAtEmptyId))
      plan.seats.push_back(
          {.camp = kEnemyCamp, .grade = std::uint32_t(grade), .vehicle = VehicleOf(std::uint32_t(enemy.id), grade)});
  const std::size_t enemies = plan.seats.size() - players;
  const bool leads = task == FloorTask::Leader && enemies > 0;
  // Targets count seats from 1, as 0 means no target: with one player, the first enemy has index 1
  // and is target 2.
  if (leads) plan.target = std::uint32_t(players + 1);
  Place about = plan.BornOf(0).empty() ? Place{} : plan.BornOf(0).front();
  if (task == FloorTask::Protect || task == FloorTask::ProtectForATime) {
    // The enemies then gather around the protected target instead of the place where the players
    // are born, so this has to come before PlaceEnemies.
    about = OnTheRoad(plan.map, 1);
    AddTarget(plan, enemies, about);
    for (std::size_t i = 0; i < players; ++i) plan.seats[i].place = OnGuard(about, OnTheRoad(plan.map, 2));
  }
  PlaceEnemies(plan, about);
  // Integer division: floor 5 gives 4, floor 6 gives 5, and floor 30 gives 9.
  const int aims = 4 + int(floor.ID) / 6;  // the rank of players who aim like the enemies
  MakeOpponents(plan, aims, lobby.Random, lobby.world.options.data);
  ScaleEnemies(plan);
  if (leads) ScalePoints(plan.seats[players].vehicle, plan.level.leader);
  LeaveTargetAlone(plan);
  plan.buyReturn = [&lobby](const std::string& role) {
    return lobby.Do("a return in the tower", [&] {
      const Player player = lobby.Of(RoleOf(role));
      player.Pay({MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), TowerReturnPrice()});
      lobby.Part<Fights>().PaidGold(player, TowerReturnPrice());
    });
  };
  // The row is captured by reference, so it must outlive the battle: pass one from the tables, not
  // a local copy.
  plan.ended = [&lobby, &floor](BattleResult& result) {
    NoteTimes(lobby, result, BestTimes::Tower(std::uint32_t(floor.ID), lobby.Part<Seasons>().Now()));
    Climb(lobby, result, floor);
  };
}

}  // namespace localserver
