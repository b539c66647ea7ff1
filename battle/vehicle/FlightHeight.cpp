#include "battle/vehicle/FlightHeight.h"

#include "battle/vehicle/VehicleBase.h"
#include "engine/physics/query.h"

#include <vector>

using engine::Vec3;

namespace {

// Maps have a smooth surface for helicopters, which also covers the water.
float GroundBelow(Vec3 place) {
  constexpr float kAbove = 100, kLength = 1000;
  engine::RayHit hit;
  const auto surface = engine::Layers(GameActor::LAYER_HELICOPTER_MOVE);
  if (engine::Raycast(place + engine::kUp * kAbove, -engine::kUp, kLength, surface, &hit)) return hit.point.y;
  float height = place.y;
  GameActor::SampleTerrainHeight(place, height, 0, false, true);
  return height;
}

// Points from which cover below is searched: along the hull, far enough ahead for the helicopter to rise in time, and
// on both sides.
std::vector<Vec3> Feelers(const VehicleBase& helicopter, Vec3 place) {
  constexpr float kMargin = 1, kStep = 3, kAhead = 0.6f;  // metres, s
  const engine::Quat heading = engine::AngleAxis(helicopter.Logic().angle, engine::kUp);
  const Vec3 half = helicopter.GetBodySize() * 0.5f, side = heading * engine::kRight * (half.x + kMargin);
  const Vec3 way = heading * engine::kForward * (helicopter.IsMoveBackward() ? -1.f : 1.f);
  const float end = half.z + kMargin, ahead = end + kAhead * helicopter.GetCurSpeed();
  std::vector<Vec3> points{place - side, place + side, place + way * ahead};
  for (float at = -end; at < ahead; at += kStep) points.push_back(place + way * at);
  return points;
}

}  // namespace

float FlightHeight(const VehicleBase& helicopter, Vec3 place) {
  // Helicopters fly over cover whose top is between kBelow below the skids and kAbove above them. Anything higher is a
  // wall.
  constexpr float kBelow = 2, kAbove = 5, kClear = 2.5f;  // metres
  const float height = GroundBelow(place) + helicopter.GetTerrainHeightOffset();
  float highest = height - kBelow;
  bool covered = false;
  for (const Vec3 from : Feelers(helicopter, {place.x, height + kAbove, place.z})) {
    engine::RayHit hit;
    if (!engine::Raycast(from, -engine::kUp, from.y - highest, engine::Layers(GameActor::LAYER_BUNKER), &hit)) continue;
    highest = hit.point.y;
    covered = true;
  }
  return covered ? highest + kClear : height;
}
