/*
 * Turns the finished map into three pictures: the mix of the four ground textures, the light on
 * the ground, and the overview map. MixAt decides the mix at a point from height, slope, roads,
 * fields and water; PaintLand stores it, and PaintOverview takes its ground colours from it. The
 * light depends on map.occluders and the objects on the overview on map.spots, so PaintLand has to
 * run after the steps that fill both.
 */
#include "tools/mapgen/map.h"
#include "tools/modelling/picture.h"

#include <algorithm>
#include <cmath>

// The mix of ground textures, and how much light of the sun and the sky reaches the ground.
namespace mapgen {
namespace {

using engine::Clamp01;
using modelling::Clouds;
using modelling::Output;
using modelling::Smooth;

constexpr int kPeriod = 4096;

// A coarser copy of the terrain with each `step`-th point: 4 cells with step 2 give 3 points a
// side and 4 squares. Cells() must be divisible by step, or the mesh would end before the map's
// edge.
engine::Mesh GroundMesh(const engine::TerrainData& data, int step) {
  engine::Mesh mesh;
  const int side = data.Cells() / step + 1;
  for (int z = 0; z < side; ++z)
    for (int x = 0; x < side; ++x) mesh.vertices.emplace_back().position = data.Point(x * step, z * step);
  for (int z = 0; z + 1 < side; ++z)
    for (int x = 0; x + 1 < side; ++x) {
      const auto low = std::uint32_t(z * side + x), row = std::uint32_t(side);
      AddQuad(mesh, low, low + row, low + row + 1, low + 1);
    }
  return mesh;
}

// Red: sunlight, green: light of the sky.
void PaintLight(const Map& map, const Output& out) {
  constexpr int kSunSide = 1024, kSkySide = 256;
  const Ground& ground = map.ground;
  // A copy, so that the ground joins the occluders here without changing the map.
  modelling::Occluders all = map.occluders;
  all.Add(GroundMesh(ground.Data(), 2), {});

  std::vector<modelling::SurfacePoint> points;
  const auto place = [&](int i, int side) { return (float(i) + 0.5f) * ground.size / float(side); };
  const auto on = [&](float x, float z) { return ground.Point({x, z}); };
  for (int z = 0; z < kSkySide; ++z)
    for (int x = 0; x < kSkySide; ++x) {
      const Vec3 at = on(place(x, kSkySide), place(z, kSkySide));
      points.push_back({at + Vec3{0, 0.9f, 0}, ground.Normal({at.x, at.z})});
    }
  const std::vector<float> sky = modelling::SkyLight(all, points, 40, 512);
  const auto skyAt = [&](float u, float v) {
    // Texel centres lie at half steps, so u = 0 gives x = -0.5 and i = -1. This needs floor, as a
    // plain cast would give 0; the clamping then takes the texel at the edge twice.
    const float x = u * kSkySide - 0.5f, z = v * kSkySide - 0.5f;
    const int i = int(std::floor(x)), j = int(std::floor(z));
    const auto at = [&](int dx, int dz) {
      return sky[std::size_t(engine::Clamp(j + dz, 0, kSkySide - 1) * kSkySide +
                             engine::Clamp(i + dx, 0, kSkySide - 1))];
    };
    return engine::Lerp(engine::Lerp(at(0, 0), at(1, 0), x - float(i)), engine::Lerp(at(0, 1), at(1, 1), x - float(i)),
                        z - float(j));
  };

  constexpr float kAbove = 0.6f;  // metres; less than the blur's radius would shadow the ground by itself, in stripes
  const modelling::DepthPicture sun(all, map.air.ToSun(), 3072);
  out.Picture(map.folder + "/Light", modelling::MakePicture(kSunSide, kSunSide, [&](float u, float v) {
                const Vec3 at = on(u * ground.size, v * ground.size) + Vec3{0, kAbove, 0};
                // Red and green get a base, so that shadows aren't black; blue keeps the openness
                // without one. A value of 0.5 gives green 0.79 and blue 0.5.
                const float open = Smooth(0.05f, 1.0f, skyAt(u, v));
                return Color{0.06f + 0.94f * sun.Light(at, 0.9f), 0.58f + 0.42f * open, open, 1};
              }));
  out.Data(map.folder + "/Light.png.json", {{"clamp", true}});
}

// The overview map for battles: plain colours, lit from the north-west.
void PaintOverview(const Map& map, const Output& out) {
  constexpr int kSide = 512;
  const Ground& ground = map.ground;
  // Holds for each pixel the last spot that covers its centre, so later spots lie over earlier
  // ones.
  std::vector<const Spot*> things(kSide * kSide);
  const float pixel = ground.size / kSide;
  for (const Spot& spot : map.spots) {
    // Half the diagonal covers a rectangle at any turn: half sides of 3 and 4 metres reach 5.
    const float reach = Length(spot.half);
    const auto row = [&](float metres) { return engine::Clamp(int(metres / pixel), 0, kSide - 1); };
    for (int y = row(spot.at.y - reach); y <= row(spot.at.y + reach); ++y)
      for (int x = row(spot.at.x - reach); x <= row(spot.at.x + reach); ++x) {
        const Vec2 at{(float(x) + 0.5f) * pixel, (float(y) + 0.5f) * pixel};
        const bool in =
            spot.round ? Length(at - spot.at) < spot.half.x : Field{spot.at, spot.half, spot.turn}.Inwards(at) > 0;
        if (in) things[std::size_t(y * kSide + x)] = &spot;
      }
  }
  out.Picture("GUI/BattleMipMap/" + map.name, modelling::MakePicture(kSide, kSide, [&](float u, float v) {
                const Vec2 at{u * ground.size, v * ground.size};
                if (const Spot* spot = things[std::size_t(int(v * kSide) * kSide + int(u * kSide))]) return spot->color;
                const Vec3 normal = ground.Normal(at);
                const float height = ground.Height(at),
                            light = 0.95f + 0.55f * (normal.z - normal.x) * 0.7f + (height - 14) * 0.006f;
                if (height < ground.water) return modelling::Rgb(0x4F87A0);
                const GroundMix mix = MixAt(map, at);
                Color color{0, 0, 0, 1};
                for (int i = 0; i < kGrounds; ++i) {
                  color.r += map.look->colors[i].r * mix.part[i] * light;
                  color.g += map.look->colors[i].g * mix.part[i] * light;
                  color.b += map.look->colors[i].b * mix.part[i] * light;
                }
                return ground.ToRoad(at) < 0 ? modelling::Rgb(map.look->snow ? 0xB4A793 : 0xD8C8A4) : color;
              }));
}

}  // namespace

GroundMix MixAt(const Map& map, Vec2 at) {
  const Ground& ground = map.ground;
  const Look& look = *map.look;
  const auto height = [&](float dx, float dz) { return ground.Height({at.x + dx, at.y + dz}); };
  // Metres of height per metre of distance, measured across 3 metres: 1 is a slope of 45 degrees.
  const float slope = engine::Length(Vec2{height(1.5f, 0) - height(-1.5f, 0), height(0, 1.5f) - height(0, -1.5f)}) / 3;
  const float fine = Clouds(at.x / 7, at.y / 7, kPeriod, 3, 21) - 0.5f,
              wide = Clouds(at.x / 42, at.y / 42, kPeriod, 3, 22);
  const float here = height(0, 0);

  const float rock = Smooth(0.62f, 0.85f, slope + fine * 0.35f);
  // The bounds of Smooth may also fall: earth is full half a metre inside the road and gone 0.9
  // metres outside, before the noise in `fine` frays the border.
  float earth = Smooth(0.9f, -0.5f, ground.ToRoad(at) + fine * 2.2f);
  float dry = Smooth(0.42f, 0.66f, wide + fine * 0.35f + slope * 0.3f + (here - 18) * 0.004f) * look.patches;
  // These aren't scaled by look.patches, so fields and paving show even in landscapes where it is
  // 0.
  dry = std::max({dry, ground.InField(at), ground.OnPaving(at)});
  // Some snow remains on the ice.
  const float ice =
      Smooth(1, -2, ground.ToLake(at) + fine * 5) * Smooth(ground.water + 0.7f, ground.water + 0.2f, here);
  dry = std::max(dry, ice * (1 - 0.75f * Smooth(0.52f, 0.62f, Clouds(at.x / 19, at.y / 11, kPeriod, 3, 23))));
  // Banks, river beds and slopes.
  earth = std::max(earth, (1 - ice) * Smooth(look.banks, look.banks * 0.13f, here - ground.water + fine * 1.2f));
  earth = std::max(earth, Smooth(0.42f, 0.6f, slope + fine * 0.3f) * (look.snow ? 0.35f : 0.7f));

  GroundMix mix{};
  // Rock takes its share first, then earth, then dry ground, each from what is left, so the parts
  // add up to 1. With rock 0.5, earth 0.5 and dry 1 they get 0.5, 0.25 and 0.25, and nothing
  // remains for part 0.
  float left = 1;
  for (const auto& [index, part] : {std::pair(3, rock), std::pair(2, earth), std::pair(1, dry)}) {
    mix.part[index] = left * Clamp01(part);
    left -= mix.part[index];
  }
  mix.part[0] = left;
  return mix;
}

void PaintLand(Map& map, const Output& out) {
  const Ground& ground = map.ground;
  out.Picture(map.folder + "/GroundMix", modelling::MakePicture(512, 512, [&](float u, float v) {
                const GroundMix mix = MixAt(map, {u * ground.size, v * ground.size});
                // Alpha is the share of the fourth texture here, not transparency.
                return Color{mix.part[0], mix.part[1], mix.part[2], mix.part[3]};
              }));
  out.Data(map.folder + "/GroundMix.png.json", {{"clamp", true}});
  PaintLight(map, out);
  PaintOverview(map, out);
}

}  // namespace mapgen
