/*
 * Builds the sets of small scenery assets and scatters their instances over a map.
 * WriteUndergrowth writes what maps share: herb meshes, materials and the asset sets for both
 * colour variants. AddUndergrowth runs once per map: it tries a jittered grid of spots for each
 * kind, tests them against density functions and collects the hits in Places, which writes one
 * file per kind. Kinds is the common table, so the asset IDs written in one step match those
 * placed in the other, and CellsOf names the files that AddUndergrowth writes.
 */
#include "scene/scenery/GameAssetResources.h"
#include "scene/terrain/HexagonGrid.h"
#include "tools/mapgen/leaves.h"
#include "tools/mapgen/map.h"
#include "tools/modelling/picture.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <random>

// Small plants and stones that are only visible from nearby: dense grass, herbs in woods, pebbles. The game places them
// one by one around the camera, using the cells of the ground.
namespace mapgen {
namespace {

using modelling::Rgb;
using modelling::Smooth;

struct Kind {
  AssetType type;
  const char* field;  // field of the component
  const char* set;    // file with its assets
  Json assets;        // without their IDs
};

// The order inside each asset list matters: the index becomes part of the asset's ID, and
// AddUndergrowth picks assets by index. `golden` changes only the grass; herbs and pebbles are
// equal in both variants.
std::vector<Kind> Kinds(bool golden) {
  const auto asset = [](const char* name, std::string mesh, std::string far, const char* material, Json more = {}) {
    Json json{{"AssetName", name}, {"AssetLOD", mesh}, {"AssetLOD1", far}, {"AssetMaterial", material}};
    // An omitted `more` is null rather than an object, so an empty object is merged in its place.
    json.update(more.is_null() ? Json::object() : more);
    return json;
  };
  const Json tall{{"ScaleRangle", {0.7, 1.15}}}, low{{"ScaleRangle", {0.35, 0.7}}};
  const auto grass = [&](const char* name, const char* mesh, const Json& size) {
    const std::string path = std::string("Maps/Plants/") + (golden ? "GoldenTuft" : mesh);
    return asset(name, path, path, "Maps/Plants/Tufts", size);
  };
  // The herb list has a single element and needs Json::array, because plain braces around one JSON
  // value can copy it instead of wrapping it in an array.
  return {{Asset_Grass,
           "GrassDatas",
           golden ? "Maps/Plants/Steppe" : "Maps/Plants/Meadow",
           {grass("Tuft", "Tuft", tall), grass("Flowers", "Flowers", tall), grass("Lawn", "Tuft", low)}},
          {Asset_Tree, "TreeDatas", "Maps/Plants/Undergrowth",
           Json::array({asset("Herb", "Maps/Plants/Herb", "Maps/Plants/HerbFar", "Maps/Plants/Herbs")})},
          {Asset_Object,
           "ObjDatas",
           "Maps/Plants/Pebbles",
           {asset("Pebble", "Maps/Plants/stone1Far", "Maps/Plants/stone1Far", "Maps/Plants/Far"),
            asset("Slab", "Maps/Plants/stone2Far", "Maps/Plants/stone2Far", "Maps/Plants/Far")}}};
}

enum { kTuft, kFlowers, kLawn };  // indices in the first list

// Joins index and set, so that index 1 of the golden grass gives "1-Maps/Plants/Steppe". Changing
// the format changes the ID in the sets and the hashed ID of the instances together.
std::string AssetId(const Kind& kind, std::size_t index) { return std::to_string(index) + "-" + kind.set; }

// A plant of slanted leaves around its middle; fewer leaves are enough at a distance.
engine::Mesh Herb(int leaves) {
  engine::Mesh mesh;
  for (int i = 0; i < leaves; ++i) {
    // Odd leaves are turned by another 25 degrees and stand steeper than even ones. With 7 leaves,
    // leaf 1 is at 51.4 + 25 = 76.4 degrees and rises 0.55 while leaning out by 0.16.
    const engine::Quat turn = engine::AngleAxis(360.0f / float(leaves) * float(i) + 25 * float(i % 2), engine::kUp);
    const float high = i % 2 ? 0.55f : 0.3f, out = i % 2 ? 0.16f : 0.45f;
    const auto first = std::uint32_t(mesh.vertices.size());
    // The corners go around the leaf, as the quad below expects. The root sits 0.05 below the
    // ground, which hides gaps on slopes, and only the upper corners get a vertex colour other
    // than 0.
    for (const auto& [x, up] :
         {std::pair(-1.0f, 0.0f), std::pair(-1.0f, 1.0f), std::pair(1.0f, 1.0f), std::pair(1.0f, 0.0f)})
      mesh.vertices.push_back({turn * Vec3{x * 0.3f, up * high - 0.05f, up * out},
                               engine::kUp,
                               leaves::InPart(leaves::kTwig, {0.5f + x * 0.48f, 0.02f + up * 0.96f}),
                               {},
                               up > 0 ? 0xFFFF0000u : 0u});
    AddQuad(mesh, first, first + 1, first + 2, first + 3);
  }
  mesh.Finish();
  return mesh;
}

// The instances on one map, grouped by the cells in which the game looks for them.
class Places {
public:
  explicit Places(const Map& map) : map_(map) {
    engine::Bounds bounds;
    cells_ = HexagonTerrainHelper::GenerateHexagonTerrainCells(map.ground.Data(), {}, bounds, Margin(map.ground), {});
  }

  // Every other row of cells ends early: with this margin, these rows also reach the map's edge.
  static Vec3 Margin(const Ground& ground) { return Vec3{1, 0, 1} * (ground.size * 0.1125f); }

  // Files an instance under the first cell whose square around the middle contains it. A position
  // outside of all these squares is dropped silently.
  void Add(std::int32_t asset, Vec2 at, float turn, float size, int blades) {
    const auto cell = std::ranges::find_if(cells_, [at](const HexagonCellInfo& info) {
      return std::max(std::fabs(at.x - info.Posision.x), std::fabs(at.y - info.Posision.z)) <= info.HexagonInnerRadius;
    });
    if (cell == cells_.end()) return;
    // Creates the layer on first use, so cells without instances don't get into the file.
    GameAssetLayerCell& layer = layers_[cell->GUID];
    layer.ChunkID = cell->ID;
    const auto stored = [](float value) { return std::int16_t(std::lround(value)); };
    const Vec3 place = map_.ground.Point(at);
    // Packs two values: the instance's position in the arrays times ten, plus half its blades. The
    // third instance with 8 blades gives 2 * 10 + 4 = 24. It must be computed before the arrays
    // grow, half the blades must stay below 10, and the position can't exceed 3276 in 16 bits.
    const auto index = stored(float(layer.Xs.size()) * 10 + float(blades) / 2);
    layer.Xs.push_back(stored(place.x * P_FACTOR));
    layer.Ys.push_back(stored(place.y * P_FACTOR));
    layer.Zs.push_back(stored(place.z * P_FACTOR));
    layer.SXY.push_back(stored(size * 100));
    layer.SZ.push_back(stored(size * 100));
    layer.RY.push_back(stored(turn * P_FACTOR));
    std::vector<GameAssetLayerItems>* parts[] = {&layer.ChunkAssetItems0, &layer.ChunkAssetItems1,
                                                 &layer.ChunkAssetItems2, &layer.ChunkAssetItems3};
    // Picks the quarter of the cell: 0 for low x and z, 1 for high x, 2 for high z, 3 for both.
    // `at.y` is the map's z.
    auto& items = *parts[(at.x > cell->Posision.x ? 1 : 0) + (at.y > cell->Posision.z ? 2 : 0)];
    // Each asset has one entry per quarter, which lists the packed indices of its instances.
    auto known = std::ranges::find(items, asset, &GameAssetLayerItems::AssetGUID);
    if (known == items.end()) known = items.insert(items.end(), {asset, {}});
    known->Index.push_back(index);
  }

  void Write(const std::string& path, const modelling::Output& out) {
    GameAssetInstances all;
    all.DelatilHToTerrainW = 0.8f;
    // Moves the layers out and then clears them, so the same object can collect the next kind with
    // the cells it already has.
    for (auto& [guid, layer] : layers_) all.AssetChunks.push_back(std::move(layer));
    layers_.clear();
    out.Text(path + ".data.json", modelling::ToJson(all).dump());
  }

private:
  // Only a reference, so the map must outlive this object.
  const Map& map_;
  std::vector<HexagonCellInfo> cells_;
  std::map<int, GameAssetLayerCell> layers_;
};

// The density of the grass around a position. Takes the minimum, since blades are scattered and mustn't stand on roads.
float MeadowAt(const Map& map, Vec2 at) {
  float least = GrassAt(map, at);
  for (const Vec2 side : {Vec2{1.3f, 0}, Vec2{-1.3f, 0}, Vec2{0, 1.3f}, Vec2{0, -1.3f}})
    least = std::min(least, GrassAt(map, at + side));
  return least;
}

float HerbsAt(const Map& map, Vec2 at) {
  // Herbs need at least three trees within 7 metres. Where they may grow, half of the tried spots
  // get one.
  const auto trees = std::ranges::count_if(map.trees, [at](Vec2 tree) { return Length(tree - at) < 7; });
  return map.look->snow || trees < 3 || map.ground.ToRoad(at) < 1 || map.ground.Height(at) < map.ground.water + 0.4f
             ? 0
             : 0.5f;
}

float PebblesAt(const Map& map, Vec2 at) {
  if (map.look->snow) return 0;
  const GroundMix mix = MixAt(map, at);
  // The result is a probability per tried spot. With part[2] at 0.5 and part[3] at 0.2 it is 0.14
  // * 0.5 * 0.8 = 0.056, about one spot in 18.
  return map.ground.ToRoad(at) < -0.6f ? 0.02f : 0.14f * mix.part[2] * (1 - mix.part[3]);  // rock is too steep
}

}  // namespace

Json CellsOf(const Map& map) {
  // The same margin as in the constructor of Places, since the stored instances refer to cells of
  // exactly that grid.
  Json json{{"TerrainSizeEx", modelling::Numbers(Places::Margin(map.ground))}};
  for (const Kind& kind : Kinds(map.look->golden)) json[kind.field] = map.folder + "/" + kind.field;
  return json;
}

void WriteUndergrowth(const modelling::Output& out) {
  out.Mesh("Maps/Plants/Herb", Herb(7));
  out.Mesh("Maps/Plants/HerbFar", Herb(4));
  const auto material = [&](const char* name, const char* picture, const char* top, const char* bottom) {
    out.Data(std::string("Maps/Plants/") + name + ".material.json",
             {{"shader", "Grass/Scattered"},
              {"keywords", {"GRASS_VERTEX_WAVING"}},
              {"properties",
               {{"_MainTex", picture}, {"_Cutoff", 0.35}, {"_TopGrassColor", top}, {"_BottomGrassColor", bottom}}}});
  };
  material("Tufts", "Maps/Plants/Blades", "#FFFFFF", "#B4B89C");
  material("Herbs", "Maps/Plants/Leaves", "#8FA35E", "#5A6B40");
  // Writes both variants, whichever the maps use. The herb and pebble sets are written twice with
  // the same content.
  for (const bool golden : {false, true})
    for (Kind& kind : Kinds(golden)) {
      for (std::size_t i = 0; i < kind.assets.size(); ++i) kind.assets[i]["AssetID"] = AssetId(kind, i);
      out.Data(std::string(kind.set) + ".data.json",
               {{"AssetGUID", kind.set}, {"Type", int(kind.type)}, {"Assets", kind.assets}});
    }
}

void AddUndergrowth(const Map& map, const modelling::Output& out) {
  // The fixed seed makes repeated runs give the same plants.
  std::minstd_rand random(41);
  const auto chance = [&] { return float(random() % 10000) / 10000; };
  Places places(map);
  Json sets = Json::array();
  for (const Kind& kind : Kinds(map.look->golden)) {
    const float step = kind.type == Asset_Grass ? 2.4f : 2.2f;
    for (float z = 0; z < map.ground.size; z += step)
      for (float x = 0; x < map.ground.size; x += step) {
        // Moves the spot randomly within its grid square, which avoids visible rows without
        // leaving large gaps. Braces evaluate from left to right, so x always gets the first
        // random number.
        const Vec2 at{x + chance() * step, z + chance() * step};
        // All numbers are drawn before any spot is rejected. So a change in one place, such as a
        // new road, doesn't shift the random numbers of all later spots.
        const float turn = chance() * 359, size = chance(), share = chance(), choice = chance();
        // The jitter can push spots of the last row or column past the map's edge; these are
        // dropped here.
        if (!map.ground.Inside(at, 1) || Taken(map, at)) continue;
        const auto add = [&](std::size_t which, float scale, int blades = 0) {
          places.Add(AssetGUIDOf(AssetId(kind, which)), at, turn, scale, blades);
        };
        if (kind.type == Asset_Grass) {
          const float meadow = MeadowAt(map, at);
          // The blades are doubled after rounding, so that they are even and Places can store
          // exactly half of them.
          if (meadow > 0.25f)
            add(choice < 0.85f ? kTuft : kFlowers, 1, 2 * int(std::lround(4 * Smooth(0, 0.6f, meadow))));
          else if (meadow > 0.02f)
            add(kLawn, 1, 6);
        } else if (kind.type == Asset_Tree) {
          if (share < HerbsAt(map, at)) add(0, 0.7f + 0.6f * size);
        } else if (share < PebblesAt(map, at)) {
          // Squaring favours small stones: a `size` of 0.5 gives 0.12 + 0.05 = 0.17, while the
          // largest reach almost 0.32.
          add(choice < 0.7f ? 0 : 1, 0.12f + 0.2f * size * size);
        }
      }
    places.Write(map.folder + "/" + kind.field, out);
    sets.push_back(kind.set);
  }
  // View distances in metres, for grass, herbs and pebbles.
  out.Data("InsAssetRes/GameAssetRes_" + map.name + ".data.json", {{"mGameAssets", sets},
                                                                   {"GlobalViewDistance", 90},
                                                                   {"LOD0DistanceParameters", {25, 22, 30, 0}},
                                                                   {"LOD1DistanceParameters", {60, 60, 60, 0}}});
}

}  // namespace mapgen
