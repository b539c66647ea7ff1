/*
 * Plays the items of a race from both sides: what the own player uses, touches or shoots must be
 * reported to the server, and what the server tells about rivals must show up here. Pack() and
 * Lay() stand in for the server's messages that hand out items and place boxes, Press() for the
 * player's button, and Sent() gives the reports that went out. The last two tests build a course
 * of two checkpoints and let the vehicle stand in a gate which counts only once it is named like a
 * checkpoint.
 */
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/race/RaceRoadCheckPointManage.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "battle/weapons/props/RaceBoxes.h"
#include "engine/physics/query.h"
#include "scene/camera/CameraView.h"
#include "tests/battle/weapons/WithServer.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

struct RaceItemsTest : WithServer {
  static constexpr int kMissile = 1, kMine = 2;  // StdScienceRace
  // Set before a test creates its vehicles, which need the race mode for their items and laps.
  RaceItemsTest() { ArenaMatch::Ins().BattleMode = EBattleMode::EBattleModeRacingRazi; }
  // Each message holds the whole pack, so an item that isn't listed is gone. Slots are numbered
  // from 0 in the given order: {kMine, kMissile} puts the missile in slot 1.
  static void Pack(std::initializer_list<int> items) {
    TSM_ITEMPACK_UPDATE pack;
    for (const int item : items) pack.items.push_back({.slotId = int(pack.items.size()), .itemid = item});
    Receive(std::move(pack));
  }
  static void Press(BattlePropSkillBase& item) {
    item.OnClientStartSkill();
    item.OnClientTriggerSkill();
  }
  // The default owner is the rival, since a player's own mine doesn't react to him.
  static void Lay(std::uint32_t id, std::uint32_t row, engine::Vec3 at, int owner = 2) {
    LayTrap({.RemoteID = std::uint32_t(owner),
             .trapID = id,
             .trapStdID = row,
             .triggleDistance = 2600,
             .damageDistance = 5000,
             .viewDistance = 90000,
             .needTriggle = true},
            at);
  }
};

}  // namespace

TEST_F(RaceItemsTest, AMissileFollowsARacerAndReportsItsHit) {
  const auto own = Vehicle(1, {0, kGround, -40}), rival = Vehicle(2, {3, kGround, 30});
  rival->ArenaCamp = 1;
  Begin();
  Pack({kMine, kMissile});
  ActorPropSkillManager& items = own->Race()->Items;
  const auto missile = items.GetSkillBySlotId(1);
  ASSERT_TRUE(missile && missile->TriggerNeedActived());
  // This item has to be selected before its button fires it.
  items.ActivePropSkill(missile);
  Press(*missile);
  Press(*missile);  // it is already used
  const auto uses = Sent<TCM_USE_ITEM>();
  ASSERT_EQ(uses.size(), 1u);
  EXPECT_EQ(uses[0]->itemId, kMissile);
  Pack({kMine});  // the missile flies on
  Run(5);
  const auto hits = Sent<TCM_ITEM_HIT>();
  ASSERT_EQ(hits.size(), 1u);
  // The hit carries the id that was given out with the use, by which the two messages belong
  // together.
  EXPECT_EQ(hits[0]->bulletId, uses[0]->bulletId);
}

TEST_F(RaceItemsTest, AnItemStaysSelectedWhenTheServerRemovesAUsedOne) {
  const auto own = Vehicle(1, {0, kGround, 0});
  Begin();
  ActorPropSkillManager& items = own->Race()->Items;
  Pack({kMissile, kMine});
  // Used without being selected; the selection is made on the other slot afterwards.
  Press(*items.GetSkillBySlotId(1));
  items.ActivePropSkill(items.GetSkillBySlotId(0));
  // The new list has one entry fewer. The selection must survive this, and point to the skill that
  // is now in slot 0.
  Pack({kMissile});
  ASSERT_TRUE(items.ActivedPropSkill());
  EXPECT_EQ(items.ActivedPropSkill(), items.GetSkillBySlotId(0));
}

TEST_F(RaceItemsTest, AMissileLocksOnlyOnRacersWithinItsReach) {
  constexpr int kDunlin = 110031;  // sees and fires further than the missile flies
  const auto own = Vehicle(1, {0, kGround, -117}, 0, kDunlin), rival = Vehicle(2, {0, kGround, 115});
  rival->ArenaCamp = 1;
  Begin();
  Pack({kMissile});
  Run(0.5);
  // The two are 232 m apart, which the gun can still reach. Selecting the missile must drop the
  // same target, as the shorter reach counts from then on.
  EXPECT_EQ(own->GetTurretFireAimedTarget(), rival);
  ActorPropSkillManager& items = own->Race()->Items;
  items.ActivePropSkill(items.GetSkillBySlotId(0));
  Run(0.1);
  EXPECT_FALSE(own->GetTurretFireAimedTarget());
}

TEST_F(RaceItemsTest, RivalsItemsAreSeen) {
  const auto own = Vehicle(1, {0, kGround, 40}), rival = Vehicle(2, {0, kGround, -40});
  rival->ArenaCamp = 1;
  Begin();
  TSM_USE_ITEM use{.remoteId = 2, .itemId = kMissile, .targetType = EHitTargetTypeVehicle, .targetId = 1};
  use.pos.Make() = {.y = kGround, .z = 40};
  Receive(use);
  ASSERT_EQ(BulletManager::AliveBullets().size(), 1u);
  // This reference becomes empty when the missile ends, which is what the test waits for.
  const BulletRef missile = BulletManager::AliveBullets().front();
  Run(4);
  EXPECT_FALSE(missile);
}

// Wherever the missile is when the hull reaches it.
TEST_F(RaceItemsTest, AMissileHitsARacerWhoDrivesTowardsIt) {
  const auto own = Vehicle(1, {0, kGround, 60}), rival = Vehicle(2, {0, kGround, -40});
  rival->ArenaCamp = 1;
  Begin();
  TSM_USE_ITEM use{.remoteId = 2, .itemId = kMissile, .targetType = EHitTargetTypeVehicle, .targetId = 1};
  use.pos.Make() = {.y = kGround, .z = 60};
  // The eight starts are 0.17 m apart, about half of the 0.33 m that the hull moves per frame. So
  // the two meet at different moments within a frame, and a hit that is missed between two frames
  // would show.
  for (int i = 0; i < 8; ++i) {
    SCOPED_TRACE(i);
    own->SetLogicPosition({0, kGround, 60 + 0.17f * float(i)});
    own->SynVheicleStateImmediate(0);
    Receive(use);
    // Also proves that the missile of the round before is gone.
    ASSERT_EQ(BulletManager::AliveBullets().size(), 1u);
    const BattleBulletBase* const missile = BulletManager::AliveBullets().front().get();
    // At most 4 s, so a missile that misses fails the test instead of blocking it.
    for (int frame = 0; frame < 240 && missile->IsAlive(); ++frame) {
      own->ShowPose(own->GetPosition() - engine::Vec3{0, 0, 0.33f}, 0);  // 20 m per second
      Step(1 / 60.0);
    }
    EXPECT_EQ(missile->GetHitEnity().HitVehicle, own);
  }
}

TEST_F(RaceItemsTest, ABoxIsReportedOnceByThePlayerWhoDrivesThroughIt) {
  constexpr std::uint32_t kBox = 10052, kMineRow = 10051;  // StdTrap
  const auto own = Vehicle(1, {0, kGround, 0}), rival = Vehicle(2, {20, kGround, 0});
  rival->ArenaCamp = 1;
  Begin();
  Lay(5, kBox, {20, kGround, 0});  // the rival's own client reports that
  Lay(6, kBox, {0, kGround, 30});
  Run(0.5);
  // The rival stands in box 5 and the own vehicle is 30 m from box 6, so nothing is to be reported
  // yet.
  EXPECT_TRUE(Sent<TCM_VEHICLE_HIT_TRAP>().empty());
  // Two metres before the centre of box 6, near enough to touch it.
  own->SetLogicPosition({0, kGround, 28});
  own->SynVheicleStateImmediate(0);
  Run(0.5);
  const auto touched = Sent<TCM_VEHICLE_HIT_TRAP>();
  ASSERT_EQ(touched.size(), 1u);
  EXPECT_EQ(touched[0]->trapId, 6);
  Lay(7, kMineRow, {0, kGround, 28}, 1);  // its owner doesn't trigger it
  Run(0.5);
  EXPECT_TRUE(Sent<TCM_TRIGGLE_TRAP>().empty());
  // The same mine at the same place, but owned by the rival: now it goes off.
  Lay(8, kMineRow, {0, kGround, 28});
  Run(0.5);
  EXPECT_EQ(Sent<TCM_TRIGGLE_TRAP>().size(), 1u);
}

TEST_F(RaceItemsTest, ABoxInTheAirHasItsIdOnItsCollider) {
  constexpr std::uint32_t kTarget = 10053;
  constexpr int kAutocannon = 110030;  // as most fast vehicles have one
  const auto own = Vehicle(1, {0, kGround, 0}, 0, kAutocannon);
  Begin();
  Lay(9, kTarget, {0, kGround + 5, 30}, 99);  // without an owner
  engine::RayHit hit;
  // The line runs 5 m above the ground through the box at 30 m, and looks at the layer of boxes
  // only.
  ASSERT_TRUE(engine::Linecast({0, kGround + 5, 0}, {0, kGround + 5, 40}, engine::Layers(GameActor::LAYER_BOX), &hit));
  EXPECT_EQ(hit.collider->Node().Get<RaceAtkBoxParam>()->TrapId, 9);
  const int turn = LockStepManager::Instance().GameTurn();
  // Aimed at the point where the line met the box, without a target vehicle, so the shell has to
  // find the box by its collider.
  Gun(own).OnServerTriggerSkill({.at = hit.point, .target = -1, .preTurn = turn, .curTurn = turn, .TriggerTime = 1});
  Run(1);
  std::vector<std::uint32_t> shot;
  // Collected over all reports, which may hold several hits each. The box must appear exactly once
  // and nothing else may be hit.
  for (const auto& report : Sent<TCM_SUSTAINED_FIRE>())
    for (const TBulletHit& one : report->hits) shot.push_back(one.HitInfo->HitRemoteID);
  EXPECT_EQ(shot, std::vector<std::uint32_t>{9});
  Receive(TSM_DEL_TRAP{.trapID = {9}});
  EXPECT_FALSE(engine::Linecast({0, kGround + 5, 0}, {0, kGround + 5, 40}, engine::Layers(GameActor::LAYER_BOX), &hit));
}

// Afterwards its button does nothing.
TEST_F(RaceItemsTest, TheFinishEndsTheViewThroughTheScope) {
  constexpr std::uint32_t kRingmere = 3;  // StdLogicMapMatchRace
  ArenaMatch::Ins().ClientMapId = kRingmere;
  const auto gate = Block({0, kGround + 1, 2}, {10, 4, 1}, GameActor::LAYER_XUNZHANG);
  const auto own = Vehicle(1, {0, kGround, 0});
  Begin();
  RaceCourse& course = RaceRoadCheckPointManage::Ins().course;
  course = RaceCourse({RacePointInfo("checkpoint_1", {0, -40}), RacePointInfo("checkpoint_2", {0, 2})});
  RaceLaps& laps = own->Race()->laps;
  // In the last lap with the first checkpoint passed, the second one is the finish.
  laps.RaceCircle = RaceRoadCheckPointManage::RaceTotalCircle() - 1;
  laps.last = course.GetRacePointInfo("checkpoint_1");
  laps.AddPassedPointInfo(laps.RaceCircle, laps.last);
  VehicleLocalPlayer::LocalPlayer()->DoCameraKickoff(true);
  Run(0.1);
  EXPECT_TRUE(CameraView::Ins().CameraKickoff());
  // The gate has surrounded the vehicle's front from the start. Only its new name makes it the
  // finish, so the scope can be checked before and after.
  gate->name = "checkpoint_2";
  Run(0.1);
  EXPECT_TRUE(own->RaceCompleted);
  EXPECT_FALSE(CameraView::Ins().CameraKickoff());
}

// Otherwise all players would see them on a wrong place until the end.
TEST_F(RaceItemsTest, WhoReachesTheNextGateNoLongerCountsAsDrivingBack) {
  const auto gate = Block({0, kGround + 1, 2}, {10, 4, 1}, GameActor::LAYER_XUNZHANG);
  const auto own = Vehicle(1, {0, kGround, 0}), rival = Vehicle(2, {40, kGround, 0});
  Begin();
  RaceCourse& course = RaceRoadCheckPointManage::Ins().course;
  course = RaceCourse({RacePointInfo("checkpoint_1", {0, -40}), RacePointInfo("checkpoint_2", {0, 2})});
  own->Race()->laps.Pass(course, course.GetRacePointInfo("checkpoint_1"));
  // Both are marked as driving back from the first checkpoint, the own vehicle and one that the
  // server moves.
  for (const auto& racer : {own, rival}) racer->Race()->SetRetrogradeRacePointInfo("checkpoint_1", false);
  // Spelled with other capitals than in the course: the checkpoint must be found all the same, and
  // reported as written here.
  gate->name = "CheckPoint_2";
  Run(0.1);
  ASSERT_EQ(Sent<TCM_RACE_PROGRESS>().size(), 1u);
  EXPECT_EQ(Sent<TCM_RACE_PROGRESS>()[0]->pointId, "CheckPoint_2") << "as the scene writes it";
  // The rival's progress comes from the server, while the own one was found by driving into the
  // gate. Both ways must clear the mark.
  Receive(TSM_RACE_PROGRESS{.guid = 2, .pointId = "checkpoint_2", .circle = 1});
  for (const auto& racer : {own, rival}) EXPECT_FALSE(racer->Race()->LastRetrogradeRacePointInfo);
  // Other games keep the mark until they hear that it is gone.
  const auto marks = Sent<TCM_RACE_NIXING>();
  // Only the own vehicle tells the others; clearing the rival's mark sends nothing.
  ASSERT_EQ(marks.size(), 1u);
  EXPECT_EQ(marks[0]->pointid, "");
}
