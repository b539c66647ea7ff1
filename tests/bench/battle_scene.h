/*
 * Builds a whole landscape from formulas and fixed seeds, so its layout is the same in each run.
 * Nearly everything rests on Height: the terrain's samples, the lake's depths, the places of
 * trees, vehicles and fires, and the camera's eye come from it, so a change there moves the whole
 * picture. The constructor of Battle fills the engine step by step, aims the camera and lets two
 * seconds of game time pass. After that, a caller uses Look to move the camera and Step to let
 * time go on.
 */
#pragma once

#include "engine/engine.h"
#include "engine/particles/system.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/renderer.h"
#include "engine/render/settings.h"
#include "engine/render/terrain.h"
#include "engine/terrain.h"
#include "tests/bench/simple_models.h"

// A battle as players see it: hills, woods, a lake, 20 vehicles, smoke and fire. picture_bench.cpp measures how long it
// takes to draw, and its screenshots show how the shaders look.
namespace battle_scene {

using namespace simple_models;

// ---- terrain

constexpr float kSize = 512, kWater = 2;

// Each whole-numbered grid point gets a hashed value, and places between four of them blend these.
// Another seed gives another pattern.
inline float Noise(float x, float z, unsigned seed = 0) {  // smooth, 0 … 1
  const auto at = [seed](int i, int j) {
    // Unsigned arithmetic wraps, so negative grid points and overflowing products are well
    // defined.
    std::uint32_t h = std::uint32_t(i) * 374761393u + std::uint32_t(j) * 668265263u + seed * 974711u;
    h = (h ^ (h >> 13)) * 1274126177u;
    return float((h ^ (h >> 16)) & 0xFFFF) / 65535.0f;
  };
  // Floor rounds down below zero too, where a cast wouldn't: x = -0.25 gives i = -1 and u = 0.75.
  const int i = int(std::floor(x)), j = int(std::floor(z));
  const float u = x - float(i), v = z - float(j), a = u * u * (3 - 2 * u), b = v * v * (3 - 2 * v);
  return Lerp(Lerp(at(i, j), at(i + 1, j), a), Lerp(at(i, j + 1), at(i + 1, j + 1), a), b);
}

// Results stay between about -6.4 and 33.6. AddGround can store -8 to 56, so higher mountains or
// deeper lakes may need a change there.
inline float Height(float x, float z) {
  const float hills =
      Noise(x / 90, z / 90) * 0.7f + Noise(x / 34, z / 34, 1) * 0.22f + Noise(x / 12, z / 12, 2) * 0.05f;
  // 0 up to 60 from the centre, 1 from 180 on. At 120 it is 0.5: the hills' factor is 18, and the
  // ground rises by 3.5.
  const float away = Clamp01((Length(Vec2{x, z}) - 60) / 120);  // a plain in the middle, mountains around
  const float height = 4 + (hills - 0.45f) * Lerp(6, 30, away) + away * away * 14;
  // Triples depths, so shores drop quickly: 1.5 becomes 2 - 0.5 * 3 = 0.5. Both branches agree at
  // kWater, so there is no step.
  return height < kWater ? kWater - (kWater - height) * 3 : height;
}
inline Vec3 Ground(float x, float z) { return {x, Height(x, z), z}; }
inline Vec3 GroundNormal(float x, float z) {
  // The 2 is the distance between the two samples on each axis; flat ground gives {0, 2, 0}, which
  // is straight up.
  return Normalize(Vec3{Height(x - 1, z) - Height(x + 1, z), 2, Height(x, z - 1) - Height(x, z + 1)});
}

template <class F> std::shared_ptr<const Texture> MakeTexture(int size, F&& color) {
  auto texture = std::make_shared<Texture>();
  texture->width = texture->height = size;
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      // u and v run from 0 to just below 1. Parts outside 0 … 1 are clamped below, so `color`
      // needn't do it.
      const Color c = color(float(x) / float(size), float(y) / float(size));
      for (float part : {c.r, c.g, c.b, c.a}) texture->pixels.push_back(std::uint8_t(Clamp01(part) * 255));
    }
  return texture;
}

// A seamless texture that varies softly between two colours.
inline std::shared_ptr<const Texture> GroundPicture(Color dark, Color light) {
  return MakeTexture(128, [=](float u, float v) {
    const auto ring = [&](float n, unsigned seed) {  // noise that repeats seamlessly
      // At u = 1 only the samples at u * n - n = 0 count, which are those of u = 0, so the left
      // and right edges meet. v works likewise.
      const float a = Noise(u * n, v * n, seed), b = Noise(u * n - n, v * n, seed), c = Noise(u * n, v * n - n, seed);
      return Lerp(Lerp(a, b, u * u), Lerp(c, Noise(u * n - n, v * n - n, seed), u * u), v * v);
    };
    return Lerp(dark, light, ring(8, 5) * 0.45f + ring(32, 6) * 0.55f);
  });
}

// The lake's surface. The vertices' colours contain the depth.
inline std::shared_ptr<Mesh> MakeWater() {
  constexpr int kCells = 128;
  auto mesh = std::make_shared<Mesh>();
  for (int j = 0; j <= kCells; ++j)
    for (int i = 0; i <= kCells; ++i) {
      const float x = (float(i) / kCells - 0.5f) * 256, z = (float(j) / kCells - 0.5f) * 256;
      // 0 on land, 255 from a depth of 1.6 on; a depth of 0.4 gives 63.
      const auto deep = std::uint32_t(Clamp01((kWater - Height(x, z)) / 1.6f) * 255);
      mesh->vertices.push_back({{x, kWater, z}, kUp, {}, {}, 0xFFFFFF00u | deep});
    }
  constexpr std::uint32_t kRow = kCells + 1;
  // `a` is the first corner of a cell, so the last row and the last vertex of each row are left
  // out. A cell also needs water at `a` or at the opposite corner, which saves the triangles under
  // dry land.
  for (std::uint32_t a = 0; a + kRow + 1 < mesh->vertices.size(); ++a)
    if (a % kRow < kCells && (mesh->vertices[a].color | mesh->vertices[a + kRow + 1].color) & 0xFF)
      for (std::uint32_t corner : {a, a + kRow, a + kRow + 1, a, a + kRow + 1, a + 1}) mesh->indices.push_back(corner);
  mesh->Finish();
  return mesh;
}

inline std::shared_ptr<Material> MakeMaterial(std::string shader, int queue = 2000) {
  auto material = std::make_shared<Material>();
  material->shader = std::move(shader);
  material->queue = queue;
  return material;
}

// ---- the battle

class Battle {
public:
  Battle() {
    AddGround();
    AddScenery();
    AddVehicles();
    AddFires();
    Node::New("sun")->Add<DirectionalLight>()->Node().SetEuler({42, 145, 0});
    camera_ = Node::New("camera")->Add<Camera>();
    camera_->Node().tag = "MainCamera";
    camera_->fov = 55;
    SceneSurroundings().fogStart = 50;
    SceneSurroundings().fogEnd = 480;
    // Needs camera_, which is set above.
    Look({-14, 0, -26}, 6, {4, 0, 20});
    for (int i = 0; i < 60; ++i) Step();
  }

  // The y of both points is ignored: the eye is `height` above the ground at `from`, and looks at
  // a point 1.5 above the ground at `at`.
  void Look(Vec3 from, float height, Vec3 at) {
    const Vec3 eye = Ground(from.x, from.z) + Vec3{0, height, 0};
    camera_->Node().SetPose(eye, LookRotation(Ground(at.x, at.z) + Vec3{0, 1.5f, 0} - eye));
  }
  // A fixed step, however long a picture takes to draw, so game time depends only on the number of
  // calls.
  void Step() { engine_.Step(1 / 30.0); }
  Camera& View() { return *camera_; }
  // In the order of AddVehicles: hull i has model i % 3, and shares its material with its
  // vehicle's tracks and turret.
  std::vector<Ref<MeshRenderer>>& Hulls() { return hulls_; }

private:
  // With a parent, the place, turn and scale are relative to it.
  static Ref<MeshRenderer> Put(std::shared_ptr<const Mesh> mesh, std::shared_ptr<Material> material, Vec3 at,
                               Quat turn = {}, float scale = 1, Ref<Node> parent = {}) {
    Ref<Node> node = Node::New("thing", parent);
    node->SetLocalPosition(at);
    node->SetLocalRotation(turn);
    node->SetLocalScale(kOne * scale);
    Ref<MeshRenderer> renderer = node->Add<MeshRenderer>();
    renderer->mesh = std::move(mesh);
    renderer->SetSharedMaterial(std::move(material));
    return renderer;
  }

  static void AddGround() {
    auto data = std::make_shared<TerrainData>();
    // 257 samples enclose 256 cells of 2 units, which make up kSize.
    data->side = 257;
    data->size = {kSize, 64, kSize};
    for (int z = 0; z < data->side; ++z)
      for (int x = 0; x < data->side; ++x) {
        const float height = Height(float(x) * 2 - kSize / 2, float(z) * 2 - kSize / 2);
        // Heights are stored as a share of 64, counted from -8: the water level 2 becomes 10 / 64
        // of kFull. The ground node's y of -8 takes the offset back, so these numbers must change
        // together.
        data->heights.push_back(std::uint16_t(Clamp01((height + 8) / 64) * TerrainData::kFull));
      }
    data->layers = {{GroundPicture({0.44f, 0.53f, 0.29f, 1}, {0.56f, 0.64f, 0.37f, 1}), 13},
                    {GroundPicture({0.60f, 0.52f, 0.38f, 1}, {0.72f, 0.64f, 0.48f, 1}), 10},
                    {GroundPicture({0.50f, 0.48f, 0.44f, 1}, {0.64f, 0.61f, 0.56f, 1}), 13},
                    {GroundPicture({0.78f, 0.71f, 0.55f, 1}, {0.86f, 0.80f, 0.65f, 1}), 9}};
    data->splat = MakeTexture(256, [](float u, float v) {
      const float x = (u - 0.5f) * kSize, z = (v - 0.5f) * kSize, rise = GroundNormal(x, z).y;
      // Rock begins where the normal's y falls below 0.86, a slope of about 31 degrees. Sand
      // begins 1 above the water and gives way to rock.
      const float rock = Clamp01((0.86f - rise) * 12),
                  sand = Clamp01((kWater + 1.0f - Height(x, z)) * 1.2f) * (1 - rock);
      // A winding path along z: full within about 3.5 of its middle, gone beyond 4.7.
      const float path = Clamp01(4.2f - std::fabs(x - 14 * std::sin(z / 30)) * 0.9f);
      const float dirt = std::max(path, Clamp01(Noise(x / 20, z / 20, 9) * 5 - 3.6f)) * (1 - rock) * (1 - sand);
      return Color{1 - rock - sand - dirt, dirt, rock, sand};
    });
    Ref<Node> ground = Node::New("ground");
    ground->SetPosition({-kSize / 2, -8, -kSize / 2});
    ground->Add<Terrain>()->SetData(data);
    ground->Add<TerrainRenderer>();
    // No offset, since the water's vertices already have world coordinates.
    Put(MakeWater(), MakeMaterial("Water", 3000), {})->casting = ShadowCasting::Off;
  }

  static void AddScenery() {
    const auto leaves = MakeMaterial("TarskWar/TreeLeaf"), stone = MakeMaterial("Scenery");
    const std::shared_ptr<Mesh> trees[] = {MakePine(1), MakeOak(2), MakeOak(3)}, rocks[] = {MakeRock(4), MakeRock(5)};
    // One sequence serves trees, rocks and turns, so an additional call of chance() shifts
    // everything placed after it.
    std::minstd_rand random(7);
    const auto chance = [&random] { return float(random() % 10000) / 10000; };
    // Counts only trees that found a place, so there are 700 however many tries fail. Conditions
    // that no place meets would make this loop endless.
    for (int placed = 0; placed < 700;) {
      const float x = (chance() - 0.5f) * 460, z = (chance() - 0.5f) * 460;
      if (Length(Vec2{x, z}) < 34 || Height(x, z) < kWater + 1 || Noise(x / 40, z / 40, 3) < 0.5f) continue;
      const int kind = Noise(x / 70, z / 70, 4) < 0.5f ? 0 : 1 + placed % 2;
      Put(trees[kind], leaves, Ground(x, z), AngleAxis(chance() * 360, kUp), 0.8f + chance() * 0.6f);
      ++placed;
    }
    for (int i = 0; i < 120; ++i) {
      const float x = (chance() - 0.5f) * 400, z = (chance() - 0.5f) * 400;
      Put(rocks[i % 2], stone, Ground(x, z), FromEuler({chance() * 30, chance() * 360, 0}), 0.4f + chance() * 1.6f);
    }
    const auto house = MakeHouse();
    // The y is the house's turn in degrees, not a height.
    for (const Vec3 at : {Vec3{26, 0, 44}, {38, 90, 34}, {-30, 20, 52}, {22, 160, 66}, {-44, 75, 30}})
      Put(house, stone, Ground(at.x, at.z), AngleAxis(at.y, kUp));
  }

  void AddVehicles() {
    const TankModel models[] = {MakeTank(Paint(0x7E8B55), Paint(0x5B6340)), MakeTank(Paint(0xC2A878), Paint(0x8C7650)),
                                MakeTank(Paint(0x6E8799), Paint(0x4D5F6C))};
    const auto blob = MakeMaterial("FakeShadow", 2200);
    Modeller flat;
    // Slightly above the ground, so that the two surfaces don't coincide.
    flat.Face({{-2.2f, 0.06f, -3.4f}, {-2.2f, 0.06f, 3.4f}, {2.2f, 0.06f, 3.4f}, {2.2f, 0.06f, -3.4f}}, ~0u);
    auto patch = flat.Take();
    for (int i = 0; i < 4; ++i)
      patch->vertices[std::size_t(i)].uv = {i < 2 ? 0.0f : 1.0f, i == 0 || i == 3 ? 0.0f : 1.0f};
    for (int i = 0; i < 20; ++i) {
      // 2.4 radians are close to the golden angle, so the vehicles spread over a spiral without
      // lining up, from 7 to 7 + 3.4 * 19 = 71.6 away from the centre.
      const float angle = float(i) * 2.4f, away = 7 + 3.4f * float(i);
      const float x = std::cos(angle) * away, z = std::sin(angle) * away;
      const TankModel& model = models[i % 3];
      auto paint = MakeMaterial("TarskWar/VehicleDecal");
      paint->keywords = {"VEHICLE_SPEC_ENABLED"};
      Ref<Node> tank = Node::New("tank");
      // The right-hand turn comes first: the vehicle turns about its own up axis, then tilts with
      // the slope.
      tank->SetPose(Ground(x, z), FromToRotation(kUp, GroundNormal(x, z)) * AngleAxis(float(i * 67 % 360), kUp));
      hulls_.push_back(Put(model.hull, paint, {}, {}, 1, tank));
      Put(model.tracks, paint, {}, {}, 1, tank);
      Put(model.turret, paint, {0, 1.5f, 0.2f}, AngleAxis(float(i * 31 % 90) - 45, kUp), 1, tank);
      Put(patch, blob, {}, {}, 1, tank)->casting = ShadowCasting::Off;
    }
  }

  static void AddFires() {
    const auto puff = MakeTexture(64, [](float u, float v) {
      // 0 in the centre and 1 or more along the border, where alpha is therefore 0 and the
      // square's outline can't be seen.
      const float away = Length(Vec2{u - 0.5f, v - 0.5f}) * 2,
                  soft = Clamp01(1 - away) * (0.7f + 0.6f * Noise(u * 7, v * 7));
      return Color{1, 1, 1, Clamp01(soft * 1.4f)};
    });
    auto smoke = MakeMaterial("TarskWar/Particles/AlphaBlend", 3000),
         fire = MakeMaterial("TarskWar/Particles/Additive", 3010);
    // All six fires share these two materials, so setting the texture once is enough.
    for (const auto& material : {smoke, fire}) material->properties.Set("_MainTex", puff);
    for (const Vec3 at : {Vec3{12, 0, 30}, {-26, 0, 44}, {40, 0, 70}, {-8, 0, 90}, {60, 0, 20}, {-60, 0, 60}}) {
      const auto add = [&](std::shared_ptr<Material> material) {
        Ref<Node> node = Node::New("fire");
        // -90 degrees about x turn the node's z axis upwards.
        node->SetPose(Ground(at.x, at.z) + Vec3{0, 0.8f, 0}, FromEuler({-90, 0, 0}));
        Ref<ParticleSystem> system = node->Add<ParticleSystem>();
        system->SetSharedMaterial(std::move(material));
        system->angle = 10;
        system->radius = 0.7f;
        system->rotation = {0, 360};
        system->spin = {-40, 40};
        system->seed = 3;
        return system;
      };
      Ref<ParticleSystem> dark = add(smoke), hot = add(fire);
      dark->rateOverTime = 14;
      dark->lifetime = {3, 4.5f};
      dark->speed = {3, 4.5f};
      dark->size = {1.8f, 2.8f};
      dark->sizeOverLife.keys = {{0, 0.5f, 1, 1}, {1, 2.4f, 1, 1}};
      // Alpha starts and ends at 0, so puffs don't pop in or out: one that lives 4 seconds is
      // densest after 0.6.
      dark->colorOverLife = {
          {0, {0.2f, 0.18f, 0.17f, 0}}, {0.15f, {0.24f, 0.22f, 0.21f, 0.75f}}, {1, {0.6f, 0.6f, 0.62f, 0}}};
      hot->rateOverTime = 26;
      hot->lifetime = {0.5f, 0.9f};
      hot->speed = {2, 3.5f};
      hot->size = {0.9f, 1.7f};
      hot->colorOverLife = {{0, {1, 0.85f, 0.45f, 0.9f}}, {0.5f, {1, 0.45f, 0.12f, 0.7f}}, {1, {0.5f, 0.08f, 0, 0}}};
    }
  }

  // Declared first, so it is constructed before the references below and destroyed after them.
  Engine engine_;
  Ref<Camera> camera_;
  std::vector<Ref<MeshRenderer>> hulls_;
};

}  // namespace battle_scene
