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

// Packed soil with the marks of wheels and a little gravel.
Color Earth(float u, float v) {
  const float soft = Clouds(u * 6, v * 6, 6, 4, 61), grain = Clouds(u * 48, v * 48, 48, 2, 63);
  const float gravel = Cells(u * 64, v * 64, 64, 62).nearest;
  const Color ground = Lerp(Rgb(0x9C8663), Rgb(0xB7A17B), Clamp01(soft * 0.8f + grain * 0.3f));
  return Lerp(Rgb(0xB4A68A), ground, Smooth(0.12f, 0.3f, gravel + 0.2f * soft));
}

// Layers of stone, worn and split.
Color Rock(float u, float v) {
  const float bent = v + 0.06f * Clouds(u * 4, v * 4, 4, 2, 71);
  const float layers = Noise(u * 3, bent * 24, 24, 72), soft = Clouds(u * 10, v * 10, 10, 4, 73);
  const CellDistance split = Cells(u * 6, bent * 12, 12, 74);
  const float crack = Smooth(0.0f, 0.1f, split.second - split.nearest);
  return Bright(Lerp(Rgb(0x958E80), Rgb(0xBBB3A1), Clamp01(soft * 0.6f + layers * 0.5f)), Lerp(0.88f, 1.0f, crack));
}

}  // namespace

const Color kGroundColors[kGrounds] = {Rgb(0x818B54), Rgb(0xABA167), Rgb(0xAA9571), Rgb(0xA8A190)};

void WriteGroundTextures(const Output& out) {
  const auto write = [&](const std::string& name, auto color) {
    out.Picture("Maps/Ground/" + name, MakePicture(512, 512, color));
  };
  write("Grass", [](float u, float v) { return Meadow(u, v, Rgb(0x707B47), Rgb(0x929B62), 51); });
  write("DryGrass", [](float u, float v) { return Meadow(u, v, Rgb(0x9A9055), Rgb(0xBCB179), 55); });
  write("Earth", Earth);
  write("Rock", Rock);
  out.Picture(
      "Maps/Props/Painted", MakePicture(256, 256, [](float u, float v) {
        return Bright({1, 1, 1, 1}, 1 - 0.16f * Clouds(u * 6, v * 6, 6, 4, 91) - 0.05f * Noise(u * 64, v * 64, 64, 92));
      }));
  out.Data("Maps/Props/Painted.material.json",
           {{"shader", "Scenery"}, {"properties", {{"_MainTex", "Maps/Props/Painted"}}}});
  out.Data("Maps/Ground/Outlands.material.json", {{"shader", "Scenery"}, {"queue", 2101}});
  out.Data("Maps/Ground/Water.material.json",
           {{"shader", "Water"}, {"queue", 3000}, {"properties", {{"_Color", "#3C6A6ED9"}}}});
}

}  // namespace mapgen
