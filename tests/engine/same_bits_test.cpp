/*
 * Runs the engine's angles, curves, terrain, rays, overlaps and penetration over generated input
 * and folds the results into one number per subject. Each test starts with a new engine, the same
 * seed and an empty digest. Input comes from a single stream of random numbers, so adding,
 * removing or reordering a draw changes everything after it, and with it the expected digest.
 * Where queries can miss, a count of hits makes sure that the digest covers enough results.
 */
#include "engine/assets/asset.h"
#include "engine/engine.h"
#include "engine/math/curve.h"
#include "engine/math/trig.h"
#include "engine/terrain.h"

#include "tests/Digest.h"

#include <gtest/gtest.h>

#include <random>

// All clients of a battle compute it for themselves and must agree to the last bit, whatever their processor, library
// or compiler options. So everything that a battle computes with runs here over one generated scene, with one digest
// per subject. The expected digests come from an earlier run. They only change with the arithmetic, and then old
// recordings and other versions of the game no longer work. tools/same_bits compares builds and processors.
namespace engine {
namespace {

struct SameBits : testing::Test {
  Engine engine;
  // The standard fixes the numbers of this generator, but not those of its distributions, so
  // Random does the scaling itself.
  std::mt19937 bits{11};
  Digest digest;

  // 24 bits fit into a float without rounding, and dividing by a power of two is exact. The factor
  // runs from 0 to just below 1.
  float Random(float low, float high) { return low + (high - low) * (float(bits() >> 8) / float(1 << 24)); }
  Vec3 RandomVec(float reach) {
    // Drawn one by one, because the order in which function arguments are evaluated is left to the
    // compiler.
    const float x = Random(-reach, reach), y = Random(-reach, reach), z = Random(-reach, reach);
    return {x, y, z};
  }

  // 200 × 200 m of hills with 150 boxes, meshes and convex bodies on them.
  std::vector<Ref<Collider>> things;
  void BuildScene() {
    auto data = std::make_shared<TerrainData>();
    data->side = 65;
    data->size = {200, 40, 200};
    for (int z = 0; z < data->side; ++z)
      for (int x = 0; x < data->side; ++x) {
        // The engine's own functions and not those of the standard library, whose last bits differ
        // between platforms.
        const float hill = trig::Sin(float(x) * 0.2f) * trig::Cos(float(z) * 0.17f);
        // hill + 1 is at most 2, so the largest value is 60000 + 1500 = 61500, which fits into 16
        // bits.
        data->heights.push_back(std::uint16_t(TruncToInt((hill + 1) * 30000 + Random(0, 1500))));
      }
    Ref<Terrain> ground = Node::New("ground")->Add<Terrain>();
    ground->SetData(data);
    // Centres the 200 units of ground on the origin, so that positions between -100 and 100 lie on
    // it.
    ground->Node().SetPosition({-100, -3, -100});

    auto mesh = std::make_shared<Mesh>();
    for (int i = 0; i < 24; ++i) mesh->vertices.emplace_back().position = RandomVec(1.5f);
    // Each triangle shares two corners with the one before. The last is 21, 22, 23, which uses up
    // the 24 vertices.
    for (std::uint32_t i = 0; i < 22; ++i) mesh->indices.insert(mesh->indices.end(), {i, i + 1, i + 2});
    mesh->Finish();
    for (int i = 0; i < 150; ++i) {
      Ref<Node> above = Node::New("group"), node = Node::New("thing", above);
      above->SetEuler({0, Random(0, 360), 0});
      // Each axis gets its own factor between 0.8 and 2.2. With the turned parent above, this
      // tests colliders whose scale is uneven and whose transform is nested.
      node->SetLocalScale(kOne * 1.5f + RandomVec(0.7f));
      const Vec3 at = RandomVec(90);
      // The random height is replaced by that of the ground, less 2 to sink the thing in. The
      // unused y is still part of the random stream.
      node->SetPose({at.x, ground->Height(at) - 2, at.z}, FromEuler(RandomVec(180)));
      // A third are boxes; the others share one mesh, half of them with the flag set and half
      // without.
      if (i % 3 == 0)
        node->Add<BoxCollider>()->SetSize({2, 3, 4});
      else
        node->Add<MeshCollider>()->SetMesh(mesh, i % 3 == 1);
      things.push_back(node->Get<Collider>());
    }
  }
};

TEST_F(SameBits, OfAnglesAndTurns) {
  for (int i = 0; i < 5000; ++i) {
    // Two full turns either way, so that angles beyond 360 degrees are covered too.
    const Vec3 euler = RandomVec(720), way = RandomVec(3);
    const Quat turn = FromEuler(euler);
    digest.Add(turn);
    digest.Add(ToEuler(turn));
    digest.Add(LookRotation(way, turn * kUp));
    digest.Add(Slerp(turn, FromToRotation(kForward, way), Random(0, 1)));
    digest.Add(Angle(way, turn * kRight));
    digest.Add(trig::Tan(euler.x));
    // Taken in whole thousandths of a degree. Negative values wrap around in the unsigned type,
    // which is well defined.
    digest.Add(std::uint32_t(TruncToInt(trig::Atan2(way.x, way.z) * trig::kDegrees * 1000)));
  }
  EXPECT_EQ(digest.Value(), 15133979269745042364u);
}

TEST_F(SameBits, OfCurves) {
  Curve curve;
  for (int i = 0; i < 20; ++i) curve.keys.push_back({float(i) * 0.7f, Random(-2, 2), Random(-5, 5), Random(-5, 5)});
  // The keys lie between 0 and 13.3, so some samples fall before the first and after the last.
  for (int i = 0; i < 5000; ++i) digest.Add(curve.At(Random(-1, 15)));
  EXPECT_EQ(digest.Value(), 16463021004197250952u);
}

TEST_F(SameBits, OfGround) {
  BuildScene();
  const Terrain& ground = *Terrain::Active();
  for (int i = 0; i < 5000; ++i) {
    // Reaches 5 units past the edge of the ground, to include positions outside it.
    const Vec3 at = RandomVec(105);
    digest.Add(ground.Height(at));
    digest.Add(ground.Normal(at));
  }
  EXPECT_EQ(digest.Value(), 3250884120374485429u);
}

TEST_F(SameBits, OfRays) {
  BuildScene();
  int hits = 0;
  for (int i = 0; i < 5000; ++i) {
    // Odd rays run to a random point. Even ones keep x and z and go straight down from height 45,
    // through the ground.
    const Vec3 from = RandomVec(100), to = i % 2 ? RandomVec(100) : from - kUp * 300;
    RayHit hit;
    if (!Linecast({from.x, 45, from.z}, to, ~0u, &hit)) continue;
    ++hits;
    // The serial stands for the collider, since its address would differ from run to run.
    digest.Add(hit.collider->serial);
    digest.Add(hit.distance);
    digest.Add(hit.point);
    digest.Add(hit.normal);
  }
  EXPECT_GT(hits, 3000);
  EXPECT_EQ(digest.Value(), 1893911960413888756u);
}

TEST_F(SameBits, OfOverlaps) {
  BuildScene();
  std::array<Ref<Collider>, 8> found;
  std::size_t hits = 0;
  const auto add = [&](std::size_t count) {
    hits += count;
    // The order of the colliders enters the digest too, so the same set in another order fails.
    for (std::size_t i = 0; i < count; ++i) digest.Add(found[i]->serial);
  };
  for (int i = 0; i < 1000; ++i) {
    Vec3 at = RandomVec(90);
    at.y = Terrain::Active()->Height(at);
    add(OverlapSphere(at, Random(1, 12), ~0u, found));
    add(OverlapBox(at, {2, 1, 5}, FromEuler(RandomVec(180)), ~0u, found));
  }
  EXPECT_GT(hits, 3000u);
  EXPECT_EQ(digest.Value(), 16088652223397502210u);
}

TEST_F(SameBits, OfPenetration) {
  BuildScene();
  Ref<BoxCollider> tank = Node::New("tank")->Add<BoxCollider>();
  tank->SetSize({3.2f, 2.2f, 6.5f});
  int hits = 0;
  for (int i = 0; i < 3000; ++i) {
    // Goes through the 150 things 20 times, in the order in which they were built.
    const Collider& other = *things[std::size_t(i) % things.size()];
    const Pose pose{other.Node().Position(), other.Node().Rotation()};
    // The tank is tried at a pose near the other collider without moving its node.
    const auto push =
        Penetration(*tank, {pose.position + RandomVec(4), FromEuler({0, Random(0, 360), 0})}, other, pose);
    if (!push) continue;
    ++hits;
    digest.Add(push->direction);
    digest.Add(push->depth);
  }
  EXPECT_GT(hits, 1500);
  EXPECT_EQ(digest.Value(), 3103956827327465599u);
}

}  // namespace
}  // namespace engine
