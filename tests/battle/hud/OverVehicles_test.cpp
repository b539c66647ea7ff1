#include "battle/arena/BattleEvents.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "tests/rig/HudRig.h"

#include <gtest/gtest.h>

using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr std::uint32_t kHull = std::uint32_t(-1);

BattleEvents::Hit Shot(HudRig& hud, int hitter, int vehicle, int change, EDamageType kind = eDamage_Normal) {
  BattleEvents::Hit hit{
      .vehicle = hud.arena.GetVehicle(vehicle), .hitter = hud.arena.GetVehicle(hitter), .change = change};
  hit.record.slotID = kHull;
  hit.record.DamageType = kind;
  return hit;
}

}  // namespace

TEST(HudOverVehicles, NumbersRiseFromWhomThePlayerHits) {
  HudRig hud;
  hud.Begin();
  const auto hit = [&](int hitter, int change, EDamageType kind = eDamage_Normal) {
    BattleEvents::Ins().hit(Shot(hud, hitter, 2, change, kind));
  };
  hit(4, -900);  // somebody else's
  hit(1, -250);
  hit(1, -700, eDamage_BaoJi);
  hud.Step(0.15);
  EXPECT_EQ(hud.Text("Tip1"), "-250");
  EXPECT_EQ(hud.Text("Tip2"), "Critical -700");
  hud.Step(1);
  EXPECT_FALSE(hud.Shown("Tip1") || hud.Shown("Tip2"));
}

// A machine gun hits faster than numbers can start.
TEST(HudOverVehicles, NumbersNeverComeMuchLate) {
  HudRig hud;
  hud.Begin();
  for (int i = 0; i < 60; ++i) {
    BattleEvents::Ins().hit(Shot(hud, 1, 2, -10));
    hud.Step(0.02);
  }
  hud.Step(1.2);
  EXPECT_FALSE(hud.Shown("Tip1") || hud.Shown("Tip8"));
}

TEST(HudOverVehicles, WarnsWhileAnEnemySeesThePlayer) {
  HudRig hud;
  hud.Begin();
  for (const auto& [id, vehicle] : hud.arena.GetAllVehicles())
    if (id != 1) vehicle->SetLogicPosition({5000, 0, 0});
  hud.Step(1);
  EXPECT_FALSE(hud.Shown("ViewedInfo"));
  hud.Vehicle(2).SetLogicPosition({40, 0, 0});
  hud.Step(1);
  EXPECT_TRUE(hud.Shown("ViewedInfo"));
  hud.Look("spotted");
  hud.arena.RemoveVehicle(2);
  hud.Step(1);
  EXPECT_FALSE(hud.Shown("ViewedInfo"));
}
