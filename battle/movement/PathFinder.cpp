#include "battle/movement/PathFinder.h"

#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"
#include "scene/EnvorimentSetter.h"
#include "scene/GameActor.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <queue>

using engine::Vec3;

namespace {

constexpr float kSteep = 0.7f;              // slope: metres up per metre
constexpr float kRoom = 3;                  // cells; obstacles farther away don't matter
constexpr float kEnough = 1.2f;             // cells; minimum distance between a straight line and the next obstacle
constexpr Vec3 kVehicle{2.6f, 1.2f, 2.6f};  // half the size of the box that must be free for a vehicle
constexpr float kClearance = 1.8f;          // metres from the ground to the middle of this box
constexpr float kSky = 200;
constexpr float kLineUp = 5;  // metres before a passage where vehicles line up with it

struct BattleWays : RunDatas<BattleWays> {
  Ref<Battlefield> battle;
  std::optional<PathFinder> ways;
};

// The height at which vehicles drive at this position: on top of a bridge, but below an arch. For houses it is the
// roof, which keeps paths a little away from them.
bool SampleWay(Vec3 at, engine::LayerMask obstacles, float& height) {
  constexpr float kArch = 4;  // metres
  const Vec3 sky{at.x, kSky, at.z};
  float ground = 0;
  if (!GameActor::SampleTerrainHeight(sky, height, 0, true, false)) return false;
  std::array<Ref<engine::Collider>, 1> found;
  if (GameActor::SampleTerrainHeight(sky, ground, 0, false, false) && height - ground > kArch &&
      !engine::OverlapBox({at.x, ground + kClearance, at.z}, {0.5f, 1.2f, 0.5f}, {}, obstacles, found))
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
    const Ref<VehicleBase> any = battle ? battle->GetLocalVehicle() : nullptr;
    const int obstacles = any ? any->GetFrameLogicOwnerParamI(FrameParam::CollisionLayerNoVehicle) : 0;
    known.battle = battle;
    known.ways.emplace(EnvorimentSetter::GetMapMin(), EnvorimentSetter::GetMapMax(), engine::LayerMask(obstacles));
  }
  return *known.ways;
}

PathFinder::PathFinder(Vec3 low, Vec3 high, engine::LayerMask obstacles)
    : low_(low),
      width_(std::max(3, int((high.x - low.x) / kCell))),
      depth_(std::max(3, int((high.z - low.z) / kCell))),
      free_(std::size_t(width_ * depth_)),
      height_(free_.size()),
      room_(free_.size(), kRoom),
      passage_(free_.size()),
      obstacles_(obstacles) {
  Measure();
}

void PathFinder::Measure() {
  std::array<Ref<engine::Collider>, 1> found;
  const int cells = width_ * depth_;
  for (int i = 0; i < cells; ++i) {
    const Vec3 at = Middle(i);
    if (!SampleWay(at, obstacles_, height_[i]) || IsLedge(at, height_[i])) continue;
    free_[i] = !engine::OverlapBox({at.x, height_[i] + kClearance, at.z}, kVehicle, {}, obstacles_, found);
  }
  for (int i = 0; i < cells; ++i) {
    const int x = i % width_, z = i / width_;
    if (x == 0 || z == 0 || x == width_ - 1 || z == depth_ - 1 ||
        std::hypot(height_[i + 1] - height_[i - 1], height_[i + width_] - height_[i - width_]) > kSteep * 2 * kCell)
      free_[i] = 0;
  }
  FindPassages();
  for (int i = 0; i < cells; ++i)
    ForNear(i, int(kRoom), [&](int near, float away) {
      if (!free_[near]) room_[i] = std::min(room_[i], away);
    });
}

// ---- narrow passages

void PathFinder::FindPassages() {
  std::vector<std::pair<int, Passage>> found;
  for (int i = 0; i < width_ * depth_; ++i)
    if (!free_[i])
      if (const auto passage = PassageIn(i)) found.emplace_back(i, *passage);
  for (const auto& [cell, passage] : found) {
    passages_.push_back(passage);
    passage_[cell] = std::uint16_t(passages_.size());
    free_[cell] = 1;
  }
  for (const auto& [cell, passage] : found)
    for (const float way : {1.f, -1.f}) ExtendPassage(cell, passage.along * way);
}

// Searches for walls on both sides, in eight directions. Returns the narrowest passage.
std::optional<PathFinder::Passage> PathFinder::PassageIn(int cell) const {
  constexpr float kLeast = 5, kMost = 8, kKnee = 0.8f;  // metres between the walls; height of the rays above the ground
  constexpr int kDirections = 8;
  std::optional<Passage> best;
  float narrowest = kMost;
  Vec3 middle = Middle(cell);
  middle.y = height_[cell];
  for (int i = 0; i < kDirections; ++i) {
    const Vec3 along = GameUtil::GetAngleVector(180.f * float(i) / kDirections), aside{along.z, 0, -along.x};
    engine::RayHit right, left;
    const Vec3 eye = middle + engine::kUp * kKnee;
    if (!engine::Raycast(eye, aside, narrowest, obstacles_, &right) ||
        !engine::Raycast(eye, -aside, narrowest - right.distance, obstacles_, &left))
      continue;
    const Vec3 place = middle + aside * ((right.distance - left.distance) / 2);
    if (right.distance + left.distance < kLeast || !Fits(place, along)) continue;
    narrowest = right.distance + left.distance;
    best = {{place.x, low_.y, place.z}, along};
  }
  return best;
}

// Extends a passage straight ahead beyond its end, until it reaches a free cell.
void PathFinder::ExtendPassage(int cell, Vec3 along) {
  constexpr int kFarthest = 3;  // cells
  Vec3 at = PlaceIn(cell);
  for (int i = 0; i < kFarthest; ++i) {
    at = at + along * kCell;
    const int next = Cell(at);
    if (free_[next] || !Fits(at, along)) return;
    passages_.push_back({at, along, true});
    passage_[next] = std::uint16_t(passages_.size());
    free_[next] = 1;
  }
}

// Whether the widest vehicle fits there, and the ground isn't too steep.
bool PathFinder::Fits(Vec3 at, Vec3 along) const {
  constexpr Vec3 kWidest{2.15f, 1.2f, 3.3f};  // half its size
  constexpr float kAhead = 3;                 // metres
  float height = 0, before = 0, behind = 0;
  const auto ground = [this](Vec3 place, float& result) { return SampleWay(place, obstacles_, result); };
  if (!ground(at, height) || !ground(at + along * kAhead, before) || !ground(at - along * kAhead, behind)) return false;
  if (std::abs(before - behind) > kSteep * 2 * kAhead) return false;
  std::array<Ref<engine::Collider>, 1> found;
  return !engine::OverlapBox({at.x, height + kClearance, at.z}, kWidest,
                             engine::AngleAxis(GameUtil::GetVectorAngle(along), engine::kUp), obstacles_, found);
}

// Whether vehicles can drive between two neighbouring cells: not through the walls of a passage, and not across the
// corners at its ends.
bool PathFinder::Joined(int a, int b) const {
  constexpr float kAside = 3, kBefore = 2;  // metres
  const auto leads = [this](int from, int to) {
    const Passage* passage = At(from);
    if (!passage || (passage->outside && At(to))) return true;
    const Vec3 way = PlaceIn(to) - PlaceIn(from);
    return passage->outside ? Dot(way, passage->along) > kBefore
                            : std::abs(way.x * passage->along.z - way.z * passage->along.x) <= kAside;
  };
  return leads(a, b) && leads(b, a);
}

// ---- cells

Vec3 PathFinder::PlaceIn(int cell) const {
  const Passage* passage = At(cell);
  return passage ? passage->place : Middle(cell);
}

Vec3 PathFinder::Middle(int cell) const {
  return low_ + Vec3{(float(cell % width_) + 0.5f) * kCell, 0, (float(cell / width_) + 0.5f) * kCell};
}

int PathFinder::Cell(Vec3 at) const {
  const auto along = [](float value, int count) { return std::clamp(int(value / kCell), 0, count - 1); };
  return along(at.z - low_.z, depth_) * width_ + along(at.x - low_.x, width_);
}

template <class F> void PathFinder::ForNear(int cell, int reach, F&& call) const {
  const int x = cell % width_, z = cell / width_;
  for (int b = std::max(0, z - reach); b <= std::min(depth_ - 1, z + reach); ++b)
    for (int a = std::max(0, x - reach); a <= std::min(width_ - 1, x + reach); ++a)
      if (a != x || b != z) call(b * width_ + a, float(std::hypot(a - x, b - z)));
}

bool PathFinder::IsFree(Vec3 at) const { return free_[Cell(at)] && room_[Cell(at)] >= kEnough; }

bool PathFinder::IsNarrow(Vec3 at) const { return At(Cell(at)) != nullptr; }

std::vector<float> PathFinder::RoomAlong(std::span<const Vec3> way) const {
  constexpr float kLeast = 0.5f, kHull = 0.75f, kFar = 100;  // metres, cells, metres
  std::vector<float> room;
  for (const Vec3 at : way) {
    const int cell = Cell(at);
    const float here = At(cell) ? kLeast : room_[cell] < kRoom ? (room_[cell] - kHull) * kCell : kFar;
    // vehicles turn there, so the next section's room counts too
    if (!room.empty()) room.back() = std::min(room.back(), here);
    room.push_back(here);
  }
  return room;
}

int PathFinder::FreeNear(int cell) const {
  for (int reach = 0; reach <= 5; ++reach) {
    int best = free_[cell] ? cell : -1;
    float least = 1e9f;
    ForNear(cell, reach, [&](int near, float away) {
      if (free_[near] && away < least) {
        least = away;
        best = near;
      }
    });
    if (best >= 0) return best;
  }
  return cell;
}

// Where paths leave a blocked cell, in which a vehicle stands that touches an obstacle: the free cells nearby to which
// nothing is in its way.
std::vector<int> PathFinder::Exits(Vec3 from) const {
  constexpr int kReach = 2;                    // cells
  constexpr float kHalf = 1.8f, kKnee = 0.8f;  // metres: half the width of a vehicle; height of the rays
  const int start = Cell(from);
  std::vector<int> exits;
  if (free_[start]) return exits;
  ForNear(start, kReach, [&](int near, float) {
    const Vec3 way = GameUtil::Flat(Middle(near) - from), eye{from.x, height_[start] + kKnee, from.z};
    const float away = Length(way);
    if (!free_[near] || At(near) || away < 1) return;
    const Vec3 aside = Vec3{way.z, 0, -way.x} * (kHalf / away), to{eye.x + way.x, height_[near] + kKnee, eye.z + way.z};
    for (const float side : {-1.f, -0.5f, 0.f, 0.5f, 1.f})  // a post may stand between two of them
      if (engine::Linecast(eye + aside * side, to + aside * side, obstacles_)) return;
    exits.push_back(near);
  });
  return exits;
}

// Whether no other vehicle blocks the straight line from `a` to `b`.
bool PathFinder::IsClear(Vec3 a, Vec3 b, std::span<const Other> others) {
  constexpr float kApart = 5;  // metres between the centres of two vehicles
  const Vec3 way = GameUtil::Flat(b - a);
  return std::ranges::none_of(others, [&](const Other& other) {
    const Vec3 to = GameUtil::Flat(other.place - a);
    const float nearest = Length(way * engine::Clamp01(Dot(to, way) / std::max(LengthSquared(way), 1.f)) - to);
    return nearest < kApart && nearest < Length(to) - 0.5f;  // and the line leads towards that vehicle
  });
}

bool PathFinder::IsOpen(Vec3 a, Vec3 b, std::span<const Other> others) const {
  if (!IsClear(a, b, others)) return false;
  const int steps = int(GameUtil::DistanceWithoutY(a, b) / (kCell / 2)) + 1;
  for (int i = 0; i <= steps; ++i)
    if (room_[Cell(a + (b - a) * (float(i) / float(steps)))] < kEnough) return false;
  return true;
}

// Whether a path from `a` to `b` can skip `between`. Cells beside a passage have little room, but the point where
// vehicles line up with the passage is often open, and a bend right before it would put them out of line again.
bool PathFinder::IsSpared(Vec3 a, Vec3 between, Vec3 b, std::span<const Other> others) const {
  constexpr float kNear = 1.5f * kCell;
  if (IsOpen(a, b, others)) return true;
  const float length = GameUtil::DistanceWithoutY(a, b);
  if (std::min(GameUtil::DistanceWithoutY(a, between), GameUtil::DistanceWithoutY(between, b)) > kNear || length < 1 ||
      !IsClear(a, b, others))
    return false;
  const Vec3 along = GameUtil::Flat(b - a) / length;
  for (float far = 0; far < length; far += kCell / 2)
    if (!Fits(a + along * far, along)) return false;
  return true;
}

// ---- path search

// A* search: the cells from `start` to `end`, by one of the `exits` if there are any. Cells beside obstacles, uphill or
// with other vehicles cost more. A passage with oncoming vehicles costs most: when two vehicles meet on a bridge, one
// has to turn back.
std::vector<int> PathFinder::Search(int start, std::span<const int> exits, int end,
                                    std::span<const Other> others) const {
  constexpr float kOther = 12, kNarrow = 0.6f, kUphill = 2, kBlocked = 60, kOncoming = 60, kInLine = 3;
  constexpr int kLongest = 8;  // cells; length of a bridge
  std::vector<float> taken(free_.size()), cost(free_.size(), 1e9f);
  std::vector<Vec3> oncoming(passages_.size());  // by passage: the heading of a vehicle in it
  for (const Other& other : others) {
    ForNear(Cell(other.place), 1, [&](int near, float) { taken[near] += kOther; });
    if (At(Cell(other.place)))
      ForNear(Cell(other.place), kLongest, [&](int near, float) {
        if (At(near)) oncoming[passage_[near] - 1u] = other.heading;
      });
  }
  std::vector<int> back(free_.size(), -1);
  using Item = std::pair<float, int>;
  std::priority_queue<Item, std::vector<Item>, std::greater<>> open;
  const Vec3 goal = Middle(end);
  cost[start] = 0;
  open.push({0, start});
  while (!open.empty() && open.top().second != end) {
    const int i = open.top().second;
    open.pop();
    const auto visit = [&](int near, float away) {
      // a blocked cell; only a vehicle that was pushed into one may cross it to leave
      if (!free_[near] && free_[i]) return;
      if (!Joined(i, near)) return;
      const bool meets = At(near) && Dot(PlaceIn(near) - PlaceIn(i), oncoming[passage_[near] - 1u]) < 0;
      const float next = cost[i] + (meets ? kOncoming : 0) + (At(near) ? kInLine : 0) +
                         kCell * away * (1 + (kRoom - room_[near]) * kNarrow) +
                         std::abs(height_[near] - height_[i]) * kUphill + taken[near] + (free_[near] ? 0 : kBlocked);
      if (next >= cost[near]) return;
      cost[near] = next;
      back[near] = i;
      open.push({next + GameUtil::DistanceWithoutY(Middle(near), goal), near});
    };
    if (i != start || exits.empty())
      ForNear(i, 1, visit);
    else
      for (const int exit : exits) visit(exit, GameUtil::DistanceWithoutY(Middle(start), Middle(exit)) / kCell);
  }
  std::vector<int> cells;
  if (back[end] >= 0)
    for (int i = end; i >= 0; i = back[i]) cells.push_back(i);
  std::ranges::reverse(cells);
  return cells;
}

// Whether a vehicle can drive straight from the first to the last cell.
bool PathFinder::IsStraight(std::span<const int> cells, std::span<const Other> others) const {
  constexpr float kNearly = 0.3f;  // metres
  const Vec3 from = PlaceIn(cells.front()), way = PlaceIn(cells.back()) - from;
  const auto narrow = [this](int cell) { return At(cell) != nullptr; };
  if (std::ranges::none_of(cells, narrow)) return IsOpen(from, from + way, others);
  return std::ranges::all_of(cells, narrow) && std::ranges::all_of(cells, [&](int cell) {
           const Vec3 to = PlaceIn(cell) - from;
           return std::abs(to.x * way.z - to.z * way.x) <= kNearly * Length(GameUtil::Flat(way));
         });
}

bool PathFinder::IsInLine(Vec3 at, const Passage& passage) {
  constexpr float kNearly = 1;  // metres
  const Vec3 aside = at - passage.place;
  return std::abs(aside.x * passage.along.z - aside.z * passage.along.x) <= kNearly;
}

// The point where vehicles line up before a passage, or where they may turn after it, when their rear is out.
std::optional<Vec3> PathFinder::LineUp(int from, int to) const {
  const Passage *leaves = At(from), *enters = At(to);
  if (bool(leaves) == bool(enters)) return {};
  const Passage& passage = leaves ? *leaves : *enters;
  const float way = Dot(passage.along, PlaceIn(to) - PlaceIn(from)) < 0 ? -1 : 1;
  const Vec3 at = passage.place + passage.along * (leaves ? way * kLineUp : -way * kLineUp);
  return Fits(at, passage.along) ? std::optional(at) : std::nullopt;
}

std::vector<Vec3> PathFinder::Find(Vec3 from, Vec3 to, std::span<const Other> others) const {
  const int start = Cell(from), end = FreeNear(Cell(to));
  const Vec3 goal = end == Cell(to) && !At(end) ? to : PlaceIn(end);
  if (start == end) return {from, goal};
  const std::vector<int> exits = Exits(from), found = Search(start, exits, end, others);
  if (found.empty()) return {};
  const std::span cells = std::span(found).subspan(exits.empty() ? 0 : 1);
  // Keep only the points where the path bends.
  std::vector<Vec3> way{from};
  if (const Passage* mouth = At(start); mouth && mouth->outside && !IsInLine(from, *mouth))
    way.push_back(mouth->place + mouth->along * kLineUp);
  if (!exits.empty()) way.push_back(Middle(cells.front()));
  for (std::size_t i = 0; i + 1 < cells.size();) {
    std::size_t next = i + 1;
    while (next + 1 < cells.size() && IsStraight(cells.subspan(i, next + 2 - i), others)) ++next;
    const std::optional<Vec3> line = LineUp(cells[i], cells[next]);
    if (way.size() > 1 && !At(cells[i]) &&
        IsSpared(way[way.size() - 2], way.back(), line.value_or(PlaceIn(cells[next])), others))
      way.pop_back();
    if (line) way.push_back(*line);
    way.push_back(PlaceIn(cells[i = next]));
  }
  way.back() = goal;
  return way;
}
