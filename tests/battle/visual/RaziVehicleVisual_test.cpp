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

}  // namespace
