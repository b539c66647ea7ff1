/*
 * Paints five room surfaces as functions from a position u, v to a colour and writes each as a 512
 * by 512 picture. A painter starts from a light grey and darkens it with stains, grain and joints,
 * so the result can be multiplied by another colour. WriteTextures holds the table of names and
 * painters, and MakePicture calls the painter. The patterns use whole numbers of cells, waves and
 * lines across the picture, so that opposite edges fit together.
 */
#include "tools/roomgen/textures.h"

#include "tools/modelling/picture.h"

#include <cmath>
#include <numbers>

namespace roomgen {
namespace {

using namespace modelling;

Color Grey(float light) { return {light, light, light, 1}; }
float Stains(float u, float v, unsigned seed) { return Clouds(u * 5, v * 5, 5, 5, seed); }

// The closeness to the nearest of `count` regular lines: 1 on the line.
float Joint(float at, float count, float width) {
  // The distance is divided by `count` again, so `width` is a share of the picture and not of the
  // gap. With a count of 2 the lines are at 0, 0.5 and 1, and the joint on the edge continues on
  // the opposite side.
  const float off = std::fabs(at * count - std::round(at * count)) / count;
  return 1 - Smooth(width * 0.4f, width, off);
}

Color Painted(float u, float v) {
  return Grey(1 - 0.16f * Clouds(u * 6, v * 6, 6, 4, 91) - 0.05f * Noise(u * 64, v * 64, 64, 92));
}

// Concrete slabs, worn smooth, with old oil stains.
Color Concrete(float u, float v) {
  const float soft = Stains(u, v, 11), grain = Noise(u * 160, v * 160, 160, 12);
  const float oil = Smooth(0.62f, 0.78f, Clouds(u * 4, v * 4, 4, 4, 13));
  const float joint = std::max(Joint(u, 2, 0.006f), Joint(v, 2, 0.006f));
  return Grey((0.98f - 0.3f * soft - 0.06f * grain) * (1 - 0.3f * oil) * (1 - 0.55f * joint));
}

Color Bricks(float u, float v) {
  constexpr float kRows = 24, kColumns = 12;
  // Odd rows are shifted by half a brick. The number of rows is even, so the bond also continues
  // from the last row to the first.
  const float row = std::floor(v * kRows), shift = std::fmod(row, 2.0f) * 0.5f;
  const float across = u * kColumns + shift, column = std::floor(across);
  const float x = std::fabs(across - column - 0.5f), y = std::fabs(v * kRows - row - 0.5f);
  const float mortar = std::max(Smooth(0.46f, 0.49f, x), Smooth(0.42f, 0.48f, y));
  // In a shifted row the half brick at the right edge is column 12. The remainder makes it column
  // 0 again, so both halves of the brick have the same light.
  const float own = Noise(std::fmod(column, kColumns) * 7.3f, row * 3.1f, 4096, 21);
  const float light = 0.8f + 0.2f * own - 0.22f * Stains(u, v, 22) - 0.08f * Noise(u * 128, v * 128, 128, 23);
  return Grey(engine::Lerp(light, 0.55f, mortar));
}

Color Sheet(float u, float v) {
  const float wave = std::cos(u * 16 * 2 * std::numbers::pi_v<float>);
  const float rust = Smooth(0.6f, 0.8f, Clouds(u * 6, v * 3, 6, 4, 31));
  const Color steel = Grey(0.8f + 0.16f * wave - 0.14f * Stains(u, v, 32) - 0.4f * Joint(v, 2, 0.008f));
  return engine::Lerp(steel, {0.62f, 0.5f, 0.42f, 1}, 0.4f * rust);
}

// Raised bars in alternating directions.
Color Tread(float u, float v) {
  constexpr float kCells = 16;
  const float column = std::floor(u * kCells), row = std::floor(v * kCells);
  const float x = u * kCells - column - 0.5f, y = v * kCells - row - 0.5f;
  const float side = std::fmod(column + row, 2.0f) < 1 ? 1.0f : -1.0f;
  const float along = (x + side * y) * 0.7071f, across = (x - side * y) * 0.7071f;
  // A bar is a line from -0.3 to 0.3 of a cell along the diagonal. Up to its ends only `across`
  // counts; beyond them the distance is to the end point, which makes the ends round.
  const float bar = 1 - Smooth(0.07f, 0.12f, std::hypot(std::max(std::fabs(along) - 0.3f, 0.0f), across));
  return Grey(0.74f + 0.24f * bar - 0.16f * Stains(u, v, 41));
}

}  // namespace

void WriteTextures(const Output& out) {
  constexpr std::pair<const char*, Color (*)(float, float)> kAll[] = {
      {"Painted", Painted}, {"Concrete", Concrete}, {"Bricks", Bricks}, {"Sheet", Sheet}, {"Tread", Tread}};
  for (const auto& [name, color] : kAll) out.Picture(std::string("Rooms/") + name, MakePicture(512, 512, color));
}

}  // namespace roomgen
