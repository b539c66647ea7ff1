/*
 * Checks in a lobby with one player that a vehicle's reward bonus adds silver in its first battles
 * against other players and then runs out.
 */
#include "localserver/battle/Earnings.h"
#include "protocol/PROTO_DOUBLE_REWARD.h"
#include "tests/rig/LobbyClient.h"

using namespace localserver;
using namespace PROTO_DOUBLE_REWARD;

namespace {

// Bonuses for the first battles in a gold vehicle.
TEST(VehicleRewards, AreUsedUpByBattles) {
  constexpr std::uint32_t kOriole = 110050;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const Player player = world.lobby.Online().front();
  const auto left = [&] {
    ann.Send(TCM_DOUBLE_VEHICLE{.vehicle_id = kOriole});
    return ann.Await<TSM_DOUBLE_VEHICLE>().double_list;
  };
  // Runs the lobby's changes on made-up earnings and adds up what this bonus brings. A call for a
  // normal match uses up one battle.
  const auto bonus = [&](EMatchMode mode) {
    BattleResult result;
    result.matchMode = mode;
    BattleResult::Of of;
    of.report.stdVehicleID = kOriole;
    Earned earned{player, result, of, {.base = 100}, {.base = 2000}};
    for (const auto& change : world.lobby.Part<Earnings>().changes) change(earned);
    std::uint32_t silver = 0;
    for (const auto& one : earned.silver.bonus)
      if (one.name == "ID_VehicleAddReward") silver += one.amount;
    return silver;
  };
  ASSERT_EQ(left().size(), 2u);
  const std::uint32_t battles = left().front().max_count;
  // This call must not use up a battle either, or the last round of the loop would get 0. The 2000
  // expected there equal the base silver.
  EXPECT_EQ(bonus(EMatchMode::EMatchModePVEEscort), 0u) << "the bonus only applies against players";
  for (std::uint32_t battle = 0; battle < battles; ++battle) EXPECT_EQ(bonus(EMatchMode::EMatchModeNormal), 2000u);
  EXPECT_EQ(bonus(EMatchMode::EMatchModeNormal), 0u);
  EXPECT_TRUE(left().empty());
}

}  // namespace
