#include "battle/movement/PathFinder.h"

#include "battle/vehicle/Battlefield.h"
#include "core/util/Geometry.h"
#include "scene/EnvorimentSetter.h"
#include "scene/GameActor.h"

#include <algorithm>
#include <array>
#include <cmath>

using engine::Vec3;

namespace {

constexpr float kSteep = 0.7f;              // slope: metres up per metre
constexpr Vec3 kVehicle{2.6f, 1.2f, 2.6f};  // half the size of the box that must be free for a vehicle
constexpr float kClearance = 1.8f;          // metres from the ground to the middle of this box
constexpr float kSky = 200;

MapSpot Spot(Vec3 at) { return {at.x, at.z}; }
Vec3 InScene(MapSpot at, float height = 0) { return {at.x, height, at.z}; }

int CellsAlong(int axis) {
  const float size = EnvorimentSetter::GetMapMax()[axis] - EnvorimentSetter::GetMapMin()[axis];
  return std::max(3, int(size / WayGrid::kCell));
}

struct BattleWays : RunDatas<BattleWays> {
  Ref<Battlefield> battle;
  std::optional<PathFinder> ways;
};

// The height at which vehicles drive at this position: on top of a bridge, but below an arch. For houses it is the
// roof, which keeps paths a little away from them.
bool SampleWay(Vec3 at, float& height) {
  constexpr float kArch = 4;  // metres
  const Vec3 sky{at.x, kSky, at.z};
  float ground = 0;
  if (!GameActor::SampleTerrainHeight(sky, height, 0, true, false)) return false;
  std::array<Ref<engine::Collider>, 1> found;
  if (GameActor::SampleTerrainHeight(sky, ground, 0, false, false) && height - ground > kArch &&
      !engine::OverlapBox({at.x, ground + kClearance, at.z}, {0.5f, 1.2f, 0.5f}, {}, PathFinder::kObstacles, found))
    height = ground;
  return true;
}

// Whether this is the top of a parapet or wall: lower on both sides, and too narrow for a vehicle.
bool IsLedge(Vec3 at, float height) {
  constexpr float kStep = 0.5f, kHalf = 1.5f;  // metres
  const auto lower = [&](Vec3 aside) {
    float there = 0;
    return GameActor::SampleTerrainHeight(Vec3{at.x, kSky, at.z} + aside, there, 0, true, false) &&
           there < height - kStep;
  };
  float ground = 0;
  if (!GameActor::SampleTerrainHeight({at.x, kSky, at.z}, ground, 0, false, false) || height - ground < kStep)
    return false;
  return std::ranges::any_of(std::array{Vec3{kHalf, 0, 0}, Vec3{0, 0, kHalf}},
                             [&](Vec3 aside) { return lower(aside) && lower(-aside); });
}

}  // namespace

const PathFinder& PathFinder::OfBattle() {
  BattleWays& known = BattleWays::Ins();
  Battlefield* battle = Battlefield::Now();
  if (!known.ways || known.battle != Ref<Battlefield>(battle)) {
    known.battle = battle;
    known.ways.emplace();
  }
  return *known.ways;
}

PathFinder::PathFinder() : WayGrid(Spot(EnvorimentSetter::GetMapMin()), CellsAlong(0), CellsAlong(2)) {
  cutsCorners_ = true;
  Measure();
}

void PathFinder::Measure() {
  std::array<Ref<engine::Collider>, 1> found;
  const int cells = width_ * depth_;
  for (int i = 0; i < cells; ++i) {
    const Vec3 at = InScene(Middle(i));
    if (!SampleWay(at, height_[i]) || IsLedge(at, height_[i])) continue;
    free_[i] = !engine::OverlapBox({at.x, height_[i] + kClearance, at.z}, kVehicle, {}, kObstacles, found);
  }
  for (int i = 0; i < cells; ++i) {
    const int x = i % width_, z = i / width_;
    if (x == 0 || z == 0 || x == width_ - 1 || z == depth_ - 1 ||
        Length(MapSpot{height_[i + 1] - height_[i - 1], height_[i + width_] - height_[i - width_]}) >
            kSteep * 2 * kCell)
      free_[i] = 0;
  }
  FindPassages();
  MeasureRoom();
}

// ---- narrow passages

void PathFinder::FindPassages() {
  std::vector<std::pair<int, Passage>> found;
  for (int i = 0; i < width_ * depth_; ++i)
    if (!free_[i])
      if (const auto passage = PassageIn(i)) found.emplace_back(i, *passage);
  for (const auto& [cell, passage] : found) AddPassage(cell, passage);
  for (const auto& [cell, passage] : found)
    for (const float way : {1.f, -1.f}) ExtendPassage(cell, passage.along * way);
  for (Passage& passage : passages_) {
    passage.roomBehind = Fits(passage.place - passage.along * kLineUp, passage.along);
    passage.roomAhead = Fits(passage.place + passage.along * kLineUp, passage.along);
  }
}

// Searches for walls on both sides, in eight directions. Returns the narrowest passage.
std::optional<WayGrid::Passage> PathFinder::PassageIn(int cell) const {
  constexpr float kLeast = 5, kMost = 8, kKnee = 0.8f;  // metres between the walls; height of the rays above the ground
  constexpr int kDirections = 8;
  std::optional<Passage> best;
  float narrowest = kMost;
  const Vec3 middle = InScene(Middle(cell), height_[cell]);
  for (int i = 0; i < kDirections; ++i) {
    const Vec3 along = GameUtil::GetAngleVector(180.f * float(i) / kDirections), aside{along.z, 0, -along.x};
    engine::RayHit right, left;
    const Vec3 eye = middle + engine::kUp * kKnee;
    if (!engine::Raycast(eye, aside, narrowest, kObstacles, &right) ||
        !engine::Raycast(eye, -aside, narrowest - right.distance, kObstacles, &left))
      continue;
    const Vec3 place = middle + aside * ((right.distance - left.distance) / 2);
    if (right.distance + left.distance < kLeast || !Fits(Spot(place), Spot(along))) continue;
    narrowest = right.distance + left.distance;
    best = {Spot(place), Spot(along)};
  }
  return best;
}

// Extends a passage straight ahead beyond its end, until it reaches a free cell.
void PathFinder::ExtendPassage(int cell, MapSpot along) {
  constexpr int kFarthest = 3;  // cells
  MapSpot at = PlaceIn(cell);
  for (int i = 0; i < kFarthest; ++i) {
    at = at + along * kCell;
    const int next = Cell(at);
    if (free_[next] || !Fits(at, along)) return;
    AddPassage(next, {at, along, true});
  }
}

// Whether the widest vehicle fits there, and the ground isn't too steep.
bool PathFinder::Fits(MapSpot at, MapSpot along) const {
  constexpr Vec3 kWidest{2.15f, 1.2f, 3.3f};  // half its size
  constexpr float kAhead = 3;                 // metres
  float height = 0, before = 0, behind = 0;
  const auto ground = [](MapSpot place, float& result) { return SampleWay(InScene(place), result); };
  if (!ground(at, height) || !ground(at + along * kAhead, before) || !ground(at - along * kAhead, behind)) return false;
  if (std::abs(before - behind) > kSteep * 2 * kAhead) return false;
  std::array<Ref<engine::Collider>, 1> found;
  return !engine::OverlapBox({at.x, height + kClearance, at.z}, kWidest,
                             engine::AngleAxis(GameUtil::GetVectorAngle(InScene(along)), engine::kUp), kObstacles,
                             found);
}

// ---- paths

// Where paths leave a blocked cell, in which a vehicle stands that touches an obstacle: the free cells nearby to which
// nothing is in its way.
std::vector<int> PathFinder::Exits(MapSpot from) const {
  constexpr int kReach = 2;                    // cells
  constexpr float kHalf = 1.8f, kKnee = 0.8f;  // metres: half the width of a vehicle; height of the rays
  const int start = Cell(from);
  std::vector<int> exits;
  if (free_[start]) return exits;
  ForNear(start, kReach, [&](int near, float) {
    const Vec3 way = InScene(Middle(near) - from), eye = InScene(from, height_[start] + kKnee);
    const float away = Length(way);
    if (!free_[near] || At(near) || away < 1) return;
    const Vec3 aside = Vec3{way.z, 0, -way.x} * (kHalf / away), to{eye.x + way.x, height_[near] + kKnee, eye.z + way.z};
    for (const float side : {-1.f, -0.5f, 0.f, 0.5f, 1.f})  // a post may stand between two of them
      if (engine::Linecast(eye + aside * side, to + aside * side, kObstacles)) return;
    exits.push_back(near);
  });
  return exits;
}

std::vector<Vec3> PathFinder::Find(Vec3 from, Vec3 to, std::span<const Vehicle> others) const {
  std::vector<Other> flat;
  for (const Vehicle& other : others) flat.push_back({Spot(other.place), Spot(other.heading)});
  std::vector<Vec3> way;
  for (const MapSpot at : WayGrid::Find(Spot(from), Spot(to), flat)) way.push_back(InScene(at));
  if (way.empty()) return way;
  way.front() = from;
  if (Spot(way.back()) == Spot(to)) way.back() = to;
  return way;
}

std::vector<float> PathFinder::RoomAlong(std::span<const Vec3> way) const {
  constexpr float kLeast = 0.5f, kHull = 0.75f, kFar = 100;  // metres, cells, metres
  std::vector<float> room;
  for (const Vec3 at : way) {
    const int cell = Cell(Spot(at));
    const float here = At(cell) ? kLeast : room_[cell] < kRoom ? (room_[cell] - kHull) * kCell : kFar;
    // vehicles turn there, so the next section's room counts too
    if (!room.empty()) room.back() = std::min(room.back(), here);
    room.push_back(here);
  }
  return room;
}
