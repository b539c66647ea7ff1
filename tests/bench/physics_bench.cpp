/*
 * Times the physics queries of a battle against one generated scene: rays, lines, spheres, boxes
 * and penetration. Map builds the terrain first and then scatters things over it, since their
 * heights come from the active terrain. Run builds a Map, draws the query points in advance and
 * feeds them to the query it is given, while PenetrationOfNeighbours loops over the things
 * themselves. The reported hits are the mean result per query, so a change in them means that the
 * queries find something else than before.
 */
#include "engine/assets/asset.h"
#include "engine/engine.h"
#include "engine/terrain.h"

#include <benchmark/benchmark.h>

#include <random>

// A battle map: 2,000 colliders on 500 × 500 m of hills.
namespace engine {
namespace {

constexpr float kWidth = 512;

struct Map {
  Engine engine;
  std::mt19937 bits{5};
  std::vector<Ref<Node>> nodes;

  // The top 24 bits fit a float exactly, so the fraction stays below 1. For example, 0x80000000
  // gives 0.5, and Random(1, 3) then returns 2. The fixed seed repeats the sequence in each run.
  float Random(float low, float high) { return low + (high - low) * float(bits() >> 8) / float(1 << 24); }
  Vec3 OnGround(float above) {
    const Vec3 at{Random(0, kWidth), 0, Random(0, kWidth)};
    return {at.x, Terrain::Active()->Height(at) + above, at.z};
  }

  Map() {
    auto data = std::make_shared<TerrainData>();
    // 513 samples per side enclose 512 cells, one for each metre of kWidth.
    data->side = 513;
    data->size = {kWidth, 60, kWidth};
    for (int z = 0; z < data->side; ++z)
      for (int x = 0; x < data->side; ++x) {
        // The waves add up to between -1.2 and 1.2, so the fraction below runs from about 0.04 to
        // 0.96 and stays inside the range of heights.
        const float hills =
            std::sin(float(x) * 0.03f) * std::cos(float(z) * 0.021f) + 0.2f * std::sin(float(x + z) * 0.13f);
        data->heights.push_back(std::uint16_t((hills + 1.3f) / 2.6f * TerrainData::kFull));
      }
    Ref<Node> ground = Node::New("ground");
    ground->SetLayer(15);
    ground->Add<Terrain>()->SetData(data);

    auto rock = std::make_shared<Mesh>();  // a ball of 240 triangles
    for (int ring = 0; ring <= 10; ++ring)
      for (int i = 0; i <= 12; ++i)
        rock->vertices.emplace_back().position = FromEuler({float(ring) * 18 - 90, float(i) * 30, 0}) * kForward;
    // A ring has 13 vertices, the last in the same place as the first, so i + 13 is the same angle
    // one ring further. Vertex 0 gives the quad 0, 1, 14, 13, split into the triangles 0, 1, 14
    // and 0, 14, 13.
    for (std::uint32_t i = 0; i + 14 < rock->vertices.size(); ++i)
      rock->indices.insert(rock->indices.end(), {i, i + 1, i + 14, i, i + 14, i + 13});
    rock->Finish();
    for (int i = 0; i < 2000; ++i) {
      Ref<Node> node = Node::New("thing");
      // Odd things are on layer 8 and are all boxes, because only multiples of 4 get the ball.
      // Layer 11 holds 500 boxes and the 500 balls.
      node->SetLayer(i % 2 ? 8 : 11);
      node->SetPose(OnGround(1), FromEuler({0, Random(0, 360), 0}));
      node->SetLocalScale(kOne * Random(0.5f, 2));
      if (i % 4)
        node->Add<BoxCollider>()->SetSize({Random(1, 3), Random(1, 4), Random(1, 5)});
      else
        node->Add<MeshCollider>()->SetMesh(rock, i % 8 == 0);
      nodes.push_back(node);
    }
  }
};

template <class Query> void Run(benchmark::State& state, Query&& query) {
  Map map;
  std::vector<std::pair<Vec3, Vec3>> points;
  // Drawn before the timed loop, which thus contains no random numbers or terrain lookups. The
  // pairs repeat after 4,096 iterations.
  for (int i = 0; i < 4096; ++i) points.emplace_back(map.OnGround(2), map.OnGround(2));
  std::size_t i = 0, hits = 0;
  for (auto _ : state) {
    const auto& [a, b] = points[i++ % points.size()];
    hits += query(map, a, b);
  }
  state.SetItemsProcessed(state.iterations());
  state.counters["hits"] = double(hits) / double(state.iterations());
}

void GroundProbe(benchmark::State& state) {
  Run(state, [](Map&, Vec3 a, Vec3) {
    RayHit hit;
    return Raycast(a + kUp * 5, -kUp, 1000, Layers(8, 15, 23, 31), &hit);
  });
}
// Normalising makes b set just the direction: the line ends 5 m from a, however far away b is.
void ShellStep(benchmark::State& state) {
  Run(state, [](Map&, Vec3 a, Vec3 b) {
    RayHit hit;
    return Linecast(a, a + Normalize(b - a) * 5, Layers(8, 11, 15, 20), &hit);
  });
}
void Aim100Metres(benchmark::State& state) {
  Run(state, [](Map&, Vec3 a, Vec3 b) {
    RayHit hit;
    return Linecast(a, a + Normalize(b - a) * 100, Layers(8, 11, 15, 20), &hit);
  });
}
void AcrossTheMap(benchmark::State& state) {
  Run(state, [](Map&, Vec3 a, Vec3 b) {
    RayHit hit;
    return Linecast(a + kUp * 10, b, Layers(8, 11, 15, 20), &hit);
  });
}
void VehicleSphere(benchmark::State& state) {
  std::array<Ref<Collider>, 8> found;
  Run(state, [&](Map&, Vec3 a, Vec3) { return OverlapSphere(a, 4.5f, Layers(8, 16, 20, 27), found); });
}
void CameraBox(benchmark::State& state) {
  std::array<Ref<Collider>, 5> found;
  Run(state, [&](Map&, Vec3 a, Vec3 b) { return OverlapBox(a, {1, 1, 3}, LookRotation(b - a), Layers(8, 11), found); });
}
void PenetrationOfNeighbours(benchmark::State& state) {
  Map map;
  Ref<BoxCollider> tank = Node::New("tank")->Add<BoxCollider>();
  tank->SetSize({3.5f, 2.4f, 7});
  std::size_t i = 0, hits = 0;
  for (auto _ : state) {
    const Node& node = *map.nodes[i++ % map.nodes.size()];
    const Pose pose{node.Position(), node.Rotation()};
    // The poses are passed in, so the tank's own node never has to move. The offset of 3 m and 2 m
    // from the thing's centre makes the outcome depend on its size and rotation.
    hits += Penetration(*tank, {pose.position + Vec3{3, 0, 2}, {}}, *node.Get<Collider>(), pose).has_value();
  }
  state.SetItemsProcessed(state.iterations());
  state.counters["hits"] = double(hits) / double(state.iterations());
}
void MoveThenAsk(benchmark::State& state) {  // a vehicle moves within the tick, and its own next query must see that
  // The counter lives in the lambda, hence mutable, and cycles through the first 20 things. The
  // even ones are on layer 11, which the mask leaves out, so the ray can meet only the odd ones
  // after their move.
  Run(state, [i = 0](Map& map, Vec3 a, Vec3) mutable {
    map.nodes[std::size_t(i++ % 20)]->SetPosition(a);
    return Raycast(a + kUp * 5, -kUp, 1000, Layers(8, 15));
  });
}
BENCHMARK(GroundProbe);
BENCHMARK(ShellStep);
BENCHMARK(Aim100Metres);
BENCHMARK(AcrossTheMap);
BENCHMARK(VehicleSphere);
BENCHMARK(CameraBox);
BENCHMARK(PenetrationOfNeighbours);
BENCHMARK(MoveThenAsk);

}  // namespace
}  // namespace engine
