/*
 * Builds the visible land of a map and writes it as files and nodes: the stored terrain, a ring of
 * ground around it, distant trees, mountains and the water surface. AddLand calls one function for
 * each mesh; they take heights from Ground and most colours from the map's look, so Ground::Build
 * has to run before. The ring and the terrain meet without a gap because GridLines uses the same
 * steps along the edge as the stored terrain.
 */
#include "engine/math/trig.h"
#include "tools/mapgen/plants.h"
#include "tools/modelling/picture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <random>

// The land as meshes: the terrain itself, the hills around the map, and the river.
namespace mapgen {
namespace {

using engine::Clamp01;
using modelling::Output;

// Density of the woods outside of the map, 0 … 1.
float Woodland(const Ground& ground, Vec2 at) {
  // Three conditions multiplied: a patch in the noise, a height that is full up to 70 m and zero
  // from 100 m, and at least 2 m above the water.
  const float height = ground.Height(at), patches = modelling::Clouds(at.x / 85 + 12, at.y / 85 + 12, 4096, 3, 33);
  return modelling::Smooth(0.44f, 0.56f, patches) * modelling::Smooth(100, 70, height) *
         modelling::Smooth(ground.water + 2, ground.water + 6, height);
}

// Small steps close to the map, large ones far away.
std::vector<float> GridLines(float size) {
  // The last line, at 520 m, is where Ground finishes the rise that hides the end of the land.
  constexpr float kOutside[] = {520, 440, 370, 305, 250, 200, 155, 115, 80, 50, 22};
  std::vector<float> lines;
  for (const float away : kOutside) lines.push_back(-away);
  // The size has to be a multiple of kEdgeStep, so that a line falls on the far edge: 400 m give
  // 51 lines from 0 to 400.
  for (float x = 0; x <= size; x += Ground::kEdgeStep) lines.push_back(x);
  for (auto away = std::rbegin(kOutside); away != std::rend(kOutside); ++away) lines.push_back(size + *away);
  return lines;
}

// Meadows in the valleys, woods on the slopes, bare stone above.
Color FarColor(const Map& map, Vec2 at, Vec3 normal) {
  const Ground& ground = map.ground;
  const Look& look = *map.look;
  const float height = ground.Height(at), patches = modelling::Clouds(at.x / 60 + 40, at.y / 60 + 40, 4096, 3, 31);
  // Stone begins between 115 and 165 m; the noise moves this border by up to 20 m, so that it
  // isn't level.
  const float high = modelling::Smooth(115, 165, height + 40 * (patches - 0.5f));
  // From 0 on slopes of about 31 degrees to 1 at 44 degrees; steepness alone adds at most 30% of
  // stone below.
  const float steep = modelling::Smooth(0.86f, 0.72f, normal.y);
  const float dry = modelling::Smooth(0.3f, 0.7f, patches);
  const Color meadow = engine::Lerp(look.colors[0], look.colors[1], dry * look.patches);
  const Color slope = engine::Lerp(meadow, look.woods, Woodland(ground, at));
  return engine::Lerp(slope, look.colors[3], std::max(high, steep * 0.3f));
}

// Small trees in one mesh, in areas that vehicles can't reach.
engine::Mesh FarWoods(const Map& map) {
  const Ground& ground = map.ground;
  // This many attempts; places that fail the test below give no tree. One generator serves all of
  // them, so a changed condition also moves the trees after it.
  constexpr int kTrees = 700;
  constexpr float kReach = 230;
  modelling::Solid woods;
  std::minstd_rand random(5);
  const auto chance = [&] { return float(random() % 10000) / 10000; };
  for (int i = 0; i < kTrees; ++i) {
    const Vec2 at{chance() * (ground.size + 2 * kReach) - kReach, chance() * (ground.size + 2 * kReach) - kReach};
    // The result is used without a check, so the first three trees of a look have to be known
    // plants.
    const PlantKind& kind = *FindPlant(map.look->trees[random() % 3]);
    const float size = 0.9f + 0.5f * chance();
    // The negative margin also keeps trees out of a strip of 3 m around the map. Roads that leave
    // the map stay free as well.
    if (ground.Inside(at, -3) || chance() > Woodland(ground, at) || ground.ToRoad(at) < 4) continue;
    woods.place =
        engine::Compose(ground.Point(at), engine::AngleAxis(chance() * 360, engine::kUp), engine::kOne * size);
    kind.grow(woods, unsigned(random() % unsigned(kind.shapes)), 1);
  }
  const auto mesh = woods.Take();
  if (map.look->snow) Snow(*mesh, kSnowOnPlants.x, kSnowOnPlants.y);
  return *mesh;
}

// Mountains around the map, with flat faces: woods at the bottom, then stone, then snow.
engine::Mesh Mountains(const Map& map) {
  const Ground& ground = map.ground;
  const Look& look = *map.look;
  constexpr float kNear = 600, kFar = 1150;  // metres from the map's middle
  constexpr int kSteps = 168, kRows = 11;
  // Depends on the point alone, not on the order of calls: neighbouring faces calculate their
  // shared corners again and have to get the same place. The remainder closes the ring, as step
  // 168 is step 0.
  const auto chance = [](int i, int row, unsigned seed) {
    return modelling::Noise(float(i % kSteps) * 3.7f, float(row) * 2.3f, 1 << 20, seed) - 0.5f;
  };
  const auto point = [&](int i, int row) {
    const float angle = (float(i % kSteps) + (row % 2 ? 0.5f : 0) + chance(i, row, 3) * 0.6f) * 6.2831853f / kSteps;
    // Rows are 55 m apart, and each point moves by up to 0.3 of a row.
    const float out = engine::Lerp(kNear, kFar, (float(row) + chance(i, row, 4) * 0.6f) / (kRows - 1));
    const Vec2 at{trig::Sin(angle) * out, trig::Cos(angle) * out};
    float ridges = 0, size = 1 / 330.0f, strength = 0.62f;
    // Each octave is highest where its noise crosses 0.5, which makes sharp ridges instead of
    // round hills.
    for (unsigned octave = 0; octave < 3; ++octave, size *= 2.1f, strength *= 0.5f)
      ridges += strength *
                (1 - std::fabs(2 * modelling::Noise(at.x * size + 90, at.y * size + 90, 1 << 20, 70 + octave) - 1));
    // The square keeps low parts flat and lifts the ridges: a value of 0.5 gives 76 m at full
    // strength, 1 gives 230 m. The nearest row stays low.
    const float high = 205 * modelling::Smooth(kNear - 40, kFar - 130, out) * (0.12f + ridges * ridges);
    return Vec3{ground.size / 2 + at.x, ground.water - 8 + high, ground.size / 2 + at.y};
  };
  modelling::Solid solid;
  for (int i = 0; i < kSteps; ++i)
    for (int row = 0; row + 1 < kRows; ++row) {
      const int lean = row % 2;  // every other row is shifted by half a step
      const Vec3 a = point(i, row), b = point(i + 1, row), c = point(i + lean, row + 1),
                 d = point(i + 1 + lean, row + 1);
      for (const auto& corners : {std::array{a, c, lean ? b : d}, std::array{lean ? c : a, d, b}}) {
        // One normal and one colour for the whole face give the flat look.
        const Vec3 flat = engine::Normalize(Cross(corners[1] - corners[0], corners[2] - corners[0]));
        const Vec3 middle = (corners[0] + corners[1] + corners[2]) / 3;
        const float wild = modelling::Noise(middle.x * 0.13f, middle.z * 0.13f, 1 << 20, 9) - 0.5f;
        // The noise moves the borders between woods, stone and snow by up to 12 m.
        const float height = middle.y - ground.water + wild * 24;
        const Color woods = engine::Lerp(look.feet[0], look.feet[1], 0.5f + wild);
        const Color stone = engine::Lerp(look.peaks[0], look.peaks[1], 0.5f + wild);
        // Snow doesn't hold on faces steeper than about 53 degrees; they stay stone or woods.
        const bool snow = height > look.snowLine && flat.y > 0.6f;
        solid.AddFace(corners, {}, {}, snow ? modelling::Rgb(0xD9DCDD) : height > 55 ? stone : woods);
      }
    }
  return *solid.Take();
}

// Makes vertices for the whole grid, even on the map, so that the index of a corner is simply j *
// side + i. Only the squares around the map become faces.
engine::Mesh Outlands(const Map& map) {
  const Ground& ground = map.ground;
  engine::Mesh mesh;
  const std::vector<float> lines = GridLines(ground.size);
  const std::size_t side = lines.size();
  for (const float z : lines)
    for (const float x : lines) {
      const Vec2 at{x, z};
      const auto height = [&](float dx, float dz) { return ground.Height({x + dx, z + dz}); };
      // Taken from the heights 6 m to each side, not from the faces, so that the light doesn't
      // depend on the size of the squares. Land that rises by 1 in 10 to the east gives (-1.2, 12,
      // 0) before its length becomes 1.
      const Vec3 normal = engine::Normalize(Vec3{height(-6, 0) - height(6, 0), 12, height(0, -6) - height(0, 6)});
      mesh.vertices.push_back({ground.Point(at), normal, {}, {}, PackColor(FarColor(map, at, normal))});
    }
  for (std::size_t j = 0; j + 1 < side; ++j)
    for (std::size_t i = 0; i + 1 < side; ++i) {
      const bool onMap = lines[i] >= 0 && lines[i + 1] <= ground.size && lines[j] >= 0 && lines[j + 1] <= ground.size;
      const auto low = std::uint32_t(j * side + i), row = std::uint32_t(side);
      if (!onMap) AddQuad(mesh, low, low + row, low + row + 1, low + 1);
    }
  mesh.Finish();
  return mesh;
}

// Squares wherever the ground is below the water level; their red channel contains the depth.
engine::Mesh Water(const Ground& ground) {
  constexpr float kFar = 240, kStep = 3.5f;
  engine::Mesh mesh;
  // Points along one edge: 880 m in steps of 3.5 m give 252.
  const int side = int((ground.size + 2 * kFar) / kStep) + 1;
  std::vector<float> depths(std::size_t(side * side));
  const auto place = [&](int i) { return float(i) * kStep - kFar; };
  // Heights are the slow part, so they are calculated in parallel, each task filling its own row.
  // The faces follow one by one, because `corner` changes the mesh.
  modelling::InParallel(std::size_t(side), [&](std::size_t j) {
    for (int i = 0; i < side; ++i)
      depths[j * std::size_t(side) + std::size_t(i)] = ground.water - ground.Height({place(i), place(int(j))});
  });
  std::vector<std::uint32_t> known(depths.size(), ~0u);
  // Adds a vertex when a square first needs it and returns the same one to its neighbours; ~0u
  // marks points without a vertex.
  const auto corner = [&](int i, int j) {
    std::uint32_t& index = known[std::size_t(j * side + i)];
    if (index == ~0u) {
      index = std::uint32_t(mesh.vertices.size());
      // Full from 2 m on: 0.5 m gives 0.25, and points on land give 0.
      const float deep = Clamp01(depths[std::size_t(j * side + i)] / 2);
      mesh.vertices.push_back(
          {{place(i), ground.water, place(j)}, engine::kUp, {}, {}, engine::PackColor({deep, deep, deep, 1})});
    }
    return index;
  };
  for (int j = 0; j + 1 < side; ++j)
    for (int i = 0; i + 1 < side; ++i) {
      const auto depth = [&](int dx, int dz) { return depths[std::size_t((j + dz) * side + i + dx)]; };
      // One corner below the water is enough, so the surface runs on into the bank and leaves no
      // gap at the shore.
      if (std::max(std::max(depth(0, 0), depth(1, 0)), std::max(depth(0, 1), depth(1, 1))) <= 0) continue;
      const std::uint32_t a = corner(i, j), b = corner(i, j + 1), c = corner(i + 1, j + 1), d = corner(i + 1, j);
      AddQuad(mesh, a, b, c, d);
    }
  mesh.Finish();
  return mesh;
}

// The node stays at the origin, since these meshes are already in the map's coordinates.
Json MeshNode(const std::string& name, const std::string& mesh, const std::string& material, int layer) {
  Json node = Node(name, {});
  node["layer"] = layer;
  node["components"]["MeshRenderer"] = {
      {"mesh", mesh}, {"materials", {material}}, {"casting", 0}, {"receivesShadow", false}};
  return node;
}

}  // namespace

// The water comes last, because a map without any returns early; nodes that each map needs belong
// before that.
void AddLand(Map& map, const Output& out) {
  const Ground& ground = map.ground;
  std::vector<std::uint8_t> heights;
  // Two bytes for each height, the lower one first, whatever the order of the machine that runs
  // this.
  for (const std::uint16_t height : ground.Data().heights) {
    heights.push_back(std::uint8_t(height));
    heights.push_back(std::uint8_t(height >> 8));
  }
  out.Bytes(map.folder + "/Ground.heights", heights);
  Json layers = Json::array();
  for (const char* layer : map.look->grounds)
    layers.push_back({{"picture", std::string("Maps/Ground/") + layer}, {"tile", 9}});
  out.Data(
      map.folder + "/Ground.terrain.json",
      {{"size", {ground.size, ground.full, ground.size}}, {"layers", layers}, {"splat", map.folder + "/GroundMix"}});

  Json terrain = Node("Terrain", {});
  terrain["layer"] = int(kTerrain);
  terrain["components"] = {{"Terrain", {{"data", map.folder + "/Ground"}, {"lightmap", 0}}},
                           {"TerrainRenderer", {{"pixelError", 75}}},
                           {"HexagonTerrain", CellsOf(map)}};
  map.nodes.push_back(std::move(terrain));

  out.Mesh(map.folder + "/Outlands", Outlands(map));
  out.Mesh(map.folder + "/FarWoods", FarWoods(map));
  out.Mesh(map.folder + "/Mountains", Mountains(map));
  map.nodes.push_back(MeshNode("Outlands", map.folder + "/Outlands", "Maps/Ground/Outlands", 0));
  map.nodes.push_back(MeshNode("Mountains", map.folder + "/Mountains", "Maps/Ground/Outlands", 0));
  map.nodes.push_back(MeshNode("FarWoods", map.folder + "/FarWoods", "Maps/Plants/Far", 0));
  const engine::Mesh water = Water(ground);
  if (water.indices.empty()) return;
  out.Mesh(map.folder + "/Water", water);
  Json surface = MeshNode("Water", map.folder + "/Water", "Maps/Ground/Water", kWater);
  constexpr float kThick = 0.5f;  // metres; where the ground is higher, the box lies below it and stops nothing
  // The top of the box is the water level: at 8 m, it reaches from 7.5 to 8 m. It covers only the
  // map, while the visible water goes on outside.
  surface["components"]["BoxCollider"] = {
      {"center", modelling::Numbers({ground.size / 2, ground.water - kThick / 2, ground.size / 2})},
      {"size", modelling::Numbers({ground.size, kThick, ground.size})}};
  map.nodes.push_back(std::move(surface));
}

}  // namespace mapgen
