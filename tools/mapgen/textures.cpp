#include "tools/mapgen/map.h"
#include "tools/modelling/picture.h"

#include <cmath>

// Pictures that all maps share.
namespace mapgen {
namespace {

using namespace modelling;
using engine::Clamp01;
using engine::Lerp;

// Short strokes side by side, as blades of grass look from above.
float Strokes(float u, float v, int count, unsigned seed) {
  const float bend = 0.6f * (Clouds(u * 6, v * 6, 6, 2, seed + 3) - 0.5f);
  const float a = Noise(u * float(count) + bend * 8, v * float(count) * 0.33f, count, seed);
  const float b = Noise(u * float(count) * 0.5f, v * float(count) + bend * 6, count, seed + 1);
  return 0.5f * (a + b);
}

Color Meadow(float u, float v, Color dark, Color light, unsigned seed) {
  const float tufts = Clouds(u * 8, v * 8, 8, 3, seed), strokes = Strokes(u, v, 96, seed + 7);
  return Lerp(dark, light, Clamp01(0.5f + (tufts - 0.5f) * 0.9f + (strokes - 0.5f) * 0.8f));
}

Color Earth(float u, float v) {
  const float soft = Clouds(u * 6, v * 6, 6, 4, 61), stones = Cells(u * 28, v * 28, 28, 62).nearest;
  const Color ground = Lerp(Rgb(0x937E5D), Rgb(0xB29C77), soft);
  return Lerp(Rgb(0xBDAF95), ground, Smooth(0.16f, 0.24f, stones + 0.12f * soft));
}

Color Rock(float u, float v) {
  const CellDistance cells = Cells(u * 7 + 0.3f * Clouds(u * 8, v * 8, 8, 2, 71), v * 5, 35, 72);
  const float crack = Smooth(0.02f, 0.14f, cells.second - cells.nearest), soft = Clouds(u * 10, v * 10, 10, 4, 73);
  return Bright(Lerp(Rgb(0x8B8579), Rgb(0xAFA899), soft), Lerp(0.78f, 1.0f, crack));
}

}  // namespace

const Color kGroundColors[kGrounds] = {Rgb(0x7C8F52), Rgb(0xA5A267), Rgb(0xA58F6C), Rgb(0x9B9587)};

void WriteGroundTextures(const Output& out) {
  const auto write = [&](const std::string& name, auto color) {
    out.Picture("Maps/Ground/" + name, MakePicture(512, 512, color));
  };
  write("Grass", [](float u, float v) { return Meadow(u, v, Rgb(0x6C7F45), Rgb(0x8C9F5F), 51); });
  write("DryGrass", [](float u, float v) { return Meadow(u, v, Rgb(0x959257), Rgb(0xB5B278), 55); });
  write("Earth", Earth);
  write("Rock", Rock);
  out.Picture("Maps/Props/Painted", MakePicture(256, 256, [](float u, float v) {
    return Bright({1, 1, 1, 1}, 1 - 0.16f * Clouds(u * 6, v * 6, 6, 4, 91) - 0.05f * Noise(u * 64, v * 64, 64, 92));
  }));
  out.Data("Maps/Props/Painted.material.json", {{"shader", "Scenery"}, {"properties", {{"_MainTex", "Maps/Props/Painted"}}}});
  out.Data("Maps/Ground/Outlands.material.json", {{"shader", "Scenery"}, {"queue", 2101}});
  out.Data("Maps/Ground/Water.material.json",
           {{"shader", "Water"}, {"queue", 3000}, {"properties", {{"_Color", "#3C6A6ED9"}}}});
}

}  // namespace mapgen
