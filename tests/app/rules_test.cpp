// Battles of two players by each set of rules, from the first flag to the report that both read.
#include "battle/arena/ArenaFlag.h"
#include "battle/results/BattleReportDataManager.h"
#include "tests/rig/BattleRig.h"

using namespace localserver;
using namespace BATTLEPROP;

namespace {

struct OnlineRules : testing::TestWithParam<EBattleMode> {
  std::optional<PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT> Report(BattleRig::Game& game) {
    return game.In([] { return BattleReportDataManager::Ins().ArenaReportData; });
  }
};

// What the first player sees of a flag.
ArenaFlag* Seen(std::size_t flag) { return flag < ArenaFlags::Ins().all.size() ? ArenaFlags::Ins().all[flag].get() : nullptr; }

}  // namespace

TEST_P(OnlineRules, TheFirstPlayerWins) {
  BattleRig rig({.map = "Twinford", .mode = GetParam()});
  Battle& battle = rig.Battle();
  Seat &first = *battle.SeatOf("0"), &second = *battle.SeatOf("1");
  EBattleWinReason reason = EBattleWinReasonOccupyFlag;
  if (GetParam() == EBattleMode::EBattleModeKillCount) {
    reason = EBattleWinReasonKillCount;
    EXPECT_FALSE(rig[0].In([] { return Seen(0); }));
    for (std::uint32_t kills = 0; kills < battle.rule.needScore; ++kills) {
      ASSERT_TRUE(rig.Until([&] { return !second.dead; }));
      battle.Kill(second, first);
    }
  } else {
    battle.MoveTo(first, battle.plan.map.flags[0]);
    ASSERT_TRUE(rig.Until([&] { return rig[1].In([&] { return Seen(0)->Camp == int(first.camp); }); }));
    EXPECT_TRUE(rig.Until([&] { return rig[0].In([] { return Seen(0)->Distance() < 20; }); }));
    if (GetParam() == EBattleMode::EBattleModeMultiFlag) {
      ASSERT_TRUE(rig.Until([&] { return rig[1].In([] { return Seen(0)->IsHeld(); }); }));
      battle.MoveTo(first, battle.plan.map.flags[1]);
      battle.Score(first.camp, 250);  // as after some minutes
    }
  }
  for (int minutes = 0; minutes < 4 && !rig.Until([&] { return battle.Over(); }); ++minutes) {}
  for (BattleRig::Game& game : rig.games) {
    ASSERT_TRUE(rig.Until([&] { return Report(game).has_value(); }));
    EXPECT_EQ(Report(game)->winnerCamp, first.camp);
    EXPECT_EQ(Report(game)->winReason, std::uint32_t(reason));
  }
}

INSTANTIATE_TEST_SUITE_P(, OnlineRules,
                         testing::Values(EBattleMode::EBattleModeCenterFlag, EBattleMode::EBattleModeMultiFlag,
                                         EBattleMode::EBattleModeKillCount));
