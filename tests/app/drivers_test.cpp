// How the computer's vehicles drive and shoot on each map: a change of a map, a graph or the steering shows here.
// `bench_opponents` measures whole battles under all rules.
#include "localserver/battle/BattleMaps.h"
#include "tests/rig/DrivenBattle.h"
#include "tests/rig/DriverWatch.h"

using namespace localserver;

TEST(Drivers, DriveForwardsAndShootWhomTheyCanHit) {
  constexpr int kSeconds = 20, kSeats = 12;
  DriverStats all;
  int number = 0;
  for (const BattleMap& map : BattleMaps::All()) {
    SCOPED_TRACE(map.scene);
    LobbyRig rig;
    rig.Login("Ann");
    std::vector<EBattleMode> rules = map.modes;  // the maps take turns
    std::erase(rules, EBattleMode::EBattleModeTestDrive);
    BattlePlan plan = PlanBattle(rig, map, rules[std::size_t(number) % rules.size()], number, kSeats);
    plan.seconds = kSeconds;
    std::shared_ptr<const DriverStats> stats;
    DriveBattle(rig, std::move(plan), std::uint32_t(++number),
                [&](Battle& battle, Seat&) { stats = DriverWatch::Begin(battle); });
    EXPECT_GT(stats->metres, 100) << "somebody drives";
    EXPECT_LT(stats->stuck, 15) << "seconds, at " << stats->stuckAt.x << "," << stats->stuckAt.z;
    all.Add(*stats);
  }
  EXPECT_LT(all.ReverseShare(), 0.09);
  EXPECT_LT(all.WeavingShare(), 0.07);
  EXPECT_LT(all.BlindShare(), 0.08) << "of the time, they aim at a hidden enemy while another one is in sight";
  EXPECT_LT(all.PerMinute(all.friends), 0.4) << "hits on friends";
  EXPECT_LT(all.PerMinute(all.houses), 1.5) << "shells that hit a house before the target";
  EXPECT_LT(all.PerMinute(all.dropped), 3.5) << "enemies in sight that they no longer aim at";
  if (HasFailure()) std::puts(all.Text().c_str());
}
