/*
 * Makes repeating patterns from a hash of grid corners, so the same seed gives the same picture
 * and no state is kept. Positions are split into a grid square and a place inside it. Squares are
 * wrapped by the period before they are hashed, which makes opposite edges meet; a period must not
 * be 0, since it divides.
 */
#include "tools/modelling/picture.h"

namespace modelling {
namespace {

float Hash(int x, int y, unsigned seed) {
  std::uint32_t h = std::uint32_t(x) * 374761393u + std::uint32_t(y) * 668265263u + seed * 974711u + 1013u;
  h = (h ^ h >> 13) * 1274126177u;
  h = (h ^ h >> 16) * 2246822519u;
  return float((h ^ h >> 15) & 0xFFFF) / 65535.0f;
}

int Wrap(int x, int period) { return ((x % period) + period) % period; }

}  // namespace

float Noise(float x, float y, Period period, unsigned seed) {
  const int i = int(std::floor(x)), j = int(std::floor(y));
  const float u = x - float(i), v = y - float(j), a = u * u * (3 - 2 * u), b = v * v * (3 - 2 * v);
  const auto at = [&](int dx, int dy) { return Hash(Wrap(i + dx, period.x), Wrap(j + dy, period.y), seed); };
  return engine::Lerp(engine::Lerp(at(0, 0), at(1, 0), a), engine::Lerp(at(0, 1), at(1, 1), a), b);
}

float Clouds(float x, float y, Period period, int octaves, unsigned seed) {
  float sum = 0, most = 0, strength = 1;
  // The period doubles with the position, so that the octaves repeat together: 4 units at first,
  // then 8 of the doubled ones.
  for (int i = 0; i < octaves; ++i, x *= 2, y *= 2, period = {period.x * 2, period.y * 2}, strength *= 0.5f) {
    sum += strength * Noise(x, y, period, seed + unsigned(i) * 17);
    most += strength;
  }
  return sum / most;
}

CellDistance Cells(float x, float y, Period period, unsigned seed) {
  const int i = int(std::floor(x)), j = int(std::floor(y));
  CellDistance found{9, 9};
  for (int dy = -1; dy <= 1; ++dy)
    for (int dx = -1; dx <= 1; ++dx) {
      // The hash needs the wrapped square, but the distance the unwrapped one, or it would jump at
      // the border.
      const int cx = Wrap(i + dx, period.x), cy = Wrap(j + dy, period.y);
      const engine::Vec2 to{float(i + dx) + Hash(cx, cy, seed) - x, float(j + dy) + Hash(cx, cy, seed + 5) - y};
      const float distance = Length(to);
      if (distance < found.nearest)
        found = {distance, found.nearest};
      else
        found.second = std::min(found.second, distance);
    }
  return found;
}

}  // namespace modelling
