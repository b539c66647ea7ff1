// What a player holds works again after whatever has interrupted it, and ends when they let go.
#include "core/util/Geometry.h"
#include "tests/rig/BattleRig.h"

namespace {

constexpr std::uint32_t kMidge = 110037;  // a helicopter

struct HeldKeys : testing::Test {
  localserver::Seat& Own() { return *battle.Battle().Find(1); }
  void Press(const std::string& key, const char* how, double seconds = 0.5) {
    battle[0].Play("key " + key + " " + how);
    battle.Run(seconds);
  }
  std::uint32_t Shots(double seconds) {  // fired in this time
    const std::uint32_t before = Own().stats[BATTLEPROP::EBattleStatAtkCount];
    battle.Run(seconds);
    return Own().stats[BATTLEPROP::EBattleStatAtkCount] - before;
  }
  float Way(double seconds) {  // metres
    const engine::Vec3 from = battle[0].Place(1);
    battle.Run(seconds);
    return GameUtil::DistanceWithoutY(battle[0].Place(1), from);
  }

  BattleRig battle{{.players = 2, .vehicle = kMidge}};
};

}  // namespace

TEST_F(HeldKeys, FireAgainAfterAScreenAndARespawn) {
  Press("left-button", "down");
  for (const char* screen : {"m", "escape"}) {
    Press(screen, "tap", 1);
    EXPECT_EQ(Shots(4), 0u) << screen;
    Press(screen, "tap");
    EXPECT_GT(Shots(4), 0u) << screen;
  }
  battle.Battle().Kill(Own(), *battle.Battle().Find(2));
  EXPECT_TRUE(battle.Until([this] { return !Own().dead; }));
  EXPECT_GT(Shots(4), 0u);
  Press("left-button", "up", 1);
  EXPECT_EQ(Shots(4), 0u);
}

TEST_F(HeldKeys, FireAfterTheChat) {
  Press("return", "tap");
  Press("left-button", "down");
  EXPECT_EQ(Shots(2), 0u);
  Press("return", "tap");
  EXPECT_GT(Shots(4), 0u);
  Press("return", "tap");
  Press("left-button", "up", 1);
  EXPECT_EQ(Shots(4), 0u);
}

TEST_F(HeldKeys, SlideAgainAfterAScreen) {
  Press("q", "down");
  Press("tab", "down");
  Press("tab", "up");
  EXPECT_GT(Way(1), 5);
  Press("q", "up", 1);
  for (const char* screen : {"escape", "return"}) {
    for (const char* how : {"down", "up"}) {  // under the screen
      Press(screen, "tap", 1);
      Press("e", how);
      Press(screen, "tap", 1);
      EXPECT_EQ(Way(1) > 5, how == std::string("down")) << screen;
    }
  }
}

TEST_F(HeldKeys, SlideToTheNewestSide) {
  const auto aside = [this] {  // metres to the right
    const engine::Vec3 from = battle[0].Place(1);
    const float angle = battle[0].In([] { return GameArenaManager::Manager()->GetVehicle(1)->GetAngle(); });
    battle.Run(1);
    return Dot(battle[0].Place(1) - from, GameUtil::GetAngleVector(angle + 90));
  };
  for (const auto& [first, then, way] : {std::tuple{"q", "e", 1}, std::tuple{"e", "q", -1}}) {
    Press(first, "down");
    Press(then, "down", 1);
    EXPECT_GT(aside() * float(way), 5) << then;
    Press(then, "up", 1);
    EXPECT_LT(aside() * float(way), -5) << first;
    Press(first, "up", 1);
  }
}
