/*
 * Checks how vehicles look in battle: wheels and tracks, hulls near and far from the camera,
 * shadows, wrecks, burns, turrets and effects. The fixture lays flat ground at 10 m and sets up a
 * main camera, and tests that depend on the camera's target add a local player. Most work the same
 * way: they place vehicles, begin, cause an event such as an order or a death, let time run and
 * then read the model's nodes, materials or particles. Several compare the visual with the logical
 * place too, since the two can drift apart.
 */
#include "battle/visual/RaziVehicleVisual.h"

#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/BattleEffectManager.h"
#include "engine/particles/system.h"
#include "engine/physics/query.h"
#include "engine/render/camera.h"
#include "engine/ui/problems.h"
#include "scene/camera/CameraView.h"
#include "tests/battle/Driving.h"

using engine::Vec3;
using enum ControlEvent;

namespace {

// With a camera, since vehicles out of sight don't turn their wheels.
struct Looks : Driving {
  Looks() {
    Ground([](float, float) { return 10.f; });
    const auto eye = Add("Main Camera", GameActor::LAYER_DEFAULT, {0, 20, -20});
    eye->tag = "MainCamera";
    eye->Add<engine::Camera>();
    arena->PostInitVehicleManager();
  }
  static const VehicleModel& Parts(const Ref<VehicleBase>& vehicle) { return vehicle->GetVehicleVisual()->Parts(); }
  // Returns how far each wheel rolls in a frame. Positive: forwards.
  std::vector<float> Roll(const VehicleModel::Nodes& wheels) {
    std::vector<engine::Quat> before;
    for (const auto& wheel : wheels) before.push_back(wheel->LocalRotation());
    Step(0.02);
    std::vector<float> rolled;
    for (std::size_t i = 0; i < wheels.size(); ++i) {
      // The turn since the last frame, in the wheel's own frame, applied to the upward direction.
      // Its z is the sine of the angle: 0 for a wheel at rest, about 0.1 for 0.1 radians forwards
      // and negative for backwards.
      const Vec3 top = Inverse(before[i]) * wheels[i]->LocalRotation() * engine::kUp;
      rolled.push_back(top.z);
    }
    return rolled;
  }
};

TEST_F(Looks, TurningLeftTheLeftSideRunsBackwardsAndTheRightOneForwards) {
  const auto tank = Vehicle(1, {0, 10, 0});
  Begin();
  Order(tank, LeftBegin);
  Run(1);
  // Roll takes a step of its own, so the two sides are measured in successive frames of the same
  // turn.
  for (const float rolled : Roll(Parts(tank).left.wheels)) EXPECT_LT(rolled, -0.001f);
  for (const float rolled : Roll(Parts(tank).right.wheels)) EXPECT_GT(rolled, 0.001f);
  Order(tank, LeftEnd);
  Order(tank, ForwardBegin);
  Run(1);
  for (const float rolled : Roll(Parts(tank).left.wheels)) EXPECT_GT(rolled, 0.001f);
}

TEST_F(Looks, NoWheelTurnsWhileTheTutorialIsPaused) {
  const auto tank = Vehicle(1, {0, 10, 0});
  Begin();
  Order(tank, ForwardBegin);
  Run(2);
  tank->GetVehicleVisual()->EnabledMoveingMoveEffect = false;
  // Gives the wheels some frames to come to rest before they are measured.
  Run(0.2);
  for (const float rolled : Roll(Parts(tank).left.wheels)) EXPECT_NEAR(rolled, 0, 1e-4f);
  tank->GetVehicleVisual()->EnabledMoveingMoveEffect = true;
  // No run before this one: the wheels must turn again in the very next frame.
  for (const float rolled : Roll(Parts(tank).left.wheels)) EXPECT_GT(rolled, 0.001f);
}

// Among artillery, only launchers have tubes that are larger than their turrets.
TEST_F(Looks, ShellsStopAtTheTubesOfALauncher) {
  constexpr int kHailer = 110036, kMallet = 110034;
  const auto launcher = Vehicle(1, {0, 10, 0}, 0, kHailer), howitzer = Vehicle(2, {30, 10, 0}, 0, kMallet);
  Begin();
  Run(1);
  const auto hitByRay = [](const Ref<VehicleBase>& vehicle) {
    const Ref<engine::Node> gun =
        vehicle->GetVehicleWeapons().front()->GetWeapons().front()->EquipmentVisual()->GetGameObjects().front();
    const auto tube = gun->GetBelow<engine::MeshRenderer>();
    const Vec3 middle = tube->WorldBounds().Center();
    engine::RayHit hit;
    // Both layers are needed, because the player's own vehicle and the others lie on different
    // ones and the test shoots at one of each.
    const auto vehicles = engine::Layers(GameActor::LAYER_ACTOR, GameActor::LAYER_ACTOR_LOCAL);
    // The ray comes from 9 m to the side and ends in the middle of the tube. It gives the first
    // thing that a shell from there would meet, or null if nothing stops it.
    const bool meets = engine::Linecast(middle + Vec3{9, 0, 0}, middle, vehicles, &hit);
    return meets ? Ref<engine::Node>(&hit.collider->Node()) : nullptr;
  };
  const Ref<engine::Node> tubes = hitByRay(launcher);
  ASSERT_TRUE(tubes);
  // A hit on the tubes must lead back to their vehicle, and must count as a hit on the turret.
  EXPECT_EQ(GameArenaManager::GetVehicleByCollisionGameObject(tubes), launcher);
  EXPECT_EQ(launcher->GetHitPart(tubes, Place(launcher)), PROTO_ARENA_LOGIC::eHitPoint_turret);
  const Ref<engine::Node> barrel = hitByRay(howitzer);
  // The howitzer may stop the ray with another part or not at all, but not with a node made for
  // tubes.
  EXPECT_FALSE(barrel && barrel->name == "_Battery_");
  launcher->OnDie(1, false, 0);  // they are blown off with the turret
  EXPECT_FALSE(tubes->Active());
  launcher->OnRelive();
  EXPECT_TRUE(tubes->Active());
}

// A building counts as lost at once, but explodes later, when the camera shows it.
TEST_F(Looks, ABuildingBurnsBeforeItExplodes) {
  constexpr int kBlockhouse = 110044;
  const auto own = Vehicle(1, {0, 10, 0}), base = Vehicle(2, {60, 10, 0}, 0, kBlockhouse);
  VehicleLocalPlayer player;
  player.InitLocalPlayer(own, false, {});
  Begin();
  base->OnDie(0, false, 0);
  EXPECT_TRUE(base->IsLost());
  EXPECT_FALSE(base->IsDie());
  EXPECT_TRUE(base->IsCameraFocused());
  // The building is still burning after 1.5 s and has exploded after 2.5 s.
  Run(1.5);
  EXPECT_FALSE(base->IsDie());
  Run(1);
  EXPECT_TRUE(base->IsDie());
  base->OnRelive();
  base->OnDie(0, false, 0);
  // Revived before the delay is over. The pending explosion has to be dropped, or it would destroy
  // a building that is back in play, so the wait of 3 s goes beyond that delay.
  base->OnRelive();
  Run(3);
  EXPECT_FALSE(base->IsDie()) << "it was back before its time";
}

TEST_F(Looks, ADrivingTankLeavesMarksAlthoughTheCameraCameFirst) {
  const auto tank = Vehicle(1, {0, 10, 0});
  // Looked up before the battle begins: the marks must exist and be active as soon as the player's
  // tank does.
  const auto marks = engine::Find("_Track_");
  ASSERT_TRUE(marks);
  EXPECT_TRUE(marks->Active());
  Begin();
  Order(tank, ForwardBegin);
  Run(3);
  const auto strip = marks->Get<engine::MeshRenderer>()->WorldBounds();
  // Almost all of the drive goes along z, so the strip must have grown in that direction.
  EXPECT_GT(strip.Size().z, 5);
}

bool HasShadow(const Ref<VehicleBase>& vehicle) {
  return engine::FindInTree(*vehicle->GetVehicleVisual()->GetGameObject(), "_FakePShaow_")->Active();
}

// Spectators go from one vehicle to the next: the first one is still beside them.
TEST_F(Looks, AVehicleThatTheCameraLeavesKeepsItsShadowAndItsDetails) {
  const auto own = Vehicle(1, {0, 10, 0}), other = Vehicle(2, {8, 10, 0});
  VehicleLocalPlayer player;
  // The camera begins at the other vehicle and then moves on to the player's own, which makes the
  // other one the vehicle that was left.
  player.InitLocalPlayer(other, false, {});
  Begin();
  Run(0.5);
  player.SwitchCameraTarget(own);
  Run(0.5);
  EXPECT_TRUE(HasShadow(other));
  const auto points = [](const Ref<VehicleBase>& vehicle) {
    // The number of vertices stands for the level of detail: a coarser mesh has fewer.
    return Parts(vehicle).body->Get<engine::MeshRenderer>()->mesh->vertices.size();
  };
  const std::size_t beside = points(other);
  other->SetLogicPosition({8, 10, -100});  // behind the camera
  Run(0.5);
  EXPECT_LT(points(other), beside);
}

// In a crowd it would show the inside of a hull. Enemies disappear only then: whoever comes close must be seen.
TEST_F(Looks, VehiclesAroundTheCameraAreNotDrawn) {
  const auto own = Vehicle(1, {0, 10, 0}), other = Vehicle(2, {0, 10, -11});
  VehicleLocalPlayer player;
  player.InitLocalPlayer(own, false, {});
  Begin();
  CameraView::Ins().EnabledUpdateCamera = false;  // it stays where the test puts it
  const Ref<engine::Node> eye = engine::Find("Main Camera");
  // Moves the camera, gives the vehicle 0.3 s to react and returns whether its hull is drawn. It
  // must count as in view in either case, because only the drawing is switched off.
  const auto drawnFrom = [&](engine::Vec3 place) {
    eye->SetPosition(place);
    Run(0.3);
    EXPECT_EQ(other->GetVehicleView(), View_InView) << "it stays on the map, and can be aimed at";
    return Parts(other).body->Get<engine::MeshRenderer>()->Enabled();
  };
  // The first place is within the hull, the second 1 m beyond its end, which is half its length
  // plus one from the middle.
  const Vec3 inside = Place(other) + Vec3{0, 1, 0}, beside = inside + Vec3{0, 0, other->GetBodySize().z / 2 + 1};
  for (const bool team : {true, false}) {
    SCOPED_TRACE(team);
    other->ArenaCamp = team ? own->ArenaCamp : own->ArenaCamp + 1;
    other->EnemyTeamViewFlag = 1;
    EXPECT_FALSE(drawnFrom(inside));
    // This close, a teammate is left out but an enemy is drawn. At 12 m from the middle both are
    // drawn again.
    EXPECT_EQ(drawnFrom(beside), !team);
    EXPECT_TRUE(drawnFrom(inside + Vec3{0, 0, 12}));
  }
}

TEST_F(Looks, AWreckHasAShadowAlthoughNobodySawItsEnd) {
  const auto own = Vehicle(1, {0, 10, 0}), other = Vehicle(2, {0, 10, -100});
  VehicleLocalPlayer player;
  player.InitLocalPlayer(own, false, {});
  Begin();
  Run(0.5);
  // Without this, the check at the end could pass with a shadow that was there all along. 100 m
  // behind, the tank has none yet.
  ASSERT_FALSE(HasShadow(other));
  other->OnDie(0, false, 0);
  Run(0.5);
  EXPECT_TRUE(HasShadow(other));
}

// The effect of the first one is still being loaded when it explodes, that of the others isn't.
TEST_F(Looks, EachWreckBurnsForSomeSeconds) {
  const auto first = Vehicle(1, {0, 10, 0}), second = Vehicle(2, {8, 10, 0});
  Begin();
  for (const auto& tank : {first, second}) {
    tank->OnDie(0, false, 0);
    Run(3);
    std::vector<Ref<engine::ParticleSystem>> fire;
    // Inactive nodes are collected too, so an effect that exists but is switched off is found and
    // then fails the check for playing.
    tank->GetVehicleVisual()->GetGameObject()->Collect(fire, engine::Include::All);
    std::erase_if(fire, [](const auto& one) { return one->Node().name != "Fire"; });
    ASSERT_EQ(fire.size(), 1u);
    EXPECT_TRUE(fire.front()->Playing());
    // The fire burns after 3 s and must be out after 7.
    Run(4);
    // The system may have been destroyed by now, which is as good as stopped, so the reference is
    // tested first.
    EXPECT_FALSE(fire.front() && fire.front()->Playing());
  }
}

TEST_F(Looks, VehiclesNearbyShineAsSoonAsTheQualityIsRaised) {
  const auto own = Vehicle(1, {0, 10, 0}), other = Vehicle(2, {8, 10, 0});
  VehicleLocalPlayer player;
  player.InitLocalPlayer(own, false, {});
  Begin();
  Run(0.5);
  const auto shines = [](VehicleMaterials& part) {
    return std::ranges::count(part.All().front()->keywords, "VEHICLE_SPEC_ENABLED") > 0;
  };
  VehicleMaterials &hull = other->GetVehicleVisual()->Materials(),
                   &gun = other->GetVehicleEquipments().front()->EquipmentVisual()->Materials();
  // The rig starts at a quality without shine. If one of them shone already, raising it would show
  // nothing.
  ASSERT_FALSE(shines(hull) || shines(gun));
  GameSetting::SetQuality(EQuality_High);
  // Read without a step in between: the setting must reach the hull and the separately loaded gun
  // at once.
  EXPECT_TRUE(shines(hull) && shines(gun));
}

TEST_F(Looks, FarVehiclesHaveTheirMainGunButNoSmallOnes) {
  constexpr int kPlover = 110030, kHailer = 110036, kMidge = 110037;  // an autocannon, a launcher, a helicopter
  Vehicle(1, {0, 10, 0});
  std::vector<Ref<VehicleBase>> others;
  for (int id = 2; const int row : {kKestrel, kPlover, kHailer, kMidge}) {
    // The id also sets the place: 40, 60, 80 and 100 m to the side, so no two stand in each other.
    others.push_back(Vehicle(id, {20.f * float(id), 10, 0}, 0, row));
    ++id;
  }
  Begin();
  Run(1);
  const auto drawn = [](const Ref<VehicleBase>& vehicle, std::size_t group) {
    const Ref<engine::Node> gun =
        vehicle->GetVehicleWeapons().at(group)->GetWeapons().front()->EquipmentVisual()->GetGameObjects().front();
    // A gun that isn't drawn keeps its node and moves to the invisible layer, so the layer is what
    // has to be asked.
    return gun->GetBelow<engine::MeshRenderer>()->Node().Layer() != GameActor::LAYER_INVISIBLE;
  };
  for (const Ref<VehicleBase>& other : others) {
    // Sets the level directly and takes no step afterwards, so the distance to the camera has no
    // say in the result.
    other->ChangeVehicleLOD(ViewLOD_2);
    EXPECT_TRUE(drawn(other, 0)) << other->GetVehicleID();
  }
  EXPECT_FALSE(drawn(others.front(), 1)) << "machine guns";
}

TEST_F(Looks, ARepairedVehicleHasNoBurns) {
  const auto tank = Vehicle(1, {0, 10, 0});
  const auto burns = [&] {
    return tank->GetVehicleVisual()->Materials().All().front()->properties.Float("_DamageAlpha");
  };
  tank->SetMaxHp(1000);
  // The material follows the hit points at once, without a step. With 200 of 1000 left it is burnt
  // to 0.75, and with 900 nothing may remain.
  tank->SetHp(200);
  EXPECT_NEAR(burns(), 0.75f, 0.01f);
  tank->SetHp(900);
  EXPECT_NEAR(burns(), 0, 0.01f);
}

TEST_F(Looks, AWreckSlidesOnAndStopsBeforeAWall) {
  for (const bool wall : {false, true}) {
    // The second tank drives 20 m beside the first, clear of its wreck. The battle is begun once,
    // in the first round.
    const auto tank = Vehicle(wall ? 2 : 1, {wall ? 20.f : 0, 10, 0});
    if (!wall) Begin();
    Order(tank, ForwardBegin);
    Run(4);
    const Vec3 died = Place(tank);
    const float nose = tank->GetBodySize().z / 2;
    if (wall) Block(died + Vec3{0, 1, nose + 2}, {8, 4, 2});  // a metre before it
    tank->OnDie(0, false, 0);
    Run(2);
    const float slid = Place(tank).z - died.z;
    // In the open the wreck slides 1.5 to 5 m. With the wall a metre ahead it must still move a
    // little, but not farther than that metre.
    EXPECT_GT(slid, wall ? 0.2f : 1.5f);
    EXPECT_LT(slid, wall ? 1.f : 5.f);
    EXPECT_NEAR(tank->GetVehicleVisual()->GetPosition().z, Place(tank).z, 0.1f);
  }
}

TEST_F(Looks, AWreckFallsOutOfTheAir) {
  const auto tank = Vehicle(1, {0, 10, 0});
  Begin();
  tank->SetFrameLogicOwnerParamI(FrameParam::AirState, 1);
  tank->SetLogicPosition({0, 30, 0});
  Run(0.1);
  // It dies at 30 m, 20 m above the ground.
  tank->OnDie(0, false, 0);
  Run(0.5);
  const float half = tank->GetVehicleVisual()->GetPosition().y;
  // Half a second later it must have left its height but not reached the ground: it neither hangs
  // nor jumps.
  EXPECT_GT(half, 15);
  EXPECT_LT(half, 28);
  Run(2);
  EXPECT_NEAR(tank->GetVehicleVisual()->GetPosition().y, 10, 0.3f);
  EXPECT_NEAR(Place(tank).y, 10, 0.3f);
}

TEST_F(Looks, ATurretFliesOffAndIsBackWithTheTank) {
  const auto tank = Vehicle(1, {0, 10, 0}), car = Vehicle(2, {60, 10, 0}, 0, 110030);
  Begin();
  const Ref<engine::Node> turret = Parts(tank).head;
  // The places relative to the hull are kept, since they can be compared again after the tanks
  // have moved or been revived.
  const Vec3 seat = turret->LocalPosition(), carsSeat = Parts(car).head->LocalPosition();
  tank->OnDie(1, false, 0);
  car->OnDie(1, false, 0);
  float highest = 0;
  // Follows the flight for 2 s, because the highest point lies somewhere between its start and its
  // end.
  for (int i = 0; i < 40; ++i) {
    Run(0.05);
    highest = std::max(highest, turret->Position().y);
  }
  EXPECT_GT(highest, 14);
  EXPECT_EQ(Parts(car).head->LocalPosition(), carsSeat) << "armoured cars keep theirs";
  const Vec3 lies = turret->Position();
  // The turret lies well beside the tank and close to the ground, not back on its seat.
  EXPECT_GT(Length(lies - Place(tank)), 2.5f);
  EXPECT_LT(lies.y, 12);
  Run(1);
  // Exactly the same place a second later, so it has come to rest and isn't creeping.
  EXPECT_EQ(turret->Position(), lies);
  tank->OnRelive();
  Run(0.1);
  EXPECT_EQ(turret->LocalPosition(), seat);
}

TEST_F(Looks, ATornTrackLiesOnTheGroundUntilItIsRepaired) {
  const auto tank = Vehicle(1, {0, 10, 0});
  const VehicleModel& parts = Parts(tank);
  // The cast to a reference throws if the vehicle has another kind of visual, so the test can't go
  // on with a wrong one.
  auto& visual = dynamic_cast<RaziVehicleVisual&>(*tank->GetVehicleVisual());
  const auto shown = [](const VehicleModel::Side& side) {
    // First the whole track, then the torn one. Exactly one of them should be active: (false,
    // true) is a torn side.
    return std::pair(side.tracks.front()->Active(), side.torn.front()->Active());
  };
  visual.BrokenTracks(EHitSide::HitSide_Left, true);
  EXPECT_EQ(shown(parts.left), std::pair(false, true));
  EXPECT_EQ(shown(parts.right), std::pair(true, false));
  EXPECT_TRUE(tank->TrackBreak);
  // No side is named for the repair, and the left track is whole again.
  visual.BrokenTracks(EHitSide::HitSide_None, false);
  EXPECT_EQ(shown(parts.left), std::pair(true, false));
  EXPECT_FALSE(tank->TrackBreak);

  // A mine tears the other one before the first is repaired. Servers may number buffs from 0.
  const auto tear = [&](int id, EHitSide side) {
    constexpr int kBuff = 1001, kTorn = 40001;  // StdScienceBuff, StdBattleEffect
    tank->EffectManager().ApplyEffect({.StdBufferID = kBuff, .EffectID = id, .StdEffectID = kTorn, .Side = side});
  };
  tear(0, EHitSide::HitSide_Left);
  EXPECT_EQ(shown(parts.left), std::pair(false, true));
  tear(1, EHitSide::HitSide_Right);
  // Removes the first effect while the second still lasts. The left side is whole again and the
  // right one stays torn, so a repair must go by the effect's id, and 0 has to work as an id like
  // others.
  tank->EffectManager().RemoveEffectID(0);
  EXPECT_EQ(shown(parts.left), std::pair(true, false));
  EXPECT_EQ(shown(parts.right), std::pair(false, true));
  tank->EffectManager().RemoveEffectID(1);
  EXPECT_EQ(shown(parts.right), std::pair(true, false));
}

// All plates of its armour report their repair at the same moment.
TEST_F(Looks, AnEffectThatBeginsSeveralTimesAtOncePlays) {
  const auto tank = Vehicle(1, {0, 10, 0});
  constexpr int kRepairing = 40007;  // StdBattleEffect
  for (int i = 0; i < 4; ++i)
    tank->EffectManager().ApplyEffect({.StdBufferID = kRepairing, .StdEffectID = kRepairing, .ForceApply = true});
  Begin();
  // Problems are gathered as text in this module. It must be empty after the four starts.
  EXPECT_EQ(engine::Module<engine::UiProblems>().Text(), "");
}

// Its particles would cover the picture there.
TEST_F(Looks, AnEffectOnThePlayersVehicleDoesntShowInTheScope) {
  const auto tank = Vehicle(1, {0, 10, 0});
  VehicleLocalPlayer player;
  player.InitLocalPlayer(tank, false, {});
  Begin();
  constexpr int kReturns = 10004;  // StdBattleEffect
  // Looks for the effect by the name of its node under the particle manager, which is a root of
  // the scene. Nodes that are there but inactive don't count.
  const auto plays = [] {
    for (const engine::Node* root : engine::Engine::Current().activeScene->roots)
      if (root->name == "_RT_ParticleManager_")
        for (const engine::Node* one : root->Children())
          if (one->name == "vehicle_returns" && one->Active()) return true;
    return false;
  };
  // Sets the flag of the scope directly, without the camera's movement. Together with the second
  // half, where the same effect does play, this shows that the scope is what holds it back.
  CameraView::Ins().bKickoffCamera = true;
  tank->EffectManager().PlayEffect(kReturns);
  Run(0.2);
  EXPECT_FALSE(plays());
  CameraView::Ins().bKickoffCamera = false;
  Run(0.5);  // until it may play again
  tank->EffectManager().PlayEffect(kReturns);
  Run(0.2);
  EXPECT_TRUE(plays());
}

TEST_F(Looks, AWheeledVehicleLosesAWheelUntilItIsRepaired) {
  const auto car = Vehicle(1, {0, 10, 0}, 0, 110030);
  auto& visual = dynamic_cast<RaziVehicleVisual&>(*car->GetVehicleVisual());
  const auto places = [&] {
    std::vector<Vec3> all;
    for (const auto& wheel : Parts(car).right.wheels) all.push_back(wheel->Position());
    return all;
  };
  Begin();
  const auto before = places();
  visual.BrokenTracks(EHitSide::HitSide_Right, true);
  Run(0.2);
  const auto thrown = places();
  int moved = 0;
  // Each comparison adds 0 or 1, so this counts the wheels that are more than 0.2 m from where
  // they were. One must have come off, and the others stay.
  for (std::size_t i = 0; i < before.size(); ++i) moved += Distance(before[i], thrown[i]) > 0.2f;
  EXPECT_EQ(moved, 1);
  visual.BrokenTracks(EHitSide::HitSide_None, false);
  Run(0.5);
  const auto mended = places();
  // Each wheel is compared with its own old place. The 10 cm leave room for the small movements of
  // a standing car.
  for (std::size_t i = 0; i < before.size(); ++i) EXPECT_LT(Distance(before[i], mended[i]), 0.1f);
}

}  // namespace
