/*
 * Draws areas on the ground and measures the points of the line that results. The ground is a
 * slope given by a formula, so the right height is known for each point, and Size checks it while
 * it measures the extent. The tests cover shapes and directions, water above the ground, and the
 * removal of the line with its owner.
 */
#include "battle/visual/GroundLine.h"

#include "core/Services.h"
#include "engine/engine.h"
#include "engine/physics/query.h"
#include "scene/GameActor.h"

#include <gtest/gtest.h>

#include <algorithm>

using engine::Vec3;

namespace {

// A slope that rises by half a metre per metre towards +x.
struct GroundLines : testing::Test {
  engine::Engine engine;
  GroundLines() {
    Services::Ins().GroundHeight = [](Vec3 at, bool, bool) { return std::optional(10 + at.x / 2); };
  }
  // Finds the line by its name and uses it without a check, so something must have been drawn
  // before.
  static const engine::LineRenderer& Line() {
    const Ref<engine::Node> node = engine::Find("_GroundLine_");
    return *node->Get<engine::LineRenderer>();
  }
  static Vec3 Size() {
    Vec3 low = Line().points.front(), high = low;
    float off = 0;
    for (const Vec3 point : Line().points) {
      off = std::max(off, std::abs(point.y - 10 - point.x / 2));
      low = {std::min(low.x, point.x), std::min(low.y, point.y), std::min(low.z, point.z)};
      high = {std::max(high.x, point.x), std::max(high.y, point.y), std::max(high.z, point.z)};
    }
    EXPECT_LT(off, 0.3f);  // metres above the ground
    return high - low;
  }
};

}  // namespace

TEST_F(GroundLines, AreasLieAlongTheirDirectionAndOnTheSlope) {
  GroundLine line;
  // The direction points steeply upwards, but its height must not count: the long radius of 20
  // still gives the full 40 m along x.
  line.Ellipse({}, {1, 5, 0}, 20, 10);
  EXPECT_NEAR(Size().x, 40, 0.5f);
  EXPECT_NEAR(Size().z, 20, 0.5f);
  EXPECT_LT(Distance(Line().points.front(), Line().points.back()), 0.001f);
  // Here the size along the direction is the last number, whereas the ellipse takes it first. 10
  // across and 20 along z give 20 by 40 m.
  line.Box({}, {0, 0, 1}, 10, 20);
  EXPECT_NEAR(Size().x, 20, 0.01f);
  EXPECT_NEAR(Size().z, 40, 0.01f);
  EXPECT_GT(Line().points.size(), 30u);  // it doesn't cut through hills
  line.HalfRing({}, {1, 0, 0}, 5);
  EXPECT_NEAR(Size().x, 5, 0.01f);
  EXPECT_NEAR(Size().z, 10, 0.01f);
  // A point from the middle of the arc, where it reaches its full radius of 5 along the direction.
  EXPECT_GT(Line().points[25].x, 4.9f);
  EXPECT_TRUE(line.Shown());
  line.Hide();
  EXPECT_FALSE(line.Shown());
}

TEST_F(GroundLines, LieOnWater) {
  const Ref<engine::Node> water = engine::Node::New("Water");
  water->SetLayer(GameActor::LAYER_WATER);
  water->SetPosition({0, 11, 0});
  water->Add<engine::BoxCollider>()->SetSize({20, 2, 20});
  GroundLine line;
  line.Ring({}, 3);  // the ground is up to 11.5 m high there
  // The water's surface is at 11 + 1 = 12, above the highest ground under the ring, 10 + 3 / 2 =
  // 11.5.
  for (const Vec3 point : Line().points) EXPECT_NEAR(point.y, 12, 0.3f);
}

TEST_F(GroundLines, DisappearWithTheirOwner) {
  {
    // The temporary is destroyed at the end of this statement, and its node must go with it.
    GroundLine().Ring({}, 5);
  }
  EXPECT_FALSE(engine::Find("_GroundLine_"));
}
