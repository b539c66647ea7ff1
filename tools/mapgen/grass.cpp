/*
 * Paints one texture with a column for each kind of plant and builds the textured sheets that
 * stand on a map. Density gives the chance of a plant at a place; Meadow::Grow tests one random
 * place in each square of a grid against it, and Meadow::Add turns the results into corners of a
 * mesh. AddGrass does this piece by piece and hangs the meshes into the map's nodes, while
 * WriteTufts writes the texture and single tufts that don't depend on a map. Ground::Build has to
 * run and the footprints have to be known before AddGrass.
 */
#include "tools/mapgen/map.h"
#include "tools/modelling/canvas.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <tuple>

// Tufts, corn and reeds: upright sheets baked into chunks. Each chunk has two halves, so that the game can hide one of
// them at a distance.
namespace mapgen {
namespace {

using modelling::Canvas;
using modelling::Clouds;
using modelling::Rgb;
using modelling::Smooth;

// The value of a kind is its row in kSizes and its column in the texture, so a new kind goes
// before kKinds and needs a row there and blades in PaintBlades.
enum Kind { kTuft, kFlowers, kCorn, kReeds, kKinds };
struct Size {
  float width, height, step;  // in metres; each square of this step has at most one plant
  int sheets;                 // crossed sheets, so that a tuft looks the same from all sides
};
constexpr Size kSizes[kKinds] = {
    {1.0f, 0.5f, 2.3f, 2}, {0.9f, 0.55f, 2.3f, 2}, {1.7f, 1.0f, 1.0f, 1}, {1.2f, 1.6f, 1.9f, 2}};
constexpr int kPart = 128;  // width and height of each kind in the texture, in pixels

// All columns draw from one generator with a fixed seed: the picture is the same in each run, but
// one more blade changes everything painted after it.
void PaintBlades(const modelling::Output& out) {
  Canvas canvas(kPart * kKinds, kPart, {0.62f, 0.62f, 0.42f, 0});
  std::minstd_rand random(3);
  const auto chance = [&](float low, float high) { return low + (high - low) * float(random() % 10000) / 10000; };
  const auto blades = [&](Kind kind, int count, float low, float high, float width, float bend, Color dark,
                          Color light) {
    const float left = float(kind * kPart);
    for (int i = 0; i < count; ++i) {
      // Later blades are lighter and stand closer to the middle: the spread to each side shrinks
      // from 0.44 of the column at t = 0 to 0.28 near t = 1.
      const float t = float(i) / float(count), x = left + kPart * (0.5f + chance(-0.4f, 0.4f) * (1.1f - 0.4f * t));
      // Blades at the sides are shorter: 1.15 times the random height in the middle, 0.71 times at
      // 0.44 of the column away from it.
      const float tall = kPart * chance(low, high) * (1.15f - std::fabs(x - left - kPart / 2) / kPart);
      const engine::Vec2 tip{x + chance(-bend, bend) * kPart + (x - left - kPart / 2) * 0.35f, tall};
      // The foot starts below the picture, so that the lower end of a blade doesn't show.
      canvas.Leaf({x, -0.15f * tall}, tip, width, engine::Lerp(dark, light, t * chance(0.7f, 1)),
                  {left + 2, 0, kPart - 4, kPart});
    }
  };
  const auto heads = [&](Kind kind, int count, float low, float high, float size, std::initializer_list<int> colors) {
    for (int i = 0; i < count; ++i) {
      const engine::Vec2 at{kind * kPart + kPart * chance(0.14f, 0.86f), kPart * chance(low, high)};
      // The colours take turns: 15 heads in four colours use the first three colours four times
      // and the last one three times.
      const Color color = Rgb(*(colors.begin() + i % int(colors.size())));
      canvas.Leaf(at - engine::Vec2{size * 0.3f, size * 0.5f}, at + engine::Vec2{size * 0.3f, size * 0.5f}, size * 0.8f,
                  color, {float(kind * kPart + 2), 0, kPart - 4, kPart});
    }
  };
  blades(kTuft, 60, 0.45f, 0.95f, 7, 0.12f, Rgb(0x69763F), Rgb(0x8B9656));
  blades(kFlowers, 50, 0.4f, 0.8f, 6, 0.1f, Rgb(0x69763F), Rgb(0x8B9656));
  heads(kFlowers, 15, 0.45f, 0.92f, 11, {0xF2EDE0, 0xE9C95C, 0xD9745B, 0xB9A7D6});
  blades(kCorn, 46, 0.6f, 0.9f, 5, 0.06f, Rgb(0xA08A4B), Rgb(0xC7B06C));
  heads(kCorn, 34, 0.72f, 0.95f, 15, {0xCDB675, 0xBFA55F, 0xD8C48A});
  blades(kReeds, 34, 0.6f, 0.98f, 6, 0.08f, Rgb(0x7B8A52), Rgb(0xB0B578));
  heads(kReeds, 8, 0.75f, 0.95f, 13, {0x8C6A48});
  out.Picture("Maps/Plants/Blades", canvas.Picture());
  out.Data("Maps/Plants/Blades.png.json", {{"clamp", true}});
  out.Data("Maps/Plants/Blades.material.json",
           {{"shader", "TarskWar/Grass"},
            {"keywords", {"GRASS_VERTEX_WAVING"}},
            {"properties", {{"_MainTex", "Maps/Plants/Blades"}, {"_Cutoff", 0.35}, {"_BottomGrassColor", "#B4B89C"}}}});
}

// Yellow plants use the texture of corn: dry grass, and reeds in winter.
Kind Shown(Kind kind, const Look& look) { return look.golden && (kind != kReeds || look.snow) ? kCorn : kind; }

// Adds an upright sheet with the size of `kind` and the texture of `shown`. `stand` returns the position of its lower
// corners.
template <class F>
void AddSheet(engine::Mesh& mesh, Kind kind, Kind shown, float turn, float size, std::uint32_t light, const F& stand) {
  const Vec3 side = engine::AngleAxis(turn, engine::kUp) * Vec3{kSizes[kind].width * size / 2, 0, 0};
  const auto first = std::uint32_t(mesh.vertices.size());
  for (const auto& [x, up] : {std::pair(-1.0f, 0), std::pair(-1.0f, 1), std::pair(1.0f, 1), std::pair(1.0f, 0)}) {
    engine::Vertex& vertex = mesh.vertices.emplace_back();
    // Both corners of a side get the same height from `stand`, so on a slope the top edge runs
    // parallel to the foot. The sheet sinks 4 cm into the ground.
    vertex.position = stand(side * x) + Vec3{0, float(up) * kSizes[kind].height * size - 0.04f, 0};
    // Leaves out 1% of the column at each side, so that the neighbouring kind doesn't show: corn,
    // column 2, runs from 2.01 / 4 to 2.99 / 4.
    vertex.uv = {(float(shown) + 0.5f + x * 0.49f) / float(kKinds), float(up) * 0.98f};
    // The upper two bytes are full at the top of the sheet and zero at its foot; `light` has to
    // fit into the lower two.
    vertex.color = light | (up ? 0xFFFF0000u : 0u);
  }
  AddQuad(mesh, first, first + 1, first + 2, first + 3);
}

// A whole tuft at first, then one of its sheets, see Grow. The turn is in degrees, and the size is
// a factor for kSizes.
struct Blade {
  Vec2 at;
  float turn, size;
};

// The chance of a plant in a square around this place. Corn is settled first, by the field and
// Burnt alone; the other kinds also keep off footprints and the outer 4 m of the map.
float Density(const Map& map, Kind kind, Vec2 at) {
  const Ground& ground = map.ground;
  const float corn = ground.InField(at);
  if (kind == kCorn) return corn > 0.5f && Burnt(map, at) < 0 ? 0.95f : 0;
  if (corn > 0.2f || !ground.Inside(at, 4) || Taken(map, at)) return 0;
  // Height above the water level; negative in a river.
  const float water = ground.Height(at) - ground.water;
  const float patches = Clouds(at.x / 17 + 60, at.y / 17 + 60, 4096, 3, kind == kFlowers ? 45 : 41);
  if (kind == kReeds && ground.ToLake(at) < -6) return 0;
  if (kind == kReeds) return water > -0.45f && water < 0.35f ? Smooth(0.5f, 0.62f, patches) : 0;
  if (water < 0.5f) return 0;
  const GroundMix mix = MixAt(map, at);
  const float second = map.look->patches > 0 ? 0.5f : -1;  // paving
  // With parts of 0.6, 0.2, 0.1 and 0.1, this is 0.6 + 0.1 - 0.15 - 0.1 = 0.45, or 0.15 if the
  // second ground is paving.
  const float green = std::max(0.0f, mix.part[0] + second * mix.part[1] - 1.5f * mix.part[2] - mix.part[3]);
  // Tufts grow thinly everywhere (0.09) and densely in patches (up to 0.84); flowers grow in their
  // own patches only.
  return map.look->grass * green *
         (kind == kFlowers ? 0.35f * Smooth(0.58f, 0.7f, patches) : 0.09f + 0.75f * Smooth(0.46f, 0.66f, patches));
}

// Keeps one random generator for all calls of Grow, so the order of the calls decides where plants
// stand. The map has to outlive it.
class Meadow {
public:
  explicit Meadow(const Map& map) : map_(map) {}

  // The plants of one kind in a square.
  std::vector<Blade> Grow(Kind kind, Vec2 low, float side) {
    std::vector<Blade> tufts;
    const float step = kSizes[kind].step;
    // The last square may reach over the edge: 22 steps of 2.3 m cover 50.6 m of a piece of 50 m.
    for (float z = low.y; z < low.y + side; z += step)
      for (float x = low.x; x < low.x + side; x += step) {
        const Vec2 at{x + Chance() * step, z + Chance() * step};
        // Chance stays below 1, so a density of 0 never gives a plant and a density of 1 always
        // does.
        if (Chance() >= Density(map_, kind, at)) continue;
        const float turn = kind == kCorn ? float(random_() % 2) * 90 + Chance() * 24 : Chance() * 360;  // sown in rows
        tufts.push_back({at, turn, 0.8f + 0.4f * Chance()});
      }
    std::ranges::shuffle(tufts, random_);  // so that each half covers the whole square
    std::vector<Blade> blades;
    // Splitting after shuffling keeps the crossed sheets of a tuft next to each other, so the
    // halves cut at most one tuft apart.
    for (const Blade& tuft : tufts)
      for (int i = 0; i < kSizes[kind].sheets; ++i) blades.push_back({tuft.at, tuft.turn + 90 * float(i), tuft.size});
    return blades;
  }

  void Add(engine::Mesh& mesh, const Blade& blade, Kind kind, Vec2 origin) const {
    const Ground& ground = map_.ground;
    const auto byte = [](float part) { return std::uint32_t(engine::Clamp01(part) * 255 + 0.5f); };
    // The place on the map in two bytes: x = 100 and y = 300 on 400 m give 64 and 191.
    const std::uint32_t light = byte(blade.at.x / ground.size) | byte(blade.at.y / ground.size) << 8;
    AddSheet(mesh, kind, Shown(kind, *map_.look), blade.turn, blade.size, light, [&](Vec3 side) {
      const Vec2 foot{blade.at.x + side.x, blade.at.y + side.z};
      return Vec3{foot.x - origin.x, ground.Height(foot), foot.y - origin.y};
    });
  }

private:
  float Chance() { return float(random_() % 10000) / 10000; }

  const Map& map_;
  std::minstd_rand random_{23};
};

}  // namespace

// A footprint is a circle: x and y are its middle, z is its radius.
bool Taken(const Map& map, Vec2 at) {
  return std::ranges::any_of(map.footprints, [&](Vec3 f) { return Length(Vec2{f.x, f.y} - at) < f.z; });
}

float GrassAt(const Map& map, Vec2 at) { return Density(map, kTuft, at); }

void WriteTufts(const modelling::Output& out) {
  PaintBlades(out);
  constexpr std::tuple<Kind, Kind, const char*> kTufts[] = {
      {kTuft, kTuft, "Tuft"}, {kFlowers, kFlowers, "Flowers"}, {kTuft, kCorn, "GoldenTuft"}};
  for (const auto& [kind, shown, name] : kTufts) {
    const std::string path = std::string("Maps/Plants/") + name;
    engine::Mesh mesh;
    for (int sheet = 0; sheet < kSizes[kind].sheets; ++sheet)
      AddSheet(mesh, kind, shown, 90 * float(sheet), 1, 0, [](Vec3 side) { return side; });
    mesh.Finish();
    out.Mesh(path, mesh);
  }
}

void AddGrass(Map& map, const modelling::Output& out) {
  constexpr float kChunk = 100, kPiece = 50;
  constexpr std::size_t kWorthIt = 50;  // pieces with fewer sheets aren't worth a draw call
  Meadow meadow(map);
  Json root = Node("Grass", {}), chunks = Json::array();
  root["components"]["GrassLOD"] = {
      {"WindSpeed", 0.5}, {"WaveSize", 1}, {"WindAmount", 1}, {"GrassMat", "Maps/Plants/Blades"}};
  // Counts empty chunks too, so that a chunk's number depends on its place alone.
  int number = 0;
  for (float z = 0; z < map.ground.size; z += kChunk)
    for (float x = 0; x < map.ground.size; x += kChunk, ++number) {
      Json pieces[2] = {Json::array(), Json::array()};  // meadows, and cornfields, which are hidden for some players
      for (int piece = 0; piece < 4; ++piece) {
        const Vec2 low{x + kPiece * float(piece % 2), z + kPiece * float(piece / 2)},
            middle = low + Vec2{kPiece / 2, kPiece / 2};
        engine::Mesh halves[2][2];
        for (int kind = 0; kind < kKinds; ++kind) {
          const std::vector<Blade> blades = meadow.Grow(Kind(kind), low, kPiece);
          // Counted for each kind on its own: 24 tufts are 48 sheets and vanish, even if flowers
          // fill the same mesh.
          if (blades.size() < kWorthIt) continue;
          for (std::size_t i = 0; i < blades.size(); ++i)
            meadow.Add(halves[kind == kCorn][i < blades.size() / 2], blades[i], Kind(kind), middle);
        }
        for (const bool field : {false, true}) {
          const std::string name =
              std::to_string(number) + "_" + std::to_string(piece) + (field ? "_CornLOD" : "_GrassLOD");
          const auto node = [&](int half, Vec3 at) {
            const std::string path = map.folder + "/Grass/" + name + std::to_string(half);
            halves[field][half].Finish();
            out.Mesh(path, halves[field][half]);
            Json made = Node(name + std::to_string(half), at);
            made["layer"] = half ? int(kHidden) : 0;
            made["components"]["MeshRenderer"] = {
                {"mesh", path}, {"materials", {"Maps/Plants/Blades"}}, {"casting", 0}};
            return made;
          };
          // Each kind that got this far put sheets into both halves, so one check is enough for
          // both.
          if (halves[field][0].indices.empty()) continue;
          // Relative to the middle of the chunk: -25 or 25 m. The second half is a child at the
          // same place.
          Json near = node(0, {middle.x - x - kChunk / 2, 0, middle.y - z - kChunk / 2});
          near["children"] = Json::array({node(1, {})});
          pieces[field].push_back(std::move(near));
        }
      }
      for (const bool field : {false, true}) {
        if (pieces[field].empty()) continue;
        Json chunk = Node(field ? "Cornfield" : "GrassChunk", {x + kChunk / 2, 0, z + kChunk / 2});
        if (field) chunk["components"]["CornfieldActive"] = Json::object();
        chunk["children"] = std::move(pieces[field]);
        chunks.push_back(std::move(chunk));
      }
    }
  root["children"] = std::move(chunks);
  map.nodes.push_back(std::move(root));
}

}  // namespace mapgen
