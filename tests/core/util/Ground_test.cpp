/*
 * Checks the helpers that put points and outlines on the ground, against a slope simple enough to
 * predict every height: y is x plus the lift that was passed. The fixture replaces the
 * GroundHeight service, and the helpers under test get their heights through it. The drawing tests
 * share one line renderer and read its points back after each call.
 */
#include "core/util/Ground.h"

#include "core/Services.h"
#include "engine/engine.h"

#include <gtest/gtest.h>

namespace {

using engine::Vec3;

// A slope: the height of the ground is x. There is no ground where z is below 0.
struct GroundTest : testing::Test {
  // Must stay the first member: members are built in this order and destroyed in reverse, so the
  // engine exists before the line's node and outlives the handle.
  engine::Engine engine;
  Ref<engine::LineRenderer> line = engine::Node::New("line")->Add<engine::LineRenderer>();
  GroundTest() {
    // The height and both flags of the query are ignored, so a 90 or 50 in a result can only be
    // the caller's own y.
    Services::Ins().GroundHeight = [](Vec3 at, bool, bool) { return at.z < 0 ? std::nullopt : std::optional(at.x); };
  }
  // The index is checked first, as a fatal failure leaves this helper before the element is read;
  // the calling test goes on.
  void ExpectPoint(std::size_t index, Vec3 want) {
    ASSERT_LT(index, line->points.size());
    EXPECT_LT(Distance(line->points[index], want), 1e-3f)
        << index << ": " << line->points[index].x << ", " << line->points[index].y << ", " << line->points[index].z;
  }
};

TEST_F(GroundTest, HeightComesFromTheGroundThenFromTerrainColliders) {
  EXPECT_EQ(GameUtil::GetTerrainHeight({5, 90, 0}, false), 5);
  EXPECT_EQ(GameUtil::GetTerrainPos({5, 90, 0}, 0.5f, false), Vec3(5, 5.5f, 0));
  // Without ground the query's own height comes back.
  EXPECT_EQ(GameUtil::GetTerrainHeight({5, 90, -3}, false), 90);

  const Ref<engine::Node> rock = engine::Node::New("rock");
  rock->Add<engine::BoxCollider>()->SetSize({2, 6, 2});
  rock->SetPosition({5, 0, -3});
  EXPECT_EQ(GameUtil::GetTerrainHeight({5, 90, -3}, false), 90);
  // The same box was ignored until it got this layer. It is 6 high around y = 0, so its top is at
  // 3, and the result is 0.1 above that.
  rock->SetLayer(15);
  EXPECT_NEAR(GameUtil::GetTerrainHeight({5, 90, -3}, false), 3.1f, 1e-4f);
}

TEST_F(GroundTest, TheTerrainAloneIsTheGroundOfAPlainScene) {
  // Takes the slope away again by copying the function of a freshly built Services.
  Services::Ins().GroundHeight = Services().GroundHeight;
  EXPECT_EQ(GameUtil::GetTerrainHeight({1, 7, 1}, false), 7);
  auto data = std::make_shared<engine::TerrainData>();
  data->side = 3;
  data->size = {20, 10, 20};
  // Nine samples for a grid of 3 by 3, all at full height: a flat top at 10, which the position
  // lowers to 7. The query starts at 70, so a 7 cannot be the fallback.
  data->heights.assign(9, engine::TerrainData::kFull);
  const auto terrain = engine::Node::New("ground")->Add<engine::Terrain>();
  terrain->SetData(data);
  terrain->Node().SetPosition({0, -3, 0});
  EXPECT_EQ(GameUtil::GetTerrainHeight({1, 70, 1}, false), 7);
}

TEST_F(GroundTest, PointsBetweenTwoPlacesLieOnTheGround) {
  // The last argument is the number of points. Three of them cut the 8 units into four steps of 2,
  // so x is 2, 4 and 6; both ends are left out. A number below one gives none.
  const auto points = GameUtil::GetBetweenPoint({0, 50, 1}, {8, 50, 1}, 3);
  ASSERT_EQ(points.size(), 3u);
  for (std::size_t k = 0; k < 3; ++k) {
    const float x = 2 * float(k + 1);
    EXPECT_LT(Distance(points[k], {x, x + 0.2f, 1}), 1e-4f);
  }
  // Where there is no ground the height stays 50, and the lift of 0.2 is not added.
  EXPECT_EQ(GameUtil::GetBetweenPoint({0, 50, -1}, {8, 50, -1}, 1), std::vector<Vec3>({{4, 50, -1}}));
  EXPECT_TRUE(GameUtil::GetBetweenPoint({}, {1, 0, 0}, 0.5f).empty());
}

TEST_F(GroundTest, CirclesFollowTheSlope) {
  // The caller's number of points decides how fine the circle is: five are four quarters and a
  // last point that closes it.
  line->points.resize(5);
  GameUtil::CircleRadius(*line, {10, 50, 10}, engine::kForward, 4, 0.5f);
  const Vec3 want[] = {{14, 14.5f, 10}, {10, 10.5f, 14}, {6, 6.5f, 10}, {10, 10.5f, 6}, {14, 14.5f, 10}};
  for (std::size_t k = 0; k < 5; ++k) ExpectPoint(k, want[k]);
  // The circle starts to the right of the given direction: at x + 4 for forward, but at z - 4 for
  // right.
  GameUtil::CircleRadius(*line, {10, 50, 10}, engine::kRight, 4, 0.5f);
  ExpectPoint(0, {10, 10.5f, 6});

  line->points.resize(1);
  GameUtil::CircleRadius(*line, {10, 50, 10}, engine::kForward, 4, 0.5f);
  ExpectPoint(0, want[0]);
  line->points.clear();
  GameUtil::CircleRadius(*line, {10, 50, 10}, engine::kForward, 4, 0.5f);
  EXPECT_TRUE(line->points.empty());
}

TEST_F(GroundTest, EllipsesAndBoxes) {
  const engine::Mat4 moved = engine::Compose({10, 2, 10}, {}, engine::kOne);
  // The centre (1, 0, 0) goes through the matrix to (11, 2, 10). The radii are 4 sideways and 2
  // forward, so point 0 is at x = 15 and point 1 at z = 12. Unlike the circle, this sets the
  // number of points itself: segments plus one.
  GameUtil::EllipseRadius(*line, {1, 0, 0}, engine::kForward, 4, 2, 4, moved, 0.5f);
  EXPECT_EQ(line->points.size(), 5u);
  ExpectPoint(0, {15, 15.5f, 10});
  ExpectPoint(1, {11, 11.5f, 12});

  // Here the points are in the space of the matrix. The first is (14, 14.5, 10) in the world; less
  // the offset (10, 2, 10) that is (4, 12.5, 0).
  GameUtil::LocalEllipseRadius(*line, moved, {10, 2, 10}, engine::kForward, 4, 2, 8, 0.5f);
  EXPECT_EQ(line->points.size(), 9u);
  ExpectPoint(0, {4, 12.5f, 0});  // halfway between the ground at 14 and the centre's height
  ExpectPoint(2, {0, 8.5f, 2});

  // 3 and 5 are half the sides, so the first corner is at x = 10 - 3 and z = 10 + 5.
  GameUtil::BoxRadius(*line, 3, 5, moved, 0.5f);
  ASSERT_EQ(line->points.size(), 9u);
  ExpectPoint(0, {7, 7.5f, 15});
  ExpectPoint(5, {13, 13.5f, 10});
  EXPECT_EQ(line->points[0], line->points[8]);
}

TEST_F(GroundTest, CustomLinesKeepTheirLength) {
  line->points.resize(2);
  const Vec3 points[] = {{1, 1, 1}, {2, 2, 2}, {3, 3, 3}};
  // The line has room for two points, so the third is dropped instead of making the line longer.
  GameUtil::CustomLines(*line, points);
  EXPECT_EQ(line->points, std::vector<Vec3>({{1, 1, 1}, {2, 2, 2}}));
}

}  // namespace
