/*
 * Measures how fast the engine creates, clones, destroys and moves nodes. Each benchmark keeps one
 * Engine for its whole run and handles 1,000 nodes or vehicles per iteration, so the items
 * reported are single nodes or vehicles. The two that destroy also step the engine in the timed
 * loop, so the cost of a tick is included.
 */
#include "engine/engine.h"
#include "engine/render/renderer.h"

#include <benchmark/benchmark.h>

namespace engine {
namespace {

// A vehicle as battles clone it: a body with four wheels and a turret, each with a renderer.
Ref<Node> Vehicle() {
  const Ref<Node> body = Node::NewTemplate("body");
  for (const char* part : {"wheel0", "wheel1", "wheel2", "wheel3", "turret"})
    Node::New(part, body)->Add<MeshRenderer>();
  return body;
}

void CreateAndDestroy(benchmark::State& state) {
  Engine engine;
  for (auto _ : state) {
    for (int i = 0; i < 1000; ++i) Destroy(Node::New("node"));
    engine.Step(0.01);
  }
  state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK(CreateAndDestroy);

void CloneAndDestroyVehicles(benchmark::State& state) {
  Engine engine;
  const Ref<Node> vehicle = Vehicle();
  for (auto _ : state) {
    for (int i = 0; i < 1000; ++i) Destroy(Clone(*vehicle));
    engine.Step(0.01);
  }
  state.SetItemsProcessed(state.iterations() * 1000);
  DestroyNow(vehicle);
}
BENCHMARK(CloneAndDestroyVehicles);

void MoveVehiclesAndReadTheirParts(benchmark::State& state) {
  Engine engine;
  const Ref<Node> vehicle = Vehicle();
  std::vector<Ref<Node>> all;
  for (int i = 0; i < 1000; ++i) all.push_back(Clone(*vehicle));
  float way = 0;
  for (auto _ : state) {
    way += 0.1f;
    // Every read follows a move of the body, so a position worked out in an earlier iteration
    // would be stale. DoNotOptimize keeps the reads, whose results nothing else uses.
    for (const Ref<Node>& one : all) {
      one->SetLocalPosition({way, 0, 0});
      for (Node* part : one->Children()) benchmark::DoNotOptimize(part->Position());
    }
  }
  state.SetItemsProcessed(state.iterations() * 1000);
  DestroyNow(vehicle);
}
BENCHMARK(MoveVehiclesAndReadTheirParts);

}  // namespace
}  // namespace engine
