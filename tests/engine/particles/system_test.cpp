/*
 * Runs particle systems, by Advance() for a single one or by Engine::Step() for whole frames, and
 * compares counts, bounds and the vertices of the built frame. Make() chooses values that keep the
 * sums simple: no speed, one second of life and a fixed seed. Corners() reads the frame of the
 * last step, which can hold several systems, so tests that repeat a run destroy the old node
 * first.
 */
#include "engine/particles/system.h"

#include "engine/engine.h"
#include "engine/render/build_list.h"
#include "engine/render/camera.h"
#include "tests/engine/assets/files.h"

#include <algorithm>

namespace engine {
namespace {

struct Particles : testing::Test {
  Engine engine;
  Ref<Camera> camera = Node::New("camera")->Add<Camera>();

  Ref<ParticleSystem> Make(float rate = 0) {
    Ref<Node> node = Node::New("smoke");
    node->SetPosition({0, 0, 20});
    Ref<ParticleSystem> system = node->Add<ParticleSystem>();
    system->SetSharedMaterial(std::make_shared<Material>());
    system->SharedMaterial()->queue = 3000;
    system->seed = 7;
    system->rateOverTime = rate;
    system->speed = 0;
    system->lifetime = 1;
    return system;
  }
  std::vector<Vec3> Corners() {
    std::vector<Vec3> all;
    for (const Vertex& vertex : CurrentFrame().vertices) all.push_back(vertex.position);
    return all;
  }
};

TEST_F(Particles, ComeAtTheirRateWhateverTheFrameRate) {
  for (const int frames : {10, 60, 100}) {
    Ref<ParticleSystem> system = Make(30);
    system->lifetime = 10;
    // The same two seconds are cut into steps of 0.2 down to 0.02 s. At 30 per second the shortest
    // step is worth 0.6 particles, so fractions must carry over to reach 60.
    for (int i = 0; i < frames; ++i) system->Advance(2.0f / float(frames));
    EXPECT_NEAR(float(system->Count()), 60, 1) << frames;
  }
}

TEST_F(Particles, BurstAgainEachCycleAndRound) {
  Ref<ParticleSystem> system = Make();
  system->duration = 1;
  system->lifetime = 100;
  // Time, count, cycles and interval: 10 particles at 0, 0.2 and 0.4 s, and 100 at 0.5 s. With a
  // lifetime of 100 s none dies, so the counts add up to 10, 30, 130, and 140 once the next round
  // starts at 1 s.
  system->bursts = {{0, 10, 3, 0.2f}, {0.5f, 100, 1, 1}};
  const auto after = [&](float seconds) {
    system->Advance(seconds);
    return system->Count();
  };
  EXPECT_EQ(after(0.1f), 10u);
  EXPECT_EQ(after(0.35f), 30u);
  EXPECT_EQ(after(0.1f), 130u);
  EXPECT_EQ(after(0.5f), 140u);  // the next cycle
  system->loop = false;
  system->Restart();
  // One long step must cover the whole round, 3 * 10 + 100. Without loop nothing follows it.
  EXPECT_EQ(after(5), 130u);
  EXPECT_EQ(after(5), 130u);
}

TEST_F(Particles, LeaveAnEvenTrailBehindAFastNode) {
  Ref<ParticleSystem> system = Make();
  system->rateOverDistance = 1;
  system->world = true;
  system->shape = ParticleShape::Point;
  for (int i = 0; i < 3; ++i) {
    // Each jump of 20 units is worth 20 particles, which must be spread along the way instead of
    // piling up at the new position.
    system->Node().SetPosition(system->Node().Position() + Vec3{0, 0, 20});
    system->Advance(0.01f);
  }
  EXPECT_EQ(system->Count(), 60u);
  engine.Step(0);
  std::vector<float> places;
  // Four corners belong to one particle, and a quad that faces the camera has a single z, so every
  // fourth corner gives a particle's place.
  for (std::size_t i = 0; i < Corners().size(); i += 4) places.push_back(Corners()[i].z);
  std::ranges::sort(places);
  for (std::size_t i = 1; i < places.size(); ++i) EXPECT_NEAR(places[i] - places[i - 1], 1, 0.01f);
}

TEST_F(Particles, FillTheAirAroundAFastNode) {
  Ref<ParticleSystem> system = Make(40);
  system->world = system->around = true;
  system->shape = ParticleShape::Box;
  system->box = {10, 6, 10};
  system->lifetime = 5;
  for (int i = 0; i < 100; ++i) {
    system->Node().SetPosition({0, 0, 20 + float(i) * 2});
    system->Advance(0.1f);
  }
  const Bounds bounds = system->WorldBounds();
  // The node covers 100 units in a particle's five seconds of life. The particles must still fill
  // just the box around it, 5 to each side, rather than trail behind.
  EXPECT_NEAR(bounds.Center().z, system->Node().Position().z, 0.5f);
  EXPECT_NEAR(bounds.Extents().z, 5, 1.3f);
}

TEST_F(Particles, StopRestartAndSleep) {
  Ref<ParticleSystem> system = Make(100);
  engine.Step(0.5);
  EXPECT_EQ(system->Count(), 50u);
  system->Stop();
  // After 0.9 s the oldest particle is still under its one second, so all 50 remain. Another 0.7 s
  // later the youngest is gone too, and playing ends.
  engine.Step(0.4);
  EXPECT_EQ(system->Count(), 50u);
  EXPECT_TRUE(system->Playing());
  engine.Step(0.7);
  EXPECT_FALSE(system->Playing());

  system->Restart();
  engine.Step(0.1);
  EXPECT_EQ(system->Count(), 10u);
  system->SetEnabled(false);  // hidden, but not removed
  engine.Step(0.1);
  system->SetEnabled(true);
  EXPECT_EQ(system->Count(), 10u);

  system->playOnAwake = false;
  // Unlike disabling the component, this drops the particles, and without playOnAwake the
  // activation starts no new ones.
  system->Node().SetActive(false);
  system->Node().SetActive(true);
  engine.Step(0.1);
  EXPECT_FALSE(system->Playing());
}

TEST_F(Particles, AreTheSameForTheSameSeed) {
  const auto picture = [&](int seed) {
    Ref<ParticleSystem> system = Make(50);
    system->seed = seed;
    system->speed = {1, 5};
    system->size = {0.5f, 2};
    system->Restart();
    engine.Step(0.5);
    engine.Step(0.5);
    const auto corners = Corners();
    DestroyNow(&system->Node());
    return corners;
  };
  const auto first = picture(3);
  EXPECT_EQ(first.size(), 4 * 50u);
  EXPECT_EQ(first, picture(3));
  EXPECT_NE(first, picture(4));
}

TEST_F(Particles, NeverExceedTheirLimits) {
  Ref<ParticleSystem> few = Make(1e6f), many = Make(1e6f), none = Make(1e6f);
  few->maxParticles = 100;
  many->maxParticles = none->maxParticles = 100000;
  engine.Step(0.1);
  EXPECT_EQ(few->Count(), 100u);
  // All systems share kMostLive: few takes its 100, many takes the rest, and none, last in turn,
  // gets nothing until many is destroyed.
  EXPECT_EQ(many->Count(), ParticleSystem::kMostLive - 100);
  EXPECT_EQ(none->Count(), 0u);
  DestroyNow(&many->Node());
  engine.Step(0.1);
  EXPECT_EQ(none->Count(), ParticleSystem::kMostLive - 100);
}

TEST_F(Particles, LieInTheirBoundsAndFaceTheCamera) {
  for (const bool world : {false, true})
    for (const ParticleShape shape : {ParticleShape::Sphere, ParticleShape::Cone, ParticleShape::Box}) {
      Ref<ParticleSystem> system = Make(200);
      system->world = world;
      system->shape = shape;
      system->speed = 3;
      system->sizeOverLife.keys = {{0, 1, 0, 0}, {1, 2, 0, 0}};
      system->Node().SetLocalScale(kOne * 0.5f);
      engine.Step(0.5);
      const Bounds bounds = system->WorldBounds();
      // Keeps bounds that are merely huge from passing the check of the corners.
      EXPECT_LT(Length(bounds.Size()), 12);
      const auto corners = Corners();
      ASSERT_EQ(corners.size(), 400u);
      for (const Vec3 corner : corners) EXPECT_TRUE(bounds.Holds(corner));
      EXPECT_NEAR(corners[0].z, corners[2].z, 1e-3f);
      EXPECT_LT(corners[0].x, corners[2].x);
      DestroyNow(&system->Node());
    }
}

TEST_F(Particles, ShareADrawWithNeighboursOfOneMaterial) {
  Ref<ParticleSystem> a = Make(100), b = Make(100), other = Make(100);
  b->SetSharedMaterial(a->SharedMaterial());
  other->Node().SetPosition({0, 0, 10});
  engine.Step(0.1);
  ASSERT_EQ(CurrentFrame().items.size(), 2u);
  // Ten particles each from a and b, at six indices a quad, make one draw of 120. other has its
  // own material, so its draw starts after them.
  EXPECT_EQ(CurrentFrame().items[0].indexCount, 20 * 6u);
  EXPECT_EQ(CurrentFrame().items[1].firstIndex, 20 * 6u);
}

TEST(ParticleValues, SurviveStorage) {
  const Curve rise{{{0, 0, 0, 0}, {1, 2, 0, 0}}}, fall{{{0, 1, 0, 0}}};
  ParticleValue between(3, rise);
  between.mode = ParticleValue::Mode::TwoCurves;
  between.curveMin = fall;
  for (const ParticleValue& value : {ParticleValue(4), ParticleValue(2, 6), ParticleValue(3, rise), between}) {
    const ParticleValue read = ParticleValue::FromNumbers(value.Numbers());
    EXPECT_EQ(read.mode, value.mode);
    for (const float chance : {0.0f, 0.3f, 1.0f}) EXPECT_EQ(read.At(1, chance), value.At(1, chance));
  }
  // At time 1 fall is 1 and rise is 2. Multiplied by 3, that gives 3 for chance 0 and 6 for chance
  // 1.
  EXPECT_EQ(between.At(1, 0), 3);
  EXPECT_EQ(between.At(1, 1), 6);
}

struct StoredParticles : AssetTest {};

TEST_F(StoredParticles, AreReadAndCloned) {
  RegisterParticleComponents();
  Write("Smoke.node.json", R"({"components": {"ParticleSystem": {
    "shape": 1, "lifetime": [1, 2], "seed": 5, "bursts": [{"time": 1, "count": [20, 30], "cycles": 2}, {"count": 8}],
    "colorOverLife": [{"time": 0, "color": "#FF0000"}, {"time": 1, "color": "#0000FF00"}]}}})");
  Open();
  const Ref<Node> smoke = Clone(*assets::Load<NodeTemplate>("Smoke")->Root());
  const Ref<ParticleSystem> system = smoke->Get<ParticleSystem>();
  EXPECT_EQ(system->shape, ParticleShape::Sphere);
  ASSERT_EQ(system->bursts.size(), 2u);
  EXPECT_EQ(system->bursts[0].count.At(0, 0), 20);
  EXPECT_EQ(system->bursts[1].count.At(0, 0), 8);
  // Halfway from opaque red to transparent blue; a colour written without alpha digits is opaque.
  EXPECT_EQ(ColorAt(system->colorOverLife, 0.5f), (Color{0.5f, 0, 0.5f, 0.5f}));
}

}  // namespace
}  // namespace engine
