// CPU time for the frame's draw list: 20 moving vehicles of 15 nodes each among 2,000 objects of scenery; and the
// maximum number of particles.
#include "engine/engine.h"
#include "engine/particles/system.h"
#include "engine/render/build_list.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/renderer.h"

#include <benchmark/benchmark.h>

namespace engine {
namespace {

// A single triangle, but its corners span the whole cube from -1 to 1 on every axis. It takes up
// the space of a box with the least possible geometry.
std::shared_ptr<Mesh> Box() {
  auto mesh = std::make_shared<Mesh>();
  for (const Vec3 corner : {Vec3{-1, -1, -1}, {1, 1, 1}, {1, -1, 1}}) mesh->vertices.emplace_back().position = corner;
  mesh->indices = {0, 1, 2};
  mesh->Finish();
  return mesh;
}

struct Battle {
  // Declared first, so that it exists before the constructor makes nodes and is destroyed after
  // the other members.
  Engine engine;
  std::vector<std::shared_ptr<Mesh>> meshes;
  std::vector<std::shared_ptr<Material>> materials;
  std::vector<Ref<Node>> vehicles;

  Battle() {
    for (int i = 0; i < 40; ++i) meshes.push_back(Box());
    for (int i = 0; i < 20; ++i) materials.push_back(std::make_shared<Material>());
    Ref<Node> camera = Node::New("camera");
    camera->SetPose({0, 40, -200}, FromEuler({10, 0, 0}));
    camera->Add<Camera>()->fov = 60;
    Node::New("sun")->Add<DirectionalLight>()->Node().SetEuler({50, 30, 0});
    // A grid of 50 by 40 at a spacing of 8: number 1999 lands at x = 192, z = 152. The empty
    // parent makes the local position the world position.
    for (int i = 0; i < 2000; ++i)
      Put({float(i % 50) * 8 - 200, 0, float(i / 50) * 8 - 160}, {}, i)->casting = ShadowCasting::Off;
    for (int i = 0; i < 20; ++i) {
      Ref<Node> vehicle = vehicles.emplace_back(Node::New("vehicle"));
      // The same part of every vehicle starts with the same mesh and material, but OwnMaterials is
      // called for these renderers and not for the scenery.
      for (int part = 0; part < 15; ++part) Put({float(part), 1, 0}, vehicle, part)->OwnMaterials();
    }
  }
  // The remainders of kind choose both mesh and material: 65 gives mesh 25 and material 5. As 20
  // divides 40, a mesh always comes with the same material.
  Ref<MeshRenderer> Put(Vec3 at, Ref<Node> parent, int kind) {
    Ref<Node> node = Node::New("part", parent);
    node->SetLocalPosition(at);
    Ref<MeshRenderer> renderer = node->Add<MeshRenderer>();
    renderer->mesh = meshes[std::size_t(kind) % meshes.size()];
    renderer->SetSharedMaterial(materials[std::size_t(kind) % materials.size()]);
    return renderer;
  }
};

void ListOfABattle(benchmark::State& state) {
  Battle battle;
  float way = 0;
  for (auto _ : state) {
    way += 0.1f;
    // The vehicles keep their columns, 10 apart, and z wraps at 100: a way of 250.5 gives 50.5. So
    // they stay among the scenery however many iterations run.
    for (std::size_t i = 0; i < battle.vehicles.size(); ++i)
      battle.vehicles[i]->SetPosition({float(i) * 10 - 100, 0, way - float(int(way / 100) * 100)});
    battle.engine.Step(0.033);
  }
  // Read once after the loop, so the counters describe the last frame and are no average.
  const FrameList& frame = CurrentFrame();
  state.counters["items"] = double(frame.items.size());
  state.counters["instances"] = double(frame.instances.size());
}
BENCHMARK(ListOfABattle)->Unit(benchmark::kMillisecond);

void FullOfParticles(benchmark::State& state) {
  Engine engine;
  Node::New("camera")->Add<Camera>();
  for (int i = 0; i < 40; ++i) {
    Ref<Node> node = Node::New("smoke");
    node->SetPosition({float(i - 20), 0, 60});
    Ref<ParticleSystem> smoke = node->Add<ParticleSystem>();
    smoke->SetSharedMaterial(std::make_shared<Material>());
    smoke->SharedMaterial()->queue = 3000;
    smoke->rateOverTime = 1000;
    smoke->lifetime = {1, 2};
    smoke->spin = {-90, 90};
    smoke->sizeOverLife.keys = {{0, 0.5f, 0, 0}, {1, 2, 0, 0}};
    smoke->colorOverLife = {{0, {}}, {1, {1, 1, 1, 0}}};
  }
  // Nothing warms up the systems: the first particles die after a second at the earliest, about 30
  // steps in, so early iterations are cheaper. Each particle has four vertices, hence the division
  // below.
  for (auto _ : state) engine.Step(0.033);
  state.counters["particles"] = double(CurrentFrame().vertices.size()) / 4;
}
BENCHMARK(FullOfParticles)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
