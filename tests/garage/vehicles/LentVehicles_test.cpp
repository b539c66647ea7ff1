/*
 * Lends vehicles to a player of a lobby that runs inside the test, and checks when a loan ends: by
 * time, by battles, or once both are used up. Each test has a stepped clock, a world and one
 * client; the clock is advanced by hand, and Settle lets what was sent be handled before the
 * results are read. These come from the client's messages as well as from the server's Garage. A
 * vehicle whose loan is over stays in the garage, but choosing it throws Refused.
 */
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/garage/Equips.h"
#include "localserver/garage/Loans.h"
#include "localserver/match/Matchmaker.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TEAM.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/LobbyClient.h"

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_VEHICLE;

namespace {

constexpr std::uint32_t kOriole = 110069, kOrioleItem = 4069;  // lent for one day

TEST(LentVehicles, GoBackWhenTheirTimeIsOver) {
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const Player player = world.lobby.Online().front();
  const std::size_t weapons = Equips::All(player).size();
  const auto lend = [&] { EXPECT_TRUE(world.lobby.Do("a find", [&] { player.Give({{kOrioleItem, 1}}); })); };
  const std::int64_t day = 24 * 3600;
  lend();
  EXPECT_NEAR(ann.Await<TSM_VEHICLE_ADD>().Vehicle->DueTime, day, 5) << "from the login";
  lend();
  // The second day is added to the first instead of starting now: 86400 + 86400 = 172800 seconds
  // after the login.
  EXPECT_NEAR(ann.Await<TSM_VEHICLE_ADD>().Vehicle->DueTime, 2 * day, 5) << "a second one extends the time";
  EXPECT_EQ(Garage::Chosen(player, kOriole).vehicle, kOriole);

  ann.Send(TCM_VEHICLE_DELETE{.VehicleStdID = kOriole});
  ann.Send(TCM_VEHICLE_RANKUP{.VehicleStdID = kOriole});
  ann.Send(TCM_VEHICLE_UNBATTLELIST{.VehicleStdID = kOriole});
  // None of the three requests may change anything. They must have been handled before the garage
  // is looked at, or the checks would pass too early.
  ann.Settle();
  ASSERT_TRUE(Garage::Find(player, kOriole)) << "the time isn't over yet";
  EXPECT_EQ(Garage::Find(player, kOriole)->rank, 1u) << "lent vehicles can't be upgraded";
  EXPECT_TRUE(Garage::Find(player, kOriole)->battle) << "only the list of vehicles for battles shows them";

  clock.Advance(double(2 * day + 10));
  ann.Settle();
  EXPECT_EQ(ann.Await<TSM_VEHICLE_TIMEOUT>().VehicleID, kOriole);
  EXPECT_THROW(Garage::Chosen(player, kOriole), Refused);
  // The same request was ignored while the loan ran. It is accepted now, and takes the weapons
  // that came with the vehicle along.
  ann.Send(TCM_VEHICLE_DELETE{.VehicleStdID = kOriole});
  EXPECT_EQ(ann.Await<TSM_VEHICLE_DEL>().VehicleID, kOriole);
  EXPECT_EQ(Equips::All(player).size(), weapons) << "its guns are removed with it";
}

// The pass lends the same vehicle for days as events lend for battles.
TEST(LentVehicles, LastForBattlesBesidesTheirTime) {
  constexpr std::uint32_t kMayfly = 110070, kDay = 24 * 3600;
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const Player player = world.lobby.Online().front();
  const auto lend = [&](std::uint32_t seconds, std::uint32_t battles) {
    EXPECT_TRUE(world.lobby.Do("a find", [&] { Garage::Lend(player, kMayfly, seconds, battles); }));
  };
  lend(kDay, 0);
  lend(0, 10);
  // Ten seconds past the day that was lent. The ten battles keep the loan alive, so no timeout may
  // be sent.
  clock.Advance(kDay + 10);
  ann.Settle();
  EXPECT_FALSE(ann.Received(CMD_TYPE_VEHICLE, SM_VEHICLE_TIMEOUT));
  EXPECT_EQ(Garage::Chosen(player, kMayfly).uses, 10u) << "the time is over, the battles aren't";
  lend(kDay, 0);
  // Passes the present due time on unchanged, so that only the battles drop to 0 and the loan
  // hangs on its time alone.
  world.lobby.Do("the battles are spent",
                 [&] { Garage::SetLoan(player, kMayfly, Garage::Find(player, kMayfly)->due, 0); });
  clock.Advance(kDay + 10);
  ann.Settle();
  EXPECT_THROW(Garage::Chosen(player, kMayfly), Refused);
  lend(0, 10);
  EXPECT_EQ(Garage::Chosen(player, kMayfly).uses, 10u) << "an expired loan is extended by battles";
}

TEST(LentVehicles, StayWhileTheirPlayersWaitForABattle) {
  constexpr std::uint32_t kMayfly = 110070;
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const Player player = world.lobby.Online().front();
  EXPECT_TRUE(world.lobby.Do("a find", [&] { Garage::Lend(player, kMayfly, 1, 0); }));
  ann.Send(PROTO_TEAM::TCM_TEAM_CREATE_ALONE{.StdModeID = 101, .VehicleID = kMayfly});
  ann.Settle();
  Matchmaker& matchmaker = world.lobby.Part<Matchmaker>();
  const auto unit = matchmaker.UnitOf(player.role);
  ASSERT_TRUE(unit);
  // Ten turns of 0.25 s make 2.5 s, well past the one second of the loan, while the player is
  // queued with this vehicle.
  for (int i = 0; i < 10; ++i) {
    clock.Advance(0.25);
    ann.Turn();
  }
  ann.Settle();
  EXPECT_FALSE(ann.Received(CMD_TYPE_VEHICLE, SM_VEHICLE_TIMEOUT));
  world.lobby.Do("she goes away", [&] { matchmaker.Cancel(*unit); });
  // Leaving the queue makes up for the postponed end: the timeout comes now, though the second ran
  // out long ago.
  clock.Advance(2);
  EXPECT_EQ(ann.Await<TSM_VEHICLE_TIMEOUT>().VehicleID, kMayfly);
}

TEST(LentVehicles, AreOverAfterTheirLastBattle) {
  constexpr std::uint32_t kMayfly = 110070;
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const Player player = world.lobby.Online().front();
  EXPECT_TRUE(world.lobby.Do("a find", [&] { Garage::Lend(player, kMayfly, 0, 2); }));
  Fights& fights = world.lobby.Part<Fights>();
  // Two battles were lent, so 1 and then 0 are left. Chosen must still succeed before the second
  // battle, and throws only after it.
  for (std::uint32_t left : {1, 0}) {
    BattlePlan plan{.map = BattleMaps::Any(EBattleMode::EBattleModeNormal), .seconds = 600, .countdown = 1};
    plan.seats.push_back(SeatOf(player, Garage::Chosen(player, kMayfly), 0));
    fights.battles.Find(fights.Start(std::move(plan)))->End(0, BATTLEPROP::EBattleWinReasonDefaultAtkOut);
    clock.Advance(60);
    ann.Settle();
    EXPECT_EQ(Garage::Find(player, kMayfly)->uses, left);
  }
  EXPECT_EQ(ann.Await<TSM_VEHICLE_TIMEOUT>().VehicleID, kMayfly) << "the game then offers one to keep";
  EXPECT_THROW(Garage::Chosen(player, kMayfly), Refused);
}

}  // namespace
