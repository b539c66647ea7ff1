// Battles of two players in each mode, from the first flag to the report that both get.
#include "base/Format.h"
#include "battle/arena/ArenaFlag.h"
#include "battle/arena/BattleReportDataManager.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "engine/ui/label.h"
#include "engine/ui/touch.h"
#include "tests/rig/BattleRig.h"
#include "ui/binding.h"

using namespace localserver;
using namespace BATTLEPROP;

namespace {

// Checks that what the server's Battle decides reaches the right clients. Tests either change the
// battle directly with Kill, Hurt, MoveTo and Score, or send keys and touches to one client, and
// then read labels, flags and reports inside the clients through In. Seats go by the player's
// index as text, "0" for the first. Time has to run between a change and its check, so that the
// news can arrive.
struct OnlineRules : testing::TestWithParam<EBattleMode> {
  std::optional<PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT> Report(BattleRig::Game& game) {
    return game.In([] { return BattleReportDataManager::Ins().ArenaReportData; });
  }
};

// The flag as this client knows it; null if there is none.
ArenaFlag* Seen(std::size_t flag) {
  // Each client has its own list, so this must be called inside In. The list keeps ownership of
  // the flag.
  return flag < ArenaFlags::Ins().all.size() ? ArenaFlags::Ins().all[flag].get() : nullptr;
}

}  // namespace

TEST_P(OnlineRules, TheFirstPlayerWins) {
  BattleRig rig({.map = "Twinford", .mode = GetParam()});
  Battle& battle = rig.Battle();
  Seat &first = *battle.SeatOf("0"), &second = *battle.SeatOf("1");
  // Only the centre flag mode ends with the flag as the reason; the mode with several flags
  // reports the kill count, just like the kill mode.
  const EBattleWinReason reason =
      GetParam() == EBattleMode::EBattleModeCenterFlag ? EBattleWinReasonOccupyFlag : EBattleWinReasonKillCount;
  if (GetParam() == EBattleMode::EBattleModeKillCount) {
    EXPECT_FALSE(rig[0].In([] { return Seen(0); }));
    for (std::uint32_t kills = 0; kills < battle.rule.needScore; ++kills) {
      // The victim must be back before the next kill, so each round waits for the respawn.
      ASSERT_TRUE(rig.Until([&] { return !second.dead; }));
      battle.Kill(second, first);
    }
  } else {
    // A copy of the flag's place, so the height and heading stay and only x and z change.
    Place at = battle.plan.map.flags[0];
    at.x = 248;
    at.z = 218;  // on the shore beside the flag, which is in the river
    battle.MoveTo(first, at);
    // Asks the enemy's client, so the change of camp must have reached the other side too.
    ASSERT_TRUE(rig.Until([&] { return rig[1].In([&] { return Seen(0)->Camp == int(first.camp); }); }));
    EXPECT_TRUE(rig.Until([&] { return rig[0].In([] { return Seen(0)->Distance() < 25; }); }));
    if (GetParam() == EBattleMode::EBattleModeMultiFlag) {
      // The first player may leave for the second flag only once the first one counts as held.
      ASSERT_TRUE(rig.Until([&] { return rig[1].In([] { return Seen(0)->IsHeld(); }); }));
      battle.MoveTo(first, battle.plan.map.flags[1]);
      battle.Score(first.camp, 250);  // as if some minutes had passed
    }
  }
  battle.quit = nullptr;                                                   // otherwise idle players are removed
  // At most 400 steps of 0.4 s, or 160 s of battle.
  for (int step = 0; step < 400 && !battle.Over(); ++step) rig.Step(0.4);  // large steps: no vehicle moves
  for (BattleRig::Game& game : rig.games) {
    ASSERT_TRUE(rig.Until([&] { return Report(game).has_value(); }));
    EXPECT_EQ(Report(game)->winnerCamp, first.camp);
    EXPECT_EQ(Report(game)->winReason, std::uint32_t(reason));
  }
}

INSTANTIATE_TEST_SUITE_P(, OnlineRules,
                         testing::Values(EBattleMode::EBattleModeCenterFlag, EBattleMode::EBattleModeMultiFlag,
                                         EBattleMode::EBattleModeKillCount));

TEST(OnlineWatching, PlayersChatAndADeadPlayerWatchesATeammate) {
  BattleRig rig({.players = 2, .targets = 2, .map = "Twinford", .mode = EBattleMode::EBattleModeMultiFlag});
  // A hidden label counts as empty, just like a missing one, so the checks below are about what
  // the player can see.
  const auto text = [&](BattleRig::Game& game, const char* label) {
    return game.In([&] {
      const auto found = UIBinding::GetUIComponet<engine::Label>(GameArenaManager::CanvasRootGameObject(), label);
      return found && found->Node().Active() ? found->Text() : "";
    });
  };
  // Each input gets 0.2 s, so the chat has dealt with one before the next comes.
  for (const char* input : {"key return tap", "key tab tap", "text Good luck", "key return tap"}) {
    rig[0].Play(input);
    rig.Run(0.2);
  }
  // Only the end is compared, as the line may have something in front of the name.
  for (BattleRig::Game& game : rig.games)
    EXPECT_TRUE(text(game, "Line1").ends_with("P0: Good luck")) << text(game, "Line1");

  Battle& battle = rig.Battle();
  battle.Kill(*battle.SeatOf("0"), *battle.SeatOf("1"));
  rig.Run(4);
  EXPECT_EQ(text(rig[0], "SpectatorsPlayer"), "") << "they look at their own wreck";
  rig[0].Play("key right tap");
  rig.Run(0.5);
  // While watching, the local player's vehicle is the watched one: 3, no longer their own.
  EXPECT_EQ(rig[0].In([] { return VehicleLocalPlayer::GetVehicle()->GetVehicleID(); }), 3);
  EXPECT_NE(text(rig[0], "SpectatorsPlayer"), "");
  EXPECT_EQ(text(rig[1], "SpectatorsPlayer"), "") << "the player isn't destroyed";
}

// The large map shows where both sides spawn. A player marks a place on it: teammates see the sign for two seconds,
// enemies never.
TEST(OnlineMap, AMarkIsSeenByTeammatesOnly) {
  BattleRig rig({.players = 3, .map = "Twinford"});
  rig[0].Play("key m tap");
  rig.Run(0.3);
  // Counts active nodes only, so a sign that has been hidden again is no longer seen.
  const auto marks = [&](std::size_t player, const char* name) {
    return rig[player].In([name] {
      std::vector<Ref<engine::Node>> marks;
      engine::FindAllBelow(*engine::Find("MapOutline"), name, marks, engine::Include::Active);
      return marks.size();
    });
  };
  const auto seen = [&](std::size_t player) { return marks(player, "Sign") > 0; };
  EXPECT_EQ(marks(0, "Birth"), 2u);
  const engine::Vec2 middle = rig[0].In([] { return engine::ToScreen(*engine::Find("MapOutline")); });
  // Player 2 is the teammate who must see the mark, player 1 the enemy who must not.
  for (const char* how : {"down", "up"}) {
    rig[0].Play(Format("touch 0 {0} {1} {2}", how, middle.x + 60, middle.y));
    rig.Step();
  }
  ASSERT_TRUE(rig.Until([&] { return seen(2); }));
  EXPECT_TRUE(seen(0));
  double shown = 0;
  // Counts 0.05 s per step, so two seconds are about 40 steps and the tolerance of 0.11 allows two
  // steps either way. The enemy is checked at every one of them, and the limit of 10 s ends the
  // loop if the sign stays.
  for (; seen(2) && shown < 10; shown += 0.05) {
    EXPECT_FALSE(seen(1));
    rig.Step();
  }
  EXPECT_NEAR(shown, 2, 0.11);
}

TEST(OnlineStatus, ThePlayerIsHitDiesWaitsAndReturns) {
  BattleRig rig({.players = 2, .map = "Twinford"});
  const auto text = [&](const char* label) {
    return rig[0].In([&] {
      const auto found = engine::Find(label);
      return found ? found->Get<engine::Label>()->Text() : "";
    });
  };
  Battle& battle = rig.Battle();
  Seat &own = *battle.SeatOf("0"), &enemy = *battle.SeatOf("1");
  // Read before any harm is done: the later checks expect 1000 less than this, and after the
  // respawn exactly this text again.
  const std::string whole = text("VehicleHp");
  battle.Hurt(own, enemy, 1000, PROTO_ARENA_LOGIC::eDamage_Normal);
  rig.Run(2);
  EXPECT_EQ(std::stoi(text("VehicleHp")), std::stoi(whole) - 1000);
  battle.Kill(own, enemy);
  rig.Run(2.5);
  EXPECT_EQ(text("KillerNameText"), "P1");
  // Kept to compare with the text 3 s later, which must differ if the countdown runs.
  const std::string waits = text("ReliveTime");
  EXPECT_TRUE(waits.starts_with("Respawn in ")) << waits;
  rig.Run(3);
  EXPECT_NE(text("ReliveTime"), waits);
  EXPECT_TRUE(rig.Until([&] { return rig[0].Alive(int(own.id)); }));
  rig.Run(2);
  EXPECT_EQ(text("VehicleHp"), whole);
  // Joined, the two are empty only if both are.
  EXPECT_EQ(text("ReliveTime") + text("KillerNameText"), "");
}
