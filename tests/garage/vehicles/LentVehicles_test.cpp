#include "localserver/garage/Equips.h"
#include "localserver/garage/Loans.h"
#include "localserver/lobby/Errors.h"
#include "protocol/PROTO_VEHICLE.h"
#include "tests/rig/LobbyClient.h"

using namespace localserver;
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
  const std::int64_t day = 24 * 3600, now = Clock::UnixTime();
  lend();
  EXPECT_NEAR(ann.Await<TSM_VEHICLE_ADD>().Vehicle->DueTime, now + day, 5);
  lend();
  EXPECT_NEAR(ann.Await<TSM_VEHICLE_ADD>().Vehicle->DueTime, now + 2 * day, 5) << "a second one extends the time";
  EXPECT_EQ(Garage::Chosen(player, kOriole).vehicle, kOriole);

  ann.Send(TCM_VEHICLE_DELETE{.VehicleStdID = kOriole});
  ann.Send(TCM_VEHICLE_RANKUP{.VehicleStdID = kOriole});
  ann.Settle();
  ASSERT_TRUE(Garage::Find(player, kOriole)) << "the time isn't over yet";
  EXPECT_EQ(Garage::Find(player, kOriole)->rank, 1u) << "lent vehicles can't be upgraded";

  clock.Advance(double(2 * day + 10));
  ann.Settle();
  EXPECT_EQ(ann.Await<TSM_VEHICLE_TIMEOUT>().VehicleID, kOriole);
  EXPECT_THROW(Garage::Chosen(player, kOriole), Refused);
  ann.Send(TCM_VEHICLE_DELETE{.VehicleStdID = kOriole});
  EXPECT_EQ(ann.Await<TSM_VEHICLE_DEL>().VehicleID, kOriole);
  EXPECT_EQ(Equips::All(player).size(), weapons) << "its guns are removed with it";
}

}  // namespace
