/*
 * Computes the ground textures from noise: each function gives the colour at one point (u, v),
 * with both running over the picture from 0 to 1. WriteGroundTextures binds these functions to
 * colours and seeds, and samples them into pictures. It also writes the materials for props,
 * lamplight, water and other surfaces that the maps share. Nothing here depends on a map, so one
 * run serves them all.
 */
#include "tools/mapgen/map.h"
#include "tools/modelling/picture.h"

#include <cmath>

// Textures that all maps share.
namespace mapgen {
namespace {

using namespace modelling;
using engine::Clamp01;
using engine::Lerp;

// Short parallel strokes, like blades of grass from above.
float Strokes(float u, float v, int count, unsigned seed) {
  // The slow noise is centred on zero, so the strokes sway to both sides instead of being shifted
  // one way.
  const float bend = 0.6f * (Clouds(u * 6, v * 6, 6, 2, seed + 3) - 0.5f);
  // The scale is three times smaller along v, which stretches the noise into strokes in that
  // direction; the second noise is stretched along u and crosses them.
  const float a = Noise(u * float(count) + bend * 8, v * float(count) * 0.33f, count, seed);
  const float b = Noise(u * float(count) * 0.5f, v * float(count) + bend * 6, count, seed + 1);
  return 0.5f * (a + b);
}

Color Meadow(float u, float v, Color dark, Color light, unsigned seed) {
  const float tufts = Clouds(u * 8, v * 8, 8, 3, seed), strokes = Strokes(u, v, 96, seed + 7);
  // Both noises are taken relative to 0.5, so average noise gives the middle between dark and
  // light. Tufts and strokes together can exceed the range, hence the clamp.
  return Lerp(dark, light, Clamp01(0.5f + (tufts - 0.5f) * 0.9f + (strokes - 0.5f) * 0.8f));
}

// Packed soil with wheel tracks and a little gravel.
Color Earth(float u, float v, Color dark, Color light, Color stones) {
  // Scale and period are the same number in each call, so the noise at u = 1 equals that at u = 0
  // and the texture can be repeated. Change them together.
  const float soft = Clouds(u * 6, v * 6, 6, 4, 61), grain = Clouds(u * 48, v * 48, 48, 2, 63);
  const float gravel = Cells(u * 64, v * 64, 64, 62).nearest;
  const Color ground = Lerp(dark, light, Clamp01(soft * 0.8f + grain * 0.3f));
  // Pure stone colour needs a value below 0.12. Adding 0.2 * soft shrinks the stones where soft is
  // high, so the gravel comes in patches.
  return Lerp(stones, ground, Smooth(0.12f, 0.3f, gravel + 0.2f * soft));
}

// Layers of stone, worn and split.
Color Rock(float u, float v, Color dark, Color light) {
  const float bent = v + 0.06f * Clouds(u * 4, v * 4, 4, 2, 71);
  const float layers = Noise(u * 3, bent * 24, {3, 24}, 72), soft = Clouds(u * 10, v * 10, 10, 4, 73);
  // The cells use the bent v too, so the cracks follow the layers. Where the two nearest cell
  // points are equally far, the difference is 0, and there the crack is darkest.
  const CellDistance split = Cells(u * 6, bent * 12, {6, 12}, 74);
  const float crack = Smooth(0.0f, 0.1f, split.second - split.nearest);
  return Bright(Lerp(dark, light, Clamp01(soft * 0.6f + layers * 0.5f)), Lerp(0.96f, 1.0f, crack));
}

// Snow with soft ripples of the wind.
Color SnowField(float u, float v) {
  // The ripples are five times denser along v. 40 is a multiple of the period 8, so they still
  // meet at the edges.
  const float drifts = Clouds(u * 5, v * 5, 5, 4, 81), ripples = Noise(u * 8, (v + 0.08f * drifts) * 40, 8, 82);
  const float sparkle = Smooth(0.86f, 0.98f, Noise(u * 128, v * 128, 128, 83));
  return Bright(Lerp(Rgb(0xCBD5E2), Rgb(0xE8EDF2), Clamp01(drifts * 0.9f + ripples * 0.25f)), 1 + 0.06f * sparkle);
}

// Ice with white cracks, in which there is snow.
Color Ice(float u, float v) {
  const float bent = 0.05f * Clouds(u * 6, v * 6, 6, 3, 85), soft = Clouds(u * 7, v * 7, 7, 4, 86);
  const CellDistance large = Cells((u + bent) * 4, (v + bent) * 4, 4, 87), small = Cells(u * 13, v * 13, 13, 88);
  // Smooth gets its edges in falling order: 1 on the border between cells, 0 from 0.035 on. Where
  // large and small cracks meet, the sum reaches 1.35 and is clamped below.
  const float cracks =
      Smooth(0.035f, 0.0f, large.second - large.nearest) + 0.35f * Smooth(0.05f, 0.0f, small.second - small.nearest);
  return Lerp(Lerp(Rgb(0x7FB0C2), Rgb(0xB9D6DF), soft), Rgb(0xF0F6F8), Clamp01(cracks));
}

// Rows of stones; every second row is shifted by half a stone.
Color Stones(float u, float v, int across, int rows, float joint, Color dark, Color light, Color gap) {
  const float y = v * float(rows), row = std::floor(y);
  // The remainder wraps a stone that is cut by the right edge to column 0, so both its parts get
  // the same tone. With 8 across, u = 0.99 in row 1 gives 8.42, which becomes 0.42. The number of
  // rows must be even for the shift to continue in the next tile.
  const float x = std::fmod(u * float(across) + 0.5f * float(int(row) % 2), float(across)), column = std::floor(x);
  // The distance to the nearest side, in row heights. Without the factor rows / across, upright
  // and level joints would differ in width when stones aren't square.
  const float edge =
      std::min(std::min(x - column, column + 1 - x) * float(rows) / float(across), std::min(y - row, row + 1 - y));
  // Taken from the stone's column and row, so a stone has one tone throughout.
  const float tone = Noise((column + 0.5f) * 7, (row + 0.5f) * 7, 4096, 93);
  const float worn = Clouds(u * 12, v * 12, 12, 3, 94);
  return Lerp(gap, Lerp(dark, light, Clamp01(0.65f * tone + 0.5f * worn)), Smooth(joint * 0.4f, joint * 1.6f, edge));
}

}  // namespace

void WriteGroundTextures(const Output& out) {
  const auto write = [&](const std::string& name, auto color) {
    out.Picture("Maps/Ground/" + name, MakePicture(512, 512, color));
  };
  write("Grass", [](float u, float v) { return Meadow(u, v, Rgb(0x707B47), Rgb(0x929B62), 51); });
  write("DryGrass", [](float u, float v) { return Meadow(u, v, Rgb(0x9A9055), Rgb(0xBCB179), 55); });
  write("Earth", [](float u, float v) { return Earth(u, v, Rgb(0x9C8663), Rgb(0xB7A17B), Rgb(0xB4A68A)); });
  write("Rock", [](float u, float v) { return Rock(u, v, Rgb(0x958E80), Rgb(0xBBB3A1)); });
  // The same seed as Grass: the pattern is identical and only the colours differ.
  write("Steppe", [](float u, float v) { return Meadow(u, v, Rgb(0xB08F4B), Rgb(0xD6B770), 51); });
  write("Dust", [](float u, float v) { return Earth(u, v, Rgb(0xBC9A6A), Rgb(0xD6B686), Rgb(0xC8AC84)); });
  write("Chalk", [](float u, float v) { return Earth(u, v, Rgb(0xD0BA92), Rgb(0xE8D7B4), Rgb(0xEEE2C8)); });
  write("RedRock", [](float u, float v) { return Rock(u, v, Rgb(0xA66B45), Rgb(0xCC956A)); });
  write("Snow", SnowField);
  write("Ice", Ice);
  write("Slush", [](float u, float v) { return Earth(u, v, Rgb(0x958B80), Rgb(0xBEB8B1), Rgb(0xD9DBDD)); });
  write("Cobbles",
        [](float u, float v) { return Stones(u, v, 36, 48, 0.12f, Rgb(0x7B756F), Rgb(0xA8A098), Rgb(0x625C55)); });
  write("Slabs",
        [](float u, float v) { return Stones(u, v, 8, 12, 0.03f, Rgb(0xA99E8B), Rgb(0xC6BCA8), Rgb(0x8B8172)); });
  out.Picture("Maps/Props/Painted", MakePicture(256, 256, [](float u, float v) {
                return Bright({1, 1, 1, 1},
                              1 - 0.16f * Clouds(u * 6, v * 6, 6, 4, 91) - 0.05f * Noise(u * 64, v * 64, 64, 92));
              }));
  out.Data("Maps/Props/Painted.material.json",
           {{"shader", "Scenery"}, {"properties", {{"_MainTex", "Maps/Props/Painted"}}}});
  out.Data("Maps/Props/Lit.material.json", {{"shader", "Unlit/Color"}});  // windows at night
  out.Data("Maps/Ground/Outlands.material.json", {{"shader", "Scenery"}, {"queue", 2101}});
  // The queues rise from here through lamplight to water, which sets the order of drawing.
  out.Data("Maps/Ground/Scorched.material.json", {{"shader", "TarskWar/Decal"}, {"queue", 2900}});
  out.Data("Maps/Ground/Lamplight.material.json",  // lamplight on streets
           {{"shader", "Particles/Additive"}, {"queue", 2950}, {"properties", {{"_MainTex", "Maps/Ground/Cobbles"}}}});
  out.Data("Maps/Ground/Water.material.json",  // before smoke and splashes, which are above it
           {{"shader", "Water"}, {"queue", 2980}, {"properties", {{"_Color", "#3C6A6ED9"}}}});
}

}  // namespace mapgen
