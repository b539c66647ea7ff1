/*
 * Plays the server against a running battle and checks how the client shows, triggers and removes
 * traps, and how it keeps buffs. Vehicles are placed first, then Begin starts the battle, Lay or
 * LayTrap hands over a TSM_NEW_TRAP record, and Run lets time pass. Results are read from the
 * bullet that BulletManager holds under the trap's ID, from effects in the scene, or from the
 * TCM_TRIGGLE_TRAP records the client has sent. Sent counts from the start of a test, so a later
 * look includes earlier reports.
 */
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/traps/DisturbBulletTrap.h"
#include "core/util/Geometry.h"
#include "engine/engine.h"
#include "engine/render/renderer.h"
#include "engine/scene.h"
#include "tests/battle/weapons/WithServer.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

struct Traps : WithServer {
  static constexpr std::uint32_t kMines = 20010, kDecoys = 10007;  // StdTrap
  // Distances are in thousandths of a scene unit: the trap triggers within 3, damages within 8 and
  // can be seen within 14. The tests place their vehicles around these limits. The current turn
  // goes along, so the trap starts now.
  static void Lay(std::uint32_t id, std::uint32_t row, int owner, engine::Vec3 at) {
    LayTrap({.RemoteID = std::uint32_t(owner),
             .trapID = id,
             .trapStdID = row,
             .triggleDistance = 3000,
             .damageDistance = 8000,
             .viewDistance = 14000,
             .needTriggle = true,
             .gameTurn = LockStepManager::Instance().GameTurn(),
             .triggerTime = 1500},
            at);
  }
  // The trap has to exist, because the result of Find is used unchecked. One without a mesh
  // renderer counts as unseen.
  static bool Seen(std::uint32_t id) {
    const auto renderer = BulletManager::Find(int(id))->GetGameObject()->GetBelow<engine::MeshRenderer>();
    return renderer && renderer->Enabled();
  }
  // Effects of this name that are shown.
  static int Shown(std::string_view effect) {
    int shown = 0;
    for (const engine::Node* root : engine::Engine::Current().activeScene->roots)
      if (root->name == "_RT_ParticleManager_")
        for (const engine::Node* one : root->Children()) shown += one->name == effect && one->Active();
    return shown;
  }
};

}  // namespace

TEST_F(Traps, AMineIsSeenFromNearAndReportedOnce) {
  const auto own = Vehicle(1, {0, kGround, 0}), enemy = Vehicle(2, {60, kGround, 0}),
             beside = Vehicle(3, {0, kGround, 70});
  enemy->ArenaCamp = 1;
  Begin();
  Lay(7, kMines, 2, {0, kGround, 40});
  Run(0.2);
  EXPECT_FALSE(Seen(7));
  own->IsFreeView = true;  // a spectator who flies over the battle
  Run(0.1);
  EXPECT_TRUE(Seen(7));
  own->IsFreeView = false;
  // The mine was 40 away and hidden. Now it is 10 away, inside the view distance of 14 but outside
  // the trigger distance of 3, so it is seen and not yet reported.
  own->SetLogicPosition({0, kGround, 30});
  own->SynVheicleStateImmediate(0);
  Run(0.2);
  EXPECT_TRUE(Seen(7));
  EXPECT_TRUE(Sent<TCM_TRIGGLE_TRAP>().empty());

  // This vehicle is now 1 from the mine and triggers it. The other one stops 6 away, too far to
  // trigger but within the damage distance of 8, which makes two hits in one report.
  own->SetLogicPosition({0, kGround, 39});
  own->SynVheicleStateImmediate(0);
  beside->SetLogicPosition({0, kGround, 46});
  beside->SynVheicleStateImmediate(0);
  Run(2);
  const auto reports = Sent<TCM_TRIGGLE_TRAP>();
  ASSERT_EQ(reports.size(), 1u);
  EXPECT_EQ(reports[0]->trapID, 7u);
  EXPECT_EQ(reports[0]->HitInfo.size(), 2u);  // vehicles nearby are damaged, too
  Receive(TSM_DEL_TRAP{.trapID = {7}});
  EXPECT_FALSE(BulletManager::Find(7));
}

TEST_F(Traps, MinesAndFiresStayWhenTheirOwnerContinuesInAnotherVehicle) {
  constexpr std::uint32_t kFire = 10008;
  Vehicle(1, {0, kGround, 0});
  Vehicle(2, {60, kGround, 0})->ArenaCamp = 1;
  Begin();
  Lay(7, kMines, 2, {0, kGround, 10});
  Lay(8, kFire, 2, {0, kGround, 12});
  Run(0.2);
  // The new vehicle under the same ID is another object, so its camp has to be set again. The mine
  // must name it as owner from now on, whereas removal without a successor takes the mine along.
  const auto next = Vehicle(2, {-60, kGround, 0});  // takes the place of the first
  next->ArenaCamp = 1;
  Run(0.2);
  ASSERT_TRUE(BulletManager::Find(7));
  EXPECT_EQ(BulletManager::Find(7)->BulletOwer(), next);
  EXPECT_TRUE(Seen(7));
  EXPECT_EQ(Shown("burning_ground"), 1);
  arena->RemoveVehicle(2);
  Run(0.2);
  EXPECT_FALSE(BulletManager::Find(7));
}

TEST_F(Traps, BuffsStackUntilTheServerRemovesThem) {
  constexpr std::uint32_t kRepair = 1005;  // StdScienceBuff
  const auto tank = Vehicle(1, {0, kGround, 0});
  Begin();
  const auto add = [](std::uint32_t id, std::uint32_t buff) {
    TSM_ADD_BUFFER added{.RemoteID = 1};
    added.buffers.push_back({.BufferID = id, .StdBufferID = buff, .BufferTime = 8000});
    Receive(std::move(added));
  };
  const auto icons = [&] { return tank->EffectManager().Icons(6, BattleEffectManager::IconsFor::OwnList); };
  const auto remove = [](std::uint32_t id) { Receive(TSM_REMOVE_BUFFER{.RemoteID = 1, .buffers = {id}}); };
  add(1, kRepair);
  add(2, kRepair);
  Run(1);
  ASSERT_EQ(icons().size(), 1u);
  EXPECT_NEAR(tank->EffectManager().FindEffect(kRepair)->TimeLeft(), 7, 0.2);
  // Both buffs come from the same row and share one icon. It stays until the last instance is
  // removed.
  remove(1);
  EXPECT_EQ(icons().size(), 1u);
  remove(2);
  EXPECT_TRUE(icons().empty());

  add(3, kRepair);
  // Death clears the buffs, and one that arrives afterwards must not be taken on either.
  tank->OnDie(0, false, 0);
  EXPECT_TRUE(tank->EffectManager().BattleEffects().empty());
  add(4, kRepair);
  EXPECT_TRUE(tank->EffectManager().BattleEffects().empty()) << "wrecks have no buffs";
}

TEST_F(Traps, FireAndGasStayWhenTheirOwnerIsDestroyed) {
  constexpr std::uint32_t kFire = 10008, kGas = 10014;
  const auto own = Vehicle(1, {0, kGround, 0}), enemy = Vehicle(2, {30, kGround, 0});
  enemy->ArenaCamp = 1;
  Begin();
  Lay(7, kFire, 2, {0, kGround, 10});
  Lay(8, kFire, 2, {5, kGround, 10});  // they overlap
  Lay(9, kGas, 2, {30, kGround, 0});
  Run(3);
  // The two fires are 5 apart and share one shown effect. The count must stay 1 when trap 7 goes,
  // since trap 8 still burns, and drop to 0 only with trap 8.
  EXPECT_EQ(Shown("burning_ground"), 1);
  EXPECT_EQ(Shown("gas_cloud"), 1);
  enemy->OnDie(0, false, 0);
  Run(0.2);
  EXPECT_EQ(Shown("burning_ground"), 1);
  EXPECT_EQ(Shown("gas_cloud"), 1);
  Receive(TSM_DEL_TRAP{.trapID = {7, 9}});
  Run(0.2);
  EXPECT_EQ(Shown("burning_ground"), 1) << "the other place still burns";
  EXPECT_EQ(Shown("gas_cloud"), 0);
  Receive(TSM_DEL_TRAP{.trapID = {8}});
  EXPECT_EQ(Shown("burning_ground"), 0);
}

TEST_F(Traps, SmokeStaysWhereItWasReleased) {
  constexpr std::uint32_t kSmoke = 10002;
  Vehicle(1, {0, kGround, 0});
  Vehicle(2, {50, kGround, 0});  // has moved on before this player joins
  Begin();
  // The owner stands about 41 from here, so smoke that appeared at the vehicle would fail the
  // distance check below.
  Lay(7, kSmoke, 2, {10, kGround, 10});
  Run(0.2);
  const auto smoke = engine::Find("smoke_veil");
  ASSERT_TRUE(smoke);
  EXPECT_LT(Distance(smoke->Position(), {10, kGround, 10}), 1);
}

TEST_F(Traps, DecoysFlyOutBehindTheVehicle) {
  const auto tank = Vehicle(1, {0, kGround, 0});
  Begin();
  Lay(9, kDecoys, 1, {0, kGround, 0});
  Run(0.9);
  // One trap releases two bullets. Deleting the trap ends them, and the references held here turn
  // empty.
  const auto decoys = DecoysOf(*tank);
  ASSERT_EQ(decoys.size(), 2u);
  for (const BulletRef& decoy : decoys) EXPECT_LT(decoy->Position.z, 0);
  Receive(TSM_DEL_TRAP{.trapID = {9}});
  EXPECT_FALSE(decoys[0]);
  EXPECT_TRUE(DecoysOf(*tank).empty());
}

TEST_F(Traps, AMissileGoesForTheDecoysOfArtillery) {
  constexpr int kArtillery = 110034;
  const auto tank = Vehicle(1, {0, kGround, -90}, 0, kBulwark), gun = Vehicle(2, {0, kGround, 60}, 0, kArtillery);
  gun->ArenaCamp = 1;
  gun->AntiDaoDan = true;
  Begin();
  Lay(9, kDecoys, 2, {0, kGround, 60});
  Run(0.8);
  tank->ActiveWeapon(EVehicleEquipmentType::Equipment_Missile);
  const int turn = LockStepManager::Instance().GameTurn();
  // The missile is aimed straight at vehicle 2, so an end more than 4 away from it, without a
  // vehicle hit, shows that the decoys drew it off.
  Gun(tank).OnServerTriggerSkill(
      {.at = {0, kGround + 1, 60}, .target = 2, .preTurn = turn, .curTurn = turn, .TriggerTime = 1});
  BattleBulletBase* missile = nullptr;
  for (const BulletRef& bullet : BulletManager::AliveBullets())
    if (bullet->BulletOwer() == tank) missile = bullet.get();
  ASSERT_TRUE(missile);
  for (int i = 0; i < 1000 && missile->IsAlive(); ++i) Step(0.01);
  EXPECT_EQ(missile->GetHitEnity().HitType, HitType_SelfDestory);
  EXPECT_FALSE(missile->GetHitEnity().HitVehicle);
  EXPECT_GT(Distance(missile->GetHitEnity().HitPos, gun->GetPosition()), 4);
}

TEST_F(Traps, ACrateComesDownAndIsPickedUpByTheNearest) {
  constexpr std::uint32_t kDropCrate = 10023;  // for all players
  const auto own = Vehicle(1, {0, kGround, 0}), other = Vehicle(2, {1, kGround, 31});
  Begin();
  // Vehicle 1 is the owner, yet vehicle 2 gets the crate: it stands about 1.4 from the landing
  // place, while vehicle 1 is 30 away. Nothing may be reported during the descent.
  Lay(5, kDropCrate, 1, {0, kGround + 30, 30});
  Run(1);
  const BulletRef crate = BulletManager::Find(5);
  EXPECT_GT(crate->Position.y, kGround + 10);
  EXPECT_TRUE(Sent<TCM_TRIGGLE_TRAP>().empty());
  Run(4);
  EXPECT_NEAR(crate->Position.y, kGround, 0.2);
  const auto reports = Sent<TCM_TRIGGLE_TRAP>();
  ASSERT_EQ(reports.size(), 1u);
  ASSERT_EQ(reports[0]->HitInfo.size(), 1u);
  EXPECT_EQ(reports[0]->HitInfo[0].HitRemoteID, 2u);
}

TEST_F(Traps, TheKillerReachesTheCrateOfAWreck) {
  constexpr std::uint32_t kCrate = 10022;
  const auto own = Vehicle(1, {0, kGround, -30}), wreck = Vehicle(2, {0, kGround, 0});
  wreck->ArenaCamp = 1;
  Begin();
  wreck->OnDie(0, false, 0);
  // Without a targetPos, LayTrap fills in the wreck's own position, which gives no direction. The
  // crate must still land 8 from the wreck on the side of vehicle 1.
  LayTrap({.RemoteID = 1, .trapID = 4, .trapStdID = kCrate}, wreck->GetPosition());  // the killer's place isn't named
  EXPECT_NEAR(BulletManager::Find(4)->Position.z, -8, 0.5);
  TTrap crate{.RemoteID = 1, .trapID = 5, .trapStdID = kCrate, .triggleDistance = 4000, .needTriggle = true};
  // Fixed at z -30 for the later crates too, although the vehicle drives on in the meantime.
  crate.targetPos.Make() = GameUtil::ToServerPos(own->GetPosition());
  LayTrap(crate, wreck->GetPosition());
  Order(own, ControlEvent::ForwardBegin);
  Run(6);
  ASSERT_EQ(Sent<TCM_TRIGGLE_TRAP>().size(), 1u);
  EXPECT_TRUE(Sent<TCM_TRIGGLE_TRAP>()[0]->HitInfo.empty()) << "its damage radius is 0";

  for (const int layer : {GameActor::LAYER_BUNKER, GameActor::LAYER_NO_MOVEABLE}) {  // a house, deep water
    // The obstacle covers the usual place at z -8. The crate must keep its distance of 8 from the
    // wreck but move to the side, where z is near 0.
    const auto obstacle = Block({0, kGround, -8}, {6, 8, 6}, layer);
    ++crate.trapID;
    LayTrap(crate, wreck->GetPosition());
    const engine::Vec3 place = BulletManager::Find(int(crate.trapID))->Position;
    EXPECT_NEAR(Distance(place, wreck->GetPosition()), 8, 0.5);
    EXPECT_NEAR(place.z, 0, 0.5) << "beside the obstacle";
    engine::DestroyNow(obstacle);
  }
}

TEST_F(Traps, ACrateFloatsOnWater) {
  constexpr std::uint32_t kSupply = 10021;
  Vehicle(1, {0, kGround, 0});
  Begin();
  Block({0, kGround + 1, 30}, {20, 2, 20}, GameActor::LAYER_WATER);
  Lay(5, kSupply, 1, {0, kGround, 30});
  Run(0.1);
  EXPECT_NEAR(BulletManager::Find(5)->Position.y, kGround + 1.6f, 0.1f);
}

TEST_F(Traps, AHelicoptersCrateComesFromTheHelicopter) {
  constexpr std::uint32_t kSupply = 10021;
  constexpr int kHelicopter = 110039;
  const auto own = Vehicle(1, {0, kGround, 0}, 0, kHelicopter);
  Begin();
  Lay(5, kSupply, 1, {0, kGround, 20});
  // The position in the message is where the crate lands, not where it starts. At first it is near
  // the helicopter at z 0 and more than 5 up, and 8 s later it lies at z 20.
  Run(0.1);
  const BulletRef crate = BulletManager::Find(5);
  EXPECT_NEAR(crate->Position.z, 0, 2);
  EXPECT_GT(crate->Position.y, kGround + 5);
  Run(8);
  EXPECT_NEAR(crate->Position.z, 20, 0.1);
  EXPECT_NEAR(crate->Position.y, kGround, 0.2);
  LayTrap({.RemoteID = 1, .trapID = 6, .trapStdID = kSupply}, {0, kGround, 20});  // the server doesn't say since when
  EXPECT_GT(BulletManager::Find(6)->Position.y, kGround + 5);
}

TEST_F(Traps, ADroneDropsABoxForTheNearest) {
  constexpr std::uint32_t kBox = 10031;
  const auto own = Vehicle(1, {-3.5f, kGround, 3}), nearest = Vehicle(2, {2.5f, kGround, 3});
  Begin();
  // Vehicle 2 is 2.5 from the box and vehicle 1 is 3.5 away, just outside the trigger distance of
  // 3.
  Lay(6, kBox, 99, {0, kGround, 3});  // without an owner
  Run(5);
  EXPECT_TRUE(Sent<TCM_TRIGGLE_TRAP>().empty());
  Run(9);
  const auto reports = Sent<TCM_TRIGGLE_TRAP>();
  ASSERT_EQ(reports.size(), 1u);
  EXPECT_EQ(reports[0]->HitInfo.at(0).HitRemoteID, 2u);
  // No TSM_DEL_TRAP was sent, so the box is still there and gets reported again.
  Run(5);
  EXPECT_EQ(Sent<TCM_TRIGGLE_TRAP>().size(), 2u) << "the server has refused the first report";
}

TEST_F(Traps, ABoxCanBeTakenFromAsFarAsTheServerSays) {
  Vehicle(1, {0, kGround, 28});
  Begin();
  // Lay would set the trigger distance to 3. Here it is 30, so the vehicle 25 away takes the box
  // without moving.
  LayTrap({.trapID = 6, .trapStdID = 10031, .triggleDistance = 30000, .needTriggle = true}, {0, kGround, 3});
  Run(14);
  EXPECT_EQ(Sent<TCM_TRIGGLE_TRAP>().size(), 1u);
}
