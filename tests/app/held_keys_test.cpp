// What a player holds works again after whatever has interrupted it, and ends when they let go.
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
