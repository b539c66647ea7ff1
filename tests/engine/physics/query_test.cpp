/*
 * Checks raycasts, overlaps and penetration of boxes and meshes, in small scenes with known
 * distances and in large random ones. Box() and Body() put each collider on a node of its own, and
 * queries see later changes at once, without Engine::Step(). Random values come from one generator
 * with fixed seeds, so the order of the draws decides the scene. Results must be repeatable to the
 * bit: ties and result lists go by the collider's serial, not by the history of the scene.
 */
#include "engine/physics/query.h"
#include "engine/assets/asset.h"
#include "engine/engine.h"
#include "engine/physics/flight.h"

#include <gtest/gtest.h>

#include <random>

namespace engine {
namespace {

constexpr LayerMask kAll = ~0u;

std::shared_ptr<Mesh> MeshOf(std::vector<Vec3> points, std::vector<std::uint32_t> indices = {}) {
  auto mesh = std::make_shared<Mesh>();
  for (Vec3 point : points) mesh->vertices.emplace_back().position = point;
  mesh->indices = std::move(indices);
  mesh->Finish();
  return mesh;
}

// Two triangles on the ground, seen from above.
std::shared_ptr<Mesh> Floor(float half) {
  // Both triangles run clockwise as seen from above, which makes that side the front.
  return MeshOf({{-half, 0, -half}, {-half, 0, half}, {half, 0, half}, {half, 0, -half}}, {0, 1, 2, 0, 2, 3});
}

struct Physics : testing::Test {
  Engine engine;
  std::mt19937 bits{1};

  // The upper 24 bits fit a float exactly, so the fraction runs from 0 to just under 1 and is the
  // same with any standard library.
  float Random(float low, float high) { return low + (high - low) * float(bits() >> 8) / float(1 << 24); }
  Vec3 RandomVec(float reach) { return {Random(-reach, reach), Random(-reach, reach), Random(-reach, reach)}; }

  Ref<BoxCollider> Box(Vec3 at, Vec3 size, Vec3 euler = {}) {
    Ref<Node> node = Node::New("box");
    node->SetPose(at, FromEuler(euler));
    Ref<BoxCollider> box = node->Add<BoxCollider>();
    box->SetSize(size);
    return box;
  }
  Ref<MeshCollider> Body(std::shared_ptr<Mesh> mesh, bool convex, Vec3 at = {}, Vec3 scale = kOne) {
    Ref<Node> node = Node::New("mesh");
    node->SetPosition(at);
    node->SetLocalScale(scale);
    Ref<MeshCollider> collider = node->Add<MeshCollider>();
    collider->SetMesh(std::move(mesh), convex);
    return collider;
  }
};

void ExpectNear(Vec3 a, Vec3 b, float within = 1e-3f) {
  EXPECT_LT(Distance(a, b), within) << a.x << ' ' << a.y << ' ' << a.z;
}

TEST_F(Physics, RaysHitBodiesFromOutsideAndMeshesFromTheFront) {
  // Turned by 45 degrees, the box points an edge at the ray. The edge lies at 10 − √2 = 8.59, and
  // 0.1 to the side the face is 0.1 further back. The direction's length of 5 must not change the
  // distance.
  Box({0, 0, 10}, {2, 2, 2}, {0, 45, 0});
  RayHit hit;
  ASSERT_TRUE(Raycast({0.1f, 0, 0}, {0, 0, 5}, 100, kAll, &hit));
  EXPECT_NEAR(hit.distance, 10 - std::sqrt(2.0f) + 0.1f, 1e-4);
  ExpectNear(hit.normal, Normalize(Vec3{1, 0, -1}));
  // A ray that starts inside a box does not hit it. The next one ends at 8.5, just short of the
  // edge.
  EXPECT_FALSE(Raycast({0, 0, 10}, kForward, 100, kAll));
  EXPECT_FALSE(Raycast({0, 0, 0}, kForward, 8.5f, kAll));
  EXPECT_TRUE(Linecast({0, 0, 20}, {0, 0, 11}, kAll));

  Ref<MeshCollider> floor = Body(Floor(1), false, {50, 3, 0}, {-10, 1, 5});  // mirrored: the front still looks up
  ASSERT_TRUE(Raycast({45, 5, 4}, -kUp, 10, kAll, &hit));
  EXPECT_EQ(hit.collider, floor);
  ExpectNear(hit.point, {45, 3, 4});
  ExpectNear(hit.normal, kUp);
  EXPECT_FALSE(Raycast({45, 0, 4}, kUp, 10, kAll));
  EXPECT_FALSE(Raycast({45, 5, 6}, -kUp, 10, kAll));
}

TEST_F(Physics, QueriesSeeRecentChanges) {
  Ref<BoxCollider> box = Box({0, 0, 10}, kOne);
  Node& node = box->Node();
  // Looks straight down at one z, on layer 8 only. The unit box at 20 reaches to 20.5, so a ray at
  // 21 tells whether a change of size or scale has arrived.
  const auto hit = [](float z) { return Raycast({0, 5, z}, -kUp, 10, Layers(8)); };
  EXPECT_FALSE(hit(10));
  node.SetLayer(8);
  EXPECT_TRUE(hit(10));
  node.SetPosition({0, 0, 20});
  EXPECT_FALSE(hit(10));
  EXPECT_TRUE(hit(20));
  EXPECT_FALSE(hit(21));
  box->SetSize({1, 1, 4});
  EXPECT_TRUE(hit(21));
  node.SetLocalScale({1, 1, 0.25f});
  EXPECT_FALSE(hit(21));
  box->SetEnabled(false);
  EXPECT_FALSE(hit(20));
  // Moved while disabled: enabling must pick up the new place, not the old one.
  node.SetPosition({0, 0, 30});
  box->SetEnabled(true);
  EXPECT_TRUE(hit(30));
  node.SetActive(false);
  EXPECT_FALSE(hit(30));
  node.SetActive(true);
  DestroyNow(&node);
  EXPECT_FALSE(hit(30));
}

TEST_F(Physics, OverlapsComeBySerialAndOfEqualHitsTheFirstCounts) {
  std::vector<Ref<Collider>> boxes;
  // 7 and 20 share no factor, so the boxes fill the places 0 to 19 in an order unlike that of
  // their serials.
  for (int i = 0; i < 20; ++i) boxes.push_back(Box({float(i * 7 % 20), 0, 0}, kOne));
  boxes[3]->SetEnabled(false);
  boxes[3]->SetEnabled(true);
  boxes[5]->Node().SetPosition(boxes[4]->Node().Position());
  std::array<Ref<Collider>, 5> found;
  // Twenty boxes touch the sphere but the array holds five, so the lowest serials are kept.
  // Switching box 3 off and on must not cost it its rank.
  ASSERT_EQ(OverlapSphere({10, 0, 0}, 30, kAll, found), 5u);
  for (std::size_t i = 0; i < 5; ++i) EXPECT_EQ(found[i], boxes[i]);
  RayHit hit;
  ASSERT_TRUE(Raycast(boxes[4]->Node().Position() + kUp * 5, -kUp, 10, kAll, &hit));
  EXPECT_EQ(hit.collider, boxes[4]);
  EXPECT_EQ(OverlapSphere({10, 2, 0}, 1.4f, kAll, found), 0u);
  // The box is given by half its size. Tilted by 60 degrees it reaches down 0.59, to 0.61, and
  // misses the tops at 0.5; upright it reaches 0.2.
  EXPECT_EQ(OverlapBox({10, 1.2f, 0}, {0.1f, 1, 0.1f}, FromEuler({0, 0, 60}), kAll, found), 0u);
  EXPECT_EQ(OverlapBox({10, 1.2f, 0}, {0.1f, 1, 0.1f}, {}, kAll, found), 1u);
}

// Query results must not depend on the scene's history: clients add, hide and move the same objects at different times,
// so their trees look different.
TEST_F(Physics, ResultsDontDependOnTheHistory) {
  std::vector<Ref<Collider>> colliders;
  std::vector<Pose> poses;
  const auto rock =
      MeshOf({{0, 0, 0}, {0, 2, 1}, {2, 0, 1}, {1, 1, 3}, {2, 2, 2}}, {0, 1, 2, 1, 4, 2, 1, 3, 4, 0, 3, 1});
  for (int i = 0; i < 300; ++i) {
    // A third each of boxes, convex bodies and plain meshes. RandomVec() also gives negative sizes
    // and scales, so mirrored shapes take part.
    if (i % 3 == 0)
      colliders.push_back(Box({}, RandomVec(4)));
    else
      colliders.push_back(Body(rock, i % 3 == 1, {}, RandomVec(3)));
    poses.push_back({RandomVec(30), FromEuler(RandomVec(180))});
  }
  const auto answers = [&] {
    std::vector<std::pair<std::uint32_t, Vec3>> all;
    // The same seed makes each call ask the same 2000 questions, whatever was drawn before.
    bits.seed(7);
    for (int i = 0; i < 2000; ++i) {
      RayHit hit;
      if (Raycast(RandomVec(40), RandomVec(1), 60, kAll, &hit)) all.emplace_back(hit.collider->serial, hit.point);
      std::array<Ref<Collider>, 6> found;
      const std::size_t count = OverlapSphere(RandomVec(30), 3, kAll, found);
      for (std::size_t k = 0; k < count; ++k) all.emplace_back(found[k]->serial, Vec3{});
    }
    return all;
  };
  for (std::size_t i = 0; i < poses.size(); ++i) colliders[i]->Node().SetPose(poses[i].position, poses[i].rotation);
  const auto expected = answers();
  EXPECT_GT(expected.size(), 1000u);
  for (int round = 0; round < 3; ++round) {
    bits.seed(unsigned(round));
    std::vector<std::size_t> order(poses.size());
    std::iota(order.begin(), order.end(), 0);
    std::shuffle(order.begin(), order.end(), bits);
    // In shuffled order every collider is disabled and moved, the odd ones being enabled again
    // before the move. The answers must differ here, or the round would prove nothing.
    for (std::size_t i : order) {
      colliders[i]->SetEnabled(false);
      if (i % 2) colliders[i]->SetEnabled(true);
      colliders[i]->Node().SetPosition(RandomVec(100));
    }
    EXPECT_NE(answers(), expected);
    for (std::size_t i : order) {
      colliders[i]->SetEnabled(true);
      colliders[i]->Node().SetPose(poses[i].position, poses[i].rotation);
    }
    EXPECT_EQ(answers(), expected);
  }
}

// Shells fly between boxes of several layers, which are added, moved and removed in the meantime.
TEST_F(Physics, AFlightHitsTheSameAsASingleCast) {
  std::vector<Ref<BoxCollider>> boxes;
  const auto add = [&] {
    boxes.push_back(Box(RandomVec(80), {Random(1, 4), Random(1, 4), Random(1, 4)}));
    boxes.back()->Node().SetLayer(int(bits() % 8));
  };
  for (int i = 0; i < 300; ++i) add();
  int hits = 0;
  for (int shell = 0; shell < 400; ++shell) {
    StraightFlight flight;
    Vec3 at = RandomVec(60);
    const Vec3 way = Normalize(RandomVec(1)) * Random(2, 9);
    for (int frame = 0; frame < 30; ++frame, at = at + way) {
      const std::size_t some = bits() % boxes.size();
      // Puts a box up to four frames ahead into the shell's way, so a result kept from an earlier
      // frame could miss it.
      if (frame % 10 == 3) boxes[some]->Node().SetPosition(at + way * Random(0, 4));
      if (frame % 10 == 6) {
        DestroyNow(Ref<Node>(&boxes[some]->Node()));
        boxes.erase(boxes.begin() + int(some));
        add();
      }
      RayHit hit, same;
      const bool met = Linecast(at, at + way, kAll, &hit);
      // What Near() returns takes the place of the full mask, so it must not leave out anything
      // the segment can hit, including boxes changed since the last frame.
      ASSERT_EQ(met, Linecast(at, at + way, flight.Near(at, at + way, kAll), &same));
      if (!met) continue;
      ++hits;
      EXPECT_EQ(hit.collider, same.collider);
      EXPECT_EQ(hit.distance, same.distance);
      break;
    }
  }
  EXPECT_GT(hits, 100);
}

TEST_F(Physics, PenetrationIsTheShortestWayOut) {
  std::vector<Vec3> cloud;
  for (int i = 0; i < 60; ++i) cloud.push_back(Scale(Normalize(RandomVec(1)), {1, 2, 3}));
  const Ref<Collider> others[]{Box({}, {2, 1, 3}), Body(MeshOf(cloud), true)};
  Ref<BoxCollider> box = Box({}, {1, 2, 2});
  box->SetCenter({0, 0.5f, 0});
  int touching = 0;
  for (int i = 0; i < 400; ++i) {
    const Collider& other = *others[i % 2];
    const Pose at{RandomVec(2), FromEuler(RandomVec(180))}, otherAt{RandomVec(0.5f), FromEuler(RandomVec(180))};
    const auto push = Penetration(*box, at, other, otherAt);
    if (!push) continue;
    ++touching;
    EXPECT_NEAR(Length(push->direction), 1, 1e-4);
    const auto left = [&](Vec3 move) {
      const auto rest = Penetration(*box, {at.position + move, at.rotation}, other, otherAt);
      return rest ? rest->depth : 0;
    };
    // Three checks of one claim: the full push frees the box, half of it leaves half the depth,
    // and 98% of the depth in random directions is not enough, so no way out is shorter.
    EXPECT_LT(left(push->direction * (push->depth + 2e-3f)), 1e-5f);
    EXPECT_NEAR(left(push->direction * (push->depth * 0.5f)), push->depth * 0.5f, 2e-3f);
    for (int k = 0; k < 20; ++k) EXPECT_GT(left(Normalize(RandomVec(1)) * (push->depth * 0.98f)), 0);
  }
  EXPECT_GT(touching, 200);
}

TEST_F(Physics, PenetrationLeadsOutOfTheFrontOfMeshes) {
  // A wall of many triangles that looks towards −z, and a floor.
  std::vector<Vec3> points;
  std::vector<std::uint32_t> indices;
  for (int x = 0; x < 10; ++x)
    for (int y = 0; y < 5; ++y) {
      const float a = float(x) - 5, b = float(y);
      const auto i = std::uint32_t(points.size());
      points.insert(points.end(), {{a, b, 0}, {a, b + 1, 0}, {a + 1, b + 1, 0}, {a + 1, b, 0}});
      indices.insert(indices.end(), {i, i + 1, i + 2, i, i + 2, i + 3});
    }
  Ref<MeshCollider> wall = Body(MeshOf(points, indices), false);
  Ref<BoxCollider> tank = Box({}, {3, 2, 6});
  // The tank is 6 long, so from −2.7 its end reaches 0.3 beyond the wall's plane. The edges
  // between the wall's triangles must not turn the push sideways.
  auto push = Penetration(*tank, {{0, 1.5f, -2.7f}, {}}, *wall, {});
  ASSERT_TRUE(push);
  ExpectNear(push->direction, -kForward);
  EXPECT_NEAR(push->depth, 0.3f, 1e-4);
  EXPECT_FALSE(Penetration(*tank, {{0, 1.5f, -3.01f}, {}}, *wall, {}));
  // The tank's bottom lies at 1.5 − 1 = 0.5, which is 0.2 under the floor at 0.7.
  push = Penetration(*tank, {{0, 1.5f, -2.7f}, {}}, *Body(Floor(20), false), {{0, 0.7f, 0}, {}});
  ASSERT_TRUE(push);
  ExpectNear(push->direction, kUp);
  EXPECT_NEAR(push->depth, 0.2f, 1e-4);
}

TEST_F(Physics, ConvexBodiesHoldAllPointsOfAnyMesh) {
  const auto grid = [](Vec3 step, int count) {  // many points in one plane and on one line
    std::vector<Vec3> points;
    for (int x = 0; x < count; ++x)
      for (int y = 0; y < count; ++y)
        for (int z = 0; z < count; ++z) points.push_back(Scale({float(x), float(y), float(z)}, step));
    return points;
  };
  std::vector<Vec3> drum, ball;
  for (int i = 0; i < 64; ++i)
    for (float y : {-1.0f, 0.0f, 1.0f}) drum.push_back(AngleAxis(float(i) * 5.625f, kUp) * Vec3{0, y, 2});
  for (int i = 0; i < 300; ++i) ball.push_back(Normalize(RandomVec(1)) * 5);
  const std::vector<Vec3> flat{{0, 0, 0}, {1, 0, 0}, {1, 0, 1}, {0, 0, 1}};
  for (const auto& points : {grid({1, 1, 1}, 5), grid({0.1f, 3, 0.7f}, 4), drum, ball, flat}) {
    const auto mesh = MeshOf(points);
    Ref<MeshCollider> body = Body(mesh, true);
    const Vec3 middle = mesh->bounds.Center();
    for (Vec3 point : points) {
      const Vec3 out = Normalize(point - middle);
      // A point in the very middle, such as (2, 2, 2) of the first grid, has no direction
      // outwards.
      if (out == Vec3{}) continue;
      RayHit hit;
      ASSERT_TRUE(Raycast(point + out * 10, -out, 20, kAll, &hit));
      // The ray starts 10 outside the point, so a longer way would mean that the body leaves the
      // point out; 0.01 is the tolerance.
      EXPECT_LT(hit.distance, 10.01f);
      EXPECT_GT(Dot(hit.normal, out), 0);
    }
    // Otherwise this body would stand in the way of the next one's rays.
    DestroyNow(&body->Node());
  }
}

TEST_F(Physics, AcceptsInvalidInput) {
  Box({0, 0, 0}, kOne);
  const float nan = std::numeric_limits<float>::quiet_NaN(), inf = std::numeric_limits<float>::infinity();
  EXPECT_FALSE(Raycast({nan, 0, 0}, kUp, 10, kAll));
  EXPECT_FALSE(Raycast({0, 5, 0}, {}, 10, kAll));
  EXPECT_FALSE(Raycast({0, 5, 0}, kUp, inf, kAll));
  // An infinite range is valid, and here the direction alone decides between hit and miss.
  EXPECT_TRUE(Raycast({0, 5, 0}, -kUp, inf, kAll));
  EXPECT_FALSE(Linecast({0, 5, 0}, {0, 5, 0}, kAll));
  // A collider without a mesh has no shape, so nothing can penetrate it.
  Ref<Collider> none = Body(nullptr, true);
  EXPECT_FALSE(Penetration(*Box({}, kOne), {}, *none, {}));
}

}  // namespace
}  // namespace engine
