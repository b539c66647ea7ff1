/*
 * Plays the skills that call strikes, special shells, drones and rockets. Grant() hands a skill to
 * a vehicle as the server would; from there Press() goes the way of the player, who aims and then
 * sends a cast, while Cast() goes the way of the server's answer, which makes the bombs fall.
 * Falling() tells what is in the air, and Sent() which casts and hits were reported. Messages pile
 * up in `sent`, so tests with several rounds clear it before each one.
 */
#include "battle/ai/FightingNodes.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/skills/EffectSkill.h"
#include "core/util/Geometry.h"
#include "engine/engine.h"
#include "engine/render/line.h"
#include "tests/battle/weapons/WithServer.h"

#include <cmath>

using namespace PROTO_ARENA_LOGIC;

namespace {

struct Strikes : WithServer {
  static constexpr std::uint32_t kCluster = 7010, kBombers = 7011, kHeavyShell = 7017;  // StdScience
  // The skill is looked up by its instance id, so a vehicle with two skills needs a second id
  // besides the default 101.
  static std::shared_ptr<BattleSkillBase> Grant(const Ref<VehicleBase>& vehicle, std::uint32_t science,
                                                std::uint32_t id = 101) {
    TSM_APPEND_SKILL granted{.remoteID = std::uint32_t(vehicle->GetVehicleID())};
    granted.skill.Make() = {
        .instID = id, .stdID = science, .level = 1, .escapeTime = 60000, .coolDownTime = 60000, .type = 1};
    Receive(std::move(granted));
    return vehicle->SkillManager().GetSkillByID(int(id));
  }
  // For an aimed skill the first press starts the aiming and the next one casts it.
  static void Press(BattleSkillBase& skill) {
    skill.OnClientStartSkill();
    skill.OnClientTriggerSkill();
  }
  static void Cast(const Ref<VehicleBase>& by, engine::Vec3 at, std::uint32_t id = 101) {
    Cast(by, at, id, by->GetPosition());
  }
  // Here `pos` carries the place that is struck and `targetPos` the place the strike comes from,
  // in the server's units.
  static void Cast(const Ref<VehicleBase>& by, engine::Vec3 at, std::uint32_t id, engine::Vec3 from) {
    TSM_SKILL_CAST cast{.remoteID = std::uint32_t(by->GetVehicleID()), .instID = id, .gameTurn = 77};
    cast.pos.Make() = GameUtil::ToServerPos(at);
    cast.targetPos.Make() = GameUtil::ToServerPos(from);
    Receive(std::move(cast));
  }
  static std::vector<engine::Vec3> Falling() {
    std::vector<engine::Vec3> places;
    for (const BulletRef& bullet : BulletManager::AliveBullets()) places.push_back(bullet->Position);
    return places;
  }
  // Expects supplies 20 m from their vehicle, so many degrees beside its way, where such an obstacle is.
  void ExpectSuppliesAside(float degrees, int layer, engine::Vec3 obstacle, engine::Vec3 size) {
    constexpr std::uint32_t kSupplies = 7016;
    const auto own = Vehicle(1, {0, kGround, 0});
    Begin();
    const auto supplies = Grant(own, kSupplies);
    ASSERT_TRUE(supplies);
    Run(0.2);
    // Placed only now, when the vehicle is loaded, and removed after the cast so that it can't
    // affect anything else.
    const auto block = Block(obstacle, size, layer);
    Press(*supplies);
    Press(*supplies);
    engine::DestroyNow(block);
    const auto casts = Sent<TCM_SKILL_CAST>();
    ASSERT_EQ(casts.size(), 1u);
    // For 45 degrees this is 14.1 m to the side and 14.1 m ahead, for 90 degrees 20 m to the side
    // and 0 ahead.
    const engine::Vec3 place = GameUtil::GetAngleVector(degrees) * 20;
    // Left or right doesn't matter, so only the distance to the side is compared.
    EXPECT_NEAR(std::abs(casts[0]->pos->x), std::abs(place.x), 0.5);
    EXPECT_NEAR(casts[0]->pos->z, place.z, 0.5);
  }
};

}  // namespace

TEST_F(Strikes, AreAimedFirstAndCanBeCancelled) {
  const auto own = Vehicle(1, {0, kGround, 0});
  Begin();
  const auto cluster = Grant(own, kCluster), shell = Grant(own, kBombers, 102);
  ASSERT_TRUE(cluster && shell);
  Run(0.2);
  Press(*cluster);
  Run(0.1);
  EXPECT_TRUE(cluster->IsActived() && own->CanceledSkillTriggered);
  // While a skill aims, its own range replaces that of the gun; cancelling has to bring the gun's
  // back.
  EXPECT_EQ(own->ActivedWeapon->GetFireDistanceMax(), 160);
  Press(*shell);  // only one skill aims at a time
  EXPECT_TRUE(!cluster->IsActived() && shell->IsActived());
  shell->CancelSkill();
  EXPECT_FALSE(own->CanceledSkillTriggered);
  EXPECT_EQ(own->ActivedWeapon->GetFireDistanceMax(), own->ActivedWeapon->FireDistanceMax);
  // Neither aiming, changing the skill nor cancelling may reach the server.
  EXPECT_TRUE(Sent<TCM_SKILL_CAST>().empty());

  Press(*cluster);
  Press(*cluster);
  EXPECT_FALSE(cluster->IsActived());
  EXPECT_EQ(Sent<TCM_SKILL_CAST>().size(), 1u);
  // A third press right after the cast must not start aiming again, though the server hasn't
  // answered yet.
  Press(*cluster);  // in the same frame
  EXPECT_FALSE(cluster->IsActived() || own->CanceledSkillTriggered);
  Run(0.1);
  Press(*cluster);
  Press(*cluster);
  EXPECT_EQ(Sent<TCM_SKILL_CAST>().size(), 1u) << "the skill has a cooldown";
}

TEST_F(Strikes, SuppliesFallBesideDeepWater) {
  // The water covers 14 to 26 m ahead and 6 m to both sides. The usual place at 20 m lies in it,
  // the one at 45 degrees is clear of it.
  ExpectSuppliesAside(45, GameActor::LAYER_NO_MOVEABLE, {0, kGround, 20}, {12, 8, 12});
}
TEST_F(Strikes, SuppliesStayWithinTheBorder) {
  // The border runs across the way at 10 m, 30 m to both sides. A place at 45 degrees would still
  // be behind it, so only 90 degrees is left.
  ExpectSuppliesAside(90, GameActor::LAYER_BORDER, {0, kGround, 10}, {60, 8, 2});
}

TEST_F(Strikes, ReportTheVehiclesInTheAreaOnce) {
  for (const std::uint32_t science : {kCluster, kBombers}) {
    SCOPED_TRACE(science);
    // The rounds use the ids 1 to 4 and 11 to 14, so reports of the second can't be mistaken for
    // those of the first.
    const int first = science == kCluster ? 1 : 11;
    mine = first;
    const auto own = Vehicle(first, {0, kGround, -60});
    const auto in = Vehicle(first + 1, {4, kGround, 60}), out = Vehicle(first + 2, {40, kGround, 60}),
               mate = Vehicle(first + 3, {-5, kGround, 60});
    in->ArenaCamp = out->ArenaCamp = 1;
    if (science == kCluster) Begin();
    Grant(own, science);
    sent.clear();
    Cast(own, {0, kGround, 60});
    // The bombs are in the air but none has ended, so no hit may be reported yet.
    Run(2.8, 0.03);
    EXPECT_GE(Falling().size(), science == kCluster ? 5u : 9u);
    EXPECT_TRUE(Sent<TCM_SKILL_HIT>().empty());
    Run(4, 0.03);
    EXPECT_TRUE(Falling().empty());
    const auto reports = Sent<TCM_SKILL_HIT>();
    ASSERT_EQ(reports.size(), 1u);
    // One enemy is 4 m from the centre and must be listed. The other is 40 m away and the mate,
    // though only 5 m away, is on the own side.
    ASSERT_EQ(reports[0]->HitInfo.size(), 1u);
    EXPECT_EQ(reports[0]->HitInfo[0].HitRemoteID, std::uint32_t(first + 1));
    for (const auto& gone : {own, in, out, mate}) arena->RemoveVehicle(gone->GetVehicleID());
  }
}

TEST_F(Strikes, OnABridgeAreOutlinedOnIt) {
  constexpr float kRoad = kGround + 8;
  // The slab is 1 m thick with its centre half a metre below kRoad, so its upper face is exactly
  // at that height.
  Block({0, kRoad - 0.5f, 50}, {80, 1, 80}, GameActor::LAYER_BRIDGE);
  GameActor::SetSceneColliders(true, false);
  const auto own = Vehicle(1, {0, kGround, 0}), enemy = Vehicle(2, {30, kGround, -70});
  enemy->ArenaCamp = 1;
  Begin();
  for (const std::uint32_t science : {kCluster, kBombers}) {
    SCOPED_TRACE(science);
    Grant(enemy, science, science);
    Cast(enemy, {0, kRoad, 50}, science);
    const auto line = engine::Find("_GroundLine_");
    ASSERT_TRUE(line);
    // A point at the height of the ground below would be hidden by the bridge.
    for (const engine::Vec3 point : line->Get<engine::LineRenderer>()->points) EXPECT_GT(point.y, kRoad);
    // Takes its outline away, so that the next round finds its own.
    enemy->SkillManager().RemoveSkill(int(science));
  }
}

TEST_F(Strikes, FarAwayAreNotOutlined) {
  const auto own = Vehicle(1, {0, kGround, -100}), enemy = Vehicle(2, {30, kGround, -70});
  enemy->ArenaCamp = 1;
  Begin();
  Grant(enemy, kBombers);
  // This is 150 m from the own vehicle, against 50 m in the test on the bridge.
  Cast(enemy, {0, kGround, 50});
  EXPECT_FALSE(engine::Find("_GroundLine_"));
}

// Where hills or grass hide the ground, players must see what they aim at. Enemies' outlines would look like scribbles.
TEST_F(Strikes, OnlyThePlayersOwnOutlineIsClearBehindHills) {
  const auto own = Vehicle(1, {0, kGround, 0}), enemy = Vehicle(2, {30, kGround, -70});
  enemy->ArenaCamp = 1;
  Begin();
  const auto clear = [] {  // from 0 to 1
    float most = 0;
    for (const auto& material : engine::Find("_GroundLine_")->Get<engine::LineRenderer>()->materials)
      if (material->shader.ends_with("NoDepth"))
        most = std::max(most, material->properties.Vector("_Color", {1, 1, 1, 1}).w);
    return most;
  };
  Grant(enemy, kBombers);
  Cast(enemy, {0, kGround, 0});
  EXPECT_LT(clear(), 0.5f);
  // The outline is searched by name, so the enemy's must be gone before the own one is measured.
  enemy->SkillManager().RemoveSkill(101);
  const auto bombers = Grant(own, kBombers);
  Run(0.2);
  // A single press only aims, which is when the outline is needed.
  Press(*bombers);
  Run(0.1);
  EXPECT_EQ(clear(), 1);
}

TEST_F(Strikes, OfOthersLookTheSameAndAreReportedByThem) {
  const auto own = Vehicle(1, {0, kGround, 50}), enemy = Vehicle(2, {0, kGround, -70});
  enemy->ArenaCamp = 1;
  computesOthers = false;
  Begin();
  Grant(enemy, kBombers);
  std::vector<engine::Vec3> seen[2];
  for (auto& places : seen) {
    const engine::Vec3 at{0, kGround, 50};
    // The first round names the enemy's place as the origin, the second the target itself. Then no
    // direction follows from the two points, and the bombs must still fall alike.
    Cast(enemy, at, 101,
         &places == seen ? enemy->GetPosition() : at);  // computer opponents may name their target twice
    Run(1.5);
    places = Falling();
    // Long enough for the bombs to land, so that the second round sees none of the first.
    Run(5);
  }
  EXPECT_EQ(seen[0].size(), 12u);
  ASSERT_EQ(seen[0].size(), seen[1].size());
  // Compared in pairs, so the bombs also have to come in the same order.
  for (std::size_t i = 0; i < seen[0].size(); ++i) EXPECT_LT(Distance(seen[0][i], seen[1][i]), 1);
  EXPECT_TRUE(Sent<TCM_SKILL_HIT>().empty());
}

TEST_F(Strikes, ASpecialShellServesOneShot) {
  const auto own = Vehicle(1, {0, kGround, 0});
  Begin();
  Grant(own, kHeavyShell);
  const auto* usual = Gun(own).BulletInfo();
  Cast(own, own->GetPosition());
  // The cast itself fires nothing; it only changes which shell the gun fires next.
  EXPECT_NE(Gun(own).BulletInfo(), usual);
  const int turn = LockStepManager::Instance().GameTurn();
  Gun(own).OnServerTriggerSkill(
      {.at = {0, kGround, 60}, .target = -1, .preTurn = turn, .curTurn = turn, .TriggerTime = 1});
  // The one shot used it up, and the gun is back at the very row it had before.
  EXPECT_EQ(Gun(own).BulletInfo(), usual);
}

TEST_F(Strikes, ASpecialMissileIsFiredByWhicheverLauncherIsNext) {
  constexpr int kSandpiper = 110046;
  constexpr std::uint32_t kBurning = 7019;
  const auto own = Vehicle(1, {0, kGround, 0}, 0, kSandpiper);
  Begin();
  Grant(own, kBurning);
  own->ActiveWeapon(EVehicleEquipmentType::Equipment_Missile);
  const auto& launchers = own->ActivedWeapon->GetWeapons();
  ASSERT_EQ(launchers.size(), 2u);
  BattleSkillBase &first = *launchers[0]->MainWeaponSkill, &second = *launchers[1]->MainWeaponSkill;
  const auto* usual = first.BulletInfo();
  Cast(own, own->GetPosition());
  // Which launcher fires next isn't known at the cast, so the second one must hold the special
  // missile as well.
  EXPECT_NE(second.BulletInfo(), usual);
  const int turn = LockStepManager::Instance().GameTurn();
  second.OnServerTriggerSkill(
      {.at = {0, kGround, 60}, .target = -1, .preTurn = turn, .curTurn = turn, .TriggerTime = 1});
  // The second launcher fired, yet the first must lose the missile too, or it would be fired
  // twice.
  EXPECT_EQ(first.BulletInfo(), usual);
  EXPECT_EQ(second.BulletInfo(), usual);
}

TEST_F(Strikes, DronesAndProbesShowEnemiesUntilTheyGo) {
  constexpr std::uint32_t kDrone = 10041, kProbe = 10042;  // StdTrap
  const auto own = Vehicle(1, {0, kGround, -100}), near = Vehicle(2, {0, kGround, 60}),
             far = Vehicle(3, {110, kGround, -100});
  near->ArenaCamp = far->ArenaCamp = 1;
  Begin();
  // Each kind of trap lights a vehicle through a field of its own, given here as a pointer to the
  // member.
  for (const auto& [row, light] :
       {std::pair(kProbe, &VehicleStatus::DetectionBulletLight), std::pair(kDrone, &VehicleStatus::UAVLight)}) {
    TTrap trap{.RemoteID = 1,
               .trapID = row,
               .trapStdID = row,
               .triggleDistance = 45000,
               .damageDistance = 40000,
               .viewDistance = 90000,
               .gameTurn = LockStepManager::Instance().GameTurn()};
    // The probe is laid where it works, next to the enemy; the drone starts at its owner and has
    // to fly there.
    trap.pos.Make() = GameUtil::ToServerPos(row == kProbe ? engine::Vec3{0, kGround, 60} : own->GetPosition());
    trap.targetPos.Make() = GameUtil::ToServerPos({0, kGround, 60});
    TSM_NEW_TRAP laid;
    laid.traps.push_back(trap);
    // The list already holds a copy of the first trap, so the same variable can be changed and
    // added again.
    trap.trapID += 100;  // a second one elsewhere
    trap.pos.Make() = trap.targetPos.Make() = GameUtil::ToServerPos({-110, kGround, -110});
    laid.traps.push_back(trap);
    Receive(std::move(laid));
    Run(0.5);
    EXPECT_FALSE((*near).*light);
    Run(5);
    // Looked at ten times within a second, since a light that goes out between two updates would
    // flicker on the map.
    for (int i = 0; i < 10; ++i) {
      Run(0.1);
      EXPECT_TRUE((*near).*light);
    }
    EXPECT_FALSE((*far).*light);
    Receive(TSM_DEL_TRAP{.trapID = {row, row + 100}});
    // Checked without another step: removing the trap must put out the light at once.
    EXPECT_FALSE((*near).*light);
  }
}

TEST_F(Strikes, AnEnemysDroneIsSeenFromNearAndBySpectatorsWhoFly) {
  constexpr std::uint32_t kDrone = 10041;  // StdTrap
  const auto own = Vehicle(1, {0, kGround, -100}), enemy = Vehicle(2, {0, kGround, 60});
  enemy->ArenaCamp = 1;
  Begin();
  LayTrap({.RemoteID = 2,
           .trapID = 7,
           .trapStdID = kDrone,
           .triggleDistance = 20000,
           .damageDistance = 22000,
           .viewDistance = 90000,
           .gameTurn = LockStepManager::Instance().GameTurn()},
          enemy->GetPosition());
  const auto seen = [] {
    // Looks among hidden parts too, because the drone exists all the time and only its drawing is
    // switched.
    const auto part = BulletManager::Find(7)->GetGameObject()->GetBelow<engine::Renderer>(engine::Include::All);
    return part && part->Enabled();
  };
  Run(0.2);
  // The drone is 160 m away here. Later the vehicle moves to within 60 m and sees it without the
  // free view.
  EXPECT_FALSE(seen());
  own->IsFreeView = true;
  Run(0.1);
  EXPECT_TRUE(seen());
  own->IsFreeView = false;
  own->SetLogicPosition({0, kGround, 0});
  own->SynVheicleStateImmediate(0);
  Run(0.2);
  EXPECT_TRUE(seen());
}

TEST_F(Strikes, ASalvoShowsThatItIsLockedOn) {
  constexpr std::uint32_t kSalvo = 7012;
  constexpr int kLocked = 40019;  // StdBattleEffect
  const auto own = Vehicle(1, {0, kGround, -60}), enemy = Vehicle(2, {0, kGround, 20}, 90);
  enemy->ArenaCamp = 1;
  Begin();
  const auto salvo = Grant(own, kSalvo);
  own->GetVehicleCollimation();
  Run(1);
  // Having the enemy in the sights isn't enough, the mark belongs to the aiming skill.
  EXPECT_FALSE(own->EffectManager().FindEffect(kLocked));
  Press(*salvo);
  Run(0.5);
  EXPECT_TRUE(own->EffectManager().FindEffect(kLocked));
  salvo->CancelSkill();
  EXPECT_FALSE(own->EffectManager().FindEffect(kLocked));
}

TEST_F(Strikes, RocketsReportTheirHitsAtOnce) {
  constexpr std::uint32_t kSalvo = 7012, kDive = 7013;
  constexpr int kHelicopter = 110038;
  const auto own = Vehicle(1, {0, kGround + 20, -50}, 0, kHelicopter), enemy = Vehicle(2, {0, kGround, 40});
  enemy->ArenaCamp = 1;
  Begin();
  Grant(own, kSalvo);
  Grant(own, kDive, 102);
  // The instance id of each skill with the number of rockets that one cast fires.
  for (const auto& [id, rockets] : {std::pair(101u, 6u), std::pair(102u, 1u)}) {
    sent.clear();
    // Aimed 1 m above the ground point of the enemy, so the rockets meet the hull.
    Cast(own, enemy->GetPosition() + engine::kUp, id);
    EXPECT_EQ(Falling().size(), rockets);
    Run(3, 0.02);
    EXPECT_TRUE(Falling().empty());
    const auto reports = Sent<TCM_SKILL_HIT>();
    ASSERT_FALSE(reports.empty());
    // Rockets that hit together may share a report, and one that misses has none, so there can be
    // fewer than rockets.
    EXPECT_LE(reports.size(), rockets);
    EXPECT_EQ(reports[0]->instID, id);
    EXPECT_EQ(reports[0]->HitInfo.at(0).HitRemoteID, 2u);
  }
}

// They are fixed to the hull.
TEST_F(Strikes, PodsOfComputerOpponentsFireAhead) {
  constexpr int kHelicopter = 110038;
  const auto pilot = Vehicle(2, {0, kGround, 0}, 0, kHelicopter), target = Vehicle(1, {0, kGround, 80});
  pilot->ArenaCamp = 1;
  Begin();
  AIMainNode graph;
  graph.AIVehicleBase = pilot.get();
  auto& attack = graph.Add<AIArmsAttack>("attack");
  attack.EquipType = EVehicleEquipmentType::Equipment_Rocket;
  // Moves the target, runs the attack node once and returns how many casts it asked the server
  // for.
  const auto salvoAt = [&](engine::Vec3 at) {
    target->SetLogicPosition(at);
    target->SynVheicleStateImmediate(0);
    Run(1);
    // Set by hand just before the attack, so the result depends on the direction and not on
    // whether the pilot found the target himself.
    pilot->SetAimedTarget(target);
    sent.clear();
    attack.Activated();
    return Sent<TCM_AI_SKILLCAST_ACTION>().size();
  };
  EXPECT_EQ(salvoAt({80, kGround, 0}), 0u);
  EXPECT_EQ(salvoAt({0, kGround, -80}), 0u);
  // This is about 21 degrees beside the nose, near enough to fire. The targets before were 90
  // degrees to the side and straight behind.
  EXPECT_EQ(salvoAt({-30, kGround, 80}), 1u);
}
