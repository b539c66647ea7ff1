/*
 * Tests of the tower: which floors may be fought or swept, what they pay, and the prizes at the
 * end of a month. Requests go straight to the lobby's Serve, whose refusal code is the result
 * under test. A battle that starts is then ended by hand through its seat, and the floors won and
 * the coins are checked afterwards.
 */
#include "localserver/activities/Seasons.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/modes/Tower.h"
#include "localserver/match/BestTimes.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_TEAM.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/Items.h"
#include "tests/rig/KeptWorld.h"

using namespace localserver;
using namespace PROTO_TEAM;

namespace {

constexpr std::uint32_t kCoin = 2015, kCoupon = 2208;

// Each test begins with a player of level 12 who has been given a second vehicle, kBulwark, to
// bring along.
struct Climbing : KeptWorld {
  Climbing() {
    world->lobby.Do("a climber", [&] {
      Her().SetLevel(12);
      Garage::Add(Her(), kBulwark);
    });
  }
  // Sets the progress directly, so no floor is fought and no coins are paid on the way.
  void Won(int floors) {
    world->lobby.Do("so far", [&] { FloorsWon(Her()) = floors; });
  }
  // The error of a request to fight on this floor; 0 if the battle starts.
  std::uint32_t Refusal(std::uint32_t floor, std::vector<std::uint32_t> vehicles = {kKestrel}) {
    TCM_TEAM_CREATE_PVE_ALONE request{.StdModeID = 701, .LevelId = floor};
    // The first vehicle is the selected one and the rest are sent as not selected, so the list
    // must not be empty.
    request.SelectedVehicle.Make().VehicleID = vehicles.front();
    for (std::size_t i = 1; i < vehicles.size(); ++i) request.NotSelectedVehicles.push_back({.VehicleID = vehicles[i]});
    return world->lobby.Serve(Her().role, NetProtocolManager::MessageOf(request)).refusal;
  }
  std::uint32_t Sweep(std::uint32_t floor) {
    return world->lobby.Serve(Her().role, NetProtocolManager::MessageOf(TCM_TEAM_SWEEP_LEVEL{.LevelID = floor}))
        .refusal;
  }
  Fights& Battles() { return world->lobby.Part<Fights>(); }
  // Needs a battle that has started, as the seat is used without a check. It ends with side 0 as
  // the winner, and she leaves it so that the next one can begin.
  void Win() {
    Seat& seat = *Battles().SeatOf(Her());
    seat.orders = 10;
    seat.there = 1;
    seat.battle.End(0, BATTLEPROP::EBattleWinReasonKillCount);
    ann->Settle();
    Battles().battles.Leave(Her().Uid());
    ann->Settle();
  }
};

}  // namespace

TEST_F(Climbing, AFloorOpensTheNextOneAndIsFoughtOnce) {
  EXPECT_EQ(Refusal(2), eTower_Floor);
  // The second vehicle is no reason for a refusal here: floor 1 just leaves it out of the standby
  // list, whereas floor 3 keeps it.
  ASSERT_EQ(Refusal(1, {kKestrel, kBulwark}), 0u);
  EXPECT_TRUE(Battles().SeatOf(Her())->standby.empty()) << "there is room for one vehicle";
  EXPECT_EQ(Battles().SeatOf(Her())->battle.plan.floor, 1u);
  Win();
  EXPECT_EQ(FloorsWon(Her()), 1);
  EXPECT_EQ(Her().Count(kCoin), 20);
  EXPECT_EQ(Refusal(1), eTower_Floor);
  const auto message = ann->Await<TSM_TEAM_CLIMB_TOWER>();
  ann->Forget();
  ASSERT_EQ(Refusal(2), 0u);
}

TEST_F(Climbing, VehiclesMustBeOwnedAndDifferent) {
  Won(2);
  EXPECT_EQ(Refusal(3, {kKestrel, kKestrel}), eTeam_NoVehicle);
  // She was never given 110039, and that has an error of its own, different from naming one
  // vehicle twice.
  EXPECT_EQ(Refusal(3, {kKestrel, 110039}), eRoom_NotYourVehicle);
  ASSERT_EQ(Refusal(3, {kKestrel, kBulwark}), 0u);
  EXPECT_EQ(Battles().SeatOf(Her())->standby.size(), 1u);
}

TEST_F(Climbing, OfEliteFloorsOnlyTheLastIsFoughtAgain) {
  Won(10);
  EXPECT_EQ(Refusal(5), eTower_Floor);
  ASSERT_EQ(Refusal(10), 0u);
  Win();
  EXPECT_EQ(FloorsWon(Her()), 10);
  // Winning floor 10 again pays 4 coins and leaves the progress at 10.
  EXPECT_EQ(Her().Count(kCoin), 4);
}

TEST_F(Climbing, SweepsTakeACouponOrInTheEndAVictory) {
  Won(6);
  EXPECT_EQ(Sweep(5), eTower_Floor) << "an elite one";
  EXPECT_EQ(Sweep(7), eTower_Floor);
  EXPECT_NE(Sweep(6), 0u) << "without a coupon";
  world->lobby.Do("coupons", [&] { Her().Give({kCoupon, 2}); });
  EXPECT_EQ(Sweep(6), 0u);
  // A floor can be swept once a day. The refused request must not cost a coupon, so one of the two
  // is left.
  EXPECT_EQ(Sweep(6), eTower_Today);
  EXPECT_EQ(Her().Count(kCoupon), 1);
  EXPECT_EQ(Her().Count(kCoin), 4);
  // Sweeping floor 1 uses up the last coupon, so the sweeps after it have to be paid with
  // victories.
  Won(30);
  EXPECT_EQ(Sweep(1), 0u);
  EXPECT_EQ(Her().Count(kCoupon), 0);
  ann->Forget();
  // Floor 5 is left out as an elite one and 6 because it was swept today. These five use up the
  // day's victories, so floor 9 is refused.
  for (const std::uint32_t floor : {2, 3, 4, 7, 8}) EXPECT_EQ(Sweep(floor), 0u) << floor;
  const auto runs = ann->Await<TSM_TEAM_PVECOUNT>().PveDate;
  const auto tower = std::ranges::find(runs, std::uint32_t(EMatchMode::EMatchModeClimbingTower), &TPVEDATE::Model);
  ASSERT_NE(tower, runs.end());
  EXPECT_EQ(tower->UsedCount, 1u) << "the game counts them";
  EXPECT_EQ(Sweep(9), eTower_Today) << "five victories a day";
}

TEST_F(Climbing, TheFastestOfAMonthFindPrizesInTheMail) {
  const Seasons& seasons = world->lobby.Part<Seasons>();
  world->lobby.Do("a fast victory", [&] {
    // Times are noted under the current season, so this must come before Skip. Floors 5 and 6 get
    // the same time, but only floor 5 is elite, hence a single mail.
    world->lobby.Part<BestTimes>().Note(BestTimes::Tower(5, seasons.Now()), Her().role, 40, kKestrel);
    world->lobby.Part<BestTimes>().Note(BestTimes::Tower(6, seasons.Now()), Her().role, 40, kKestrel);
  });
  world->lobby.Do("the next month", [&] { seasons.Skip(); });
  ann->Settle();
  const auto mails = world->lobby.Part<Mails>().Of(Her().role);
  EXPECT_EQ(std::ranges::count(mails, kTowerMail, &Mails::Record::template_), 1) << "only elite floors are ranked";
}
