#include "battle/visual/RaziVehicleVisual.h"

#include "engine/render/camera.h"
#include "tests/battle/Driving.h"

using engine::Vec3;
using enum ControlEvent;

namespace {

// Seen by the scene's camera: what nobody sees doesn't move its wheels.
struct Looks : Driving {
  Looks() {
    Ground([](float, float) { return 10.f; });
    const auto eye = Add("Main Camera", GameActor::LAYER_DEFAULT, {0, 20, -20});
    eye->tag = "MainCamera";
    eye->Add<engine::Camera>();
    arena->PostInitVehicleManager();
  }
  static const VehicleModel& Parts(const Ref<VehicleBase>& vehicle) { return vehicle->GetVehicleVisual()->Parts(); }
  // How far each wheel rolls in a frame, forwards: degrees about its axle.
  std::vector<float> Roll(const VehicleModel::Nodes& wheels) {
    std::vector<engine::Quat> before;
    for (const auto& wheel : wheels) before.push_back(wheel->LocalRotation());
    Step(0.02);
    std::vector<float> rolled;
    for (std::size_t i = 0; i < wheels.size(); ++i) {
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
  for (const float rolled : Roll(Parts(tank).left.wheels)) EXPECT_LT(rolled, -0.001f);
  for (const float rolled : Roll(Parts(tank).right.wheels)) EXPECT_GT(rolled, 0.001f);
  Order(tank, LeftEnd);
  Order(tank, ForwardBegin);
  Run(1);
  for (const float rolled : Roll(Parts(tank).left.wheels)) EXPECT_GT(rolled, 0.001f);
}

TEST_F(Looks, ADrivingTankLeavesMarksAlthoughTheCameraCameFirst) {
  const auto tank = Vehicle(1, {0, 10, 0});
  const auto marks = engine::Find("_Track_");
  ASSERT_TRUE(marks);
  EXPECT_TRUE(marks->Active());
  Begin();
  Order(tank, ForwardBegin);
  Run(3);
  const auto strip = marks->Get<engine::MeshRenderer>()->WorldBounds();
  EXPECT_GT(strip.Size().z, 5);
}

TEST_F(Looks, AWreckSlidesOnAndStopsBeforeAWall) {
  for (const bool wall : {false, true}) {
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
  tank->OnDie(0, false, 0);
  Run(0.5);
  const float half = tank->GetVehicleVisual()->GetPosition().y;
  EXPECT_GT(half, 15);
  EXPECT_LT(half, 28);
  Run(2);
  EXPECT_NEAR(tank->GetVehicleVisual()->GetPosition().y, 10, 0.3f);
  EXPECT_NEAR(Place(tank).y, 10, 0.3f);
}

TEST_F(Looks, ATurretFliesOffAndIsBackWithTheTank) {
  const auto tank = Vehicle(1, {0, 10, 0});
  Begin();
  const Ref<engine::Node> turret = Parts(tank).head;
  const Vec3 seat = turret->LocalPosition();
  tank->OnDie(1, false, 0);
  float highest = 0;
  for (int i = 0; i < 40; ++i) Run(0.05), highest = std::max(highest, turret->Position().y);
  EXPECT_GT(highest, 14);
  const Vec3 lies = turret->Position();
  EXPECT_GT(Length(lies - Place(tank)), 2.5f);
  EXPECT_LT(lies.y, 12);
  Run(1);
  EXPECT_EQ(turret->Position(), lies);
  tank->OnRelive();
  Run(0.1);
  EXPECT_EQ(turret->LocalPosition(), seat);
}

}  // namespace
