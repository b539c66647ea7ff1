// Battles of two players by each set of rules, from the first flag to the report that both read.
#include "battle/arena/ArenaFlag.h"
#include "battle/results/BattleReportDataManager.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "tests/rig/BattleRig.h"
#include "ui/binding.h"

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
    Place at = battle.plan.map.flags[0];
    if (GetParam() == EBattleMode::EBattleModeCenterFlag) at.x = 248, at.z = 218;  // on its shore
    battle.MoveTo(first, at);
    ASSERT_TRUE(rig.Until([&] { return rig[1].In([&] { return Seen(0)->Camp == int(first.camp); }); }));
    EXPECT_TRUE(rig.Until([&] { return rig[0].In([] { return Seen(0)->Distance() < 25; }); }));
    if (GetParam() == EBattleMode::EBattleModeMultiFlag) {
      ASSERT_TRUE(rig.Until([&] { return rig[1].In([] { return Seen(0)->IsHeld(); }); }));
      battle.MoveTo(first, battle.plan.map.flags[1]);
      battle.Score(first.camp, 250);  // as after some minutes
    }
  }
  for (int step = 0; step < 400 && !battle.Over(); ++step) rig.Step(0.4);  // nobody drives
  for (BattleRig::Game& game : rig.games) {
    ASSERT_TRUE(rig.Until([&] { return Report(game).has_value(); }));
    EXPECT_EQ(Report(game)->winnerCamp, first.camp);
    EXPECT_EQ(Report(game)->winReason, std::uint32_t(reason));
  }
}

INSTANTIATE_TEST_SUITE_P(, OnlineRules,
                         testing::Values(EBattleMode::EBattleModeCenterFlag, EBattleMode::EBattleModeMultiFlag,
                                         EBattleMode::EBattleModeKillCount));

TEST(OnlineWatching, PlayersTalkAndTheDeadOneLooksThroughHisFriend) {
  BattleRig rig({.players = 2, .targets = 2, .map = "Twinford", .mode = EBattleMode::EBattleModeMultiFlag});
  const auto text = [&](BattleRig::Game& game, const char* label) {
    return game.In([&] {
      const auto found = UIBinding::GetUIComponet<engine::Label>(GameArenaManager::CanvasRootGameObject(), label);
      return found && found->Node().Active() ? found->Text() : "";
    });
  };
  for (const char* input : {"key return tap", "key tab tap", "text Good luck", "key return tap"}) {
    rig[0].Play(input);
    rig.Run(0.2);
  }
  for (BattleRig::Game& game : rig.games) EXPECT_TRUE(text(game, "Line1").ends_with("P0: Good luck")) << text(game, "Line1");

  Battle& battle = rig.Battle();
  battle.Kill(*battle.SeatOf("0"), *battle.SeatOf("1"));
  rig.Run(4);
  EXPECT_EQ(text(rig[0], "SpectatorsPlayer"), "P0");
  rig[0].Play("key right tap");
  rig.Run(0.5);
  EXPECT_EQ(rig[0].In([] { return VehicleLocalPlayer::GetVehicle()->GetVehicleID(); }), 3);
  EXPECT_EQ(text(rig[1], "SpectatorsPlayer"), "") << "he lives";
}
