/*
 * Divides the map into cells of 4 m and finds ways across them. Heights, obstacles and slopes are
 * measured when the grid is made, along with the distance from each cell to the next blocked one.
 * A query then searches the cheapest chain of cells and drops the points that a straight drive can
 * skip. Places of other vehicles come with the query and aren't stored in the grid.
 */
#include "battle/ai/Ways.h"

#include "battle/arena/GameArenaManager.h"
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

constexpr float kSteep = 0.7f;  // metres up for each metre
constexpr float kRoom = 3;      // cells; further obstacles don't matter
constexpr float kEnough = 1.2f;  // cells to the next obstacle that a straight line keeps
constexpr Vec3 kVehicle{2.6f, 1.2f, 2.6f};  // half of the room that one takes
// With a half height of 1.2, the tested box reaches from 0.6 to 3 m above the ground, so lower
// bumps don't block a cell.
constexpr float kClearance = 1.8f;          // its middle above the ground

struct BattleWays : RunDatas<BattleWays> {
  Ref<GameArenaManager> battle;
  std::optional<Ways> ways;
};

}  // namespace

// Makes a new grid when the battle isn't the one it was measured for. This destroys the old grid,
// so don't keep the reference beyond its battle.
const Ways& Ways::OfBattle() {
  BattleWays& known = BattleWays::Ins();
  GameArenaManager* battle = GameArenaManager::Manager();
  if (!known.ways || known.battle != Ref<GameArenaManager>(battle)) {
    const Ref<VehicleBase> any = battle ? battle->GetLocalVehicle() : nullptr;
    const int obstacles = any ? any->GetFrameLogicOwnerParamI(FrameParam::CollisionLayerNoVehicle) : 0;
    known.battle = battle;
    known.ways.emplace(EnvorimentSetter::GetMapMin(), EnvorimentSetter::GetMapMax(), engine::LayerMask(obstacles));
  }
  return *known.ways;
}

Ways::Ways(Vec3 low, Vec3 high, engine::LayerMask obstacles)
    : low_(low),
      width_(std::max(3, int((high.x - low.x) / kCell))),
      depth_(std::max(3, int((high.z - low.z) / kCell))),
      free_(std::size_t(width_ * depth_)),
      height_(free_.size()),
      room_(free_.size(), kRoom) {
  Measure(obstacles);
}

void Ways::Measure(engine::LayerMask obstacles) {
  constexpr float kSky = 200;
  std::array<Ref<engine::Collider>, 1> found;
  const int cells = width_ * depth_;
  for (int i = 0; i < cells; ++i) {
    const Vec3 at = Middle(i);
    if (!GameActor::SampleTerrainHeight({at.x, kSky, at.z}, height_[i], 0, true, false)) continue;
    free_[i] = !engine::OverlapBox({at.x, height_[i] + kClearance, at.z}, kVehicle, {}, obstacles, found);
  }
  // Reads the heights of neighbours, so it must follow the first pass. Testing the border first
  // keeps the indexes inside the grid. A cell is too steep if the ground changes by more than 0.7
  // * 2 * 4 = 5.6 m between its neighbours, 8 m apart.
  for (int i = 0; i < cells; ++i) {
    const int x = i % width_, z = i / width_;
    if (x == 0 || z == 0 || x == width_ - 1 || z == depth_ - 1 ||
        std::hypot(height_[i + 1] - height_[i - 1], height_[i + width_] - height_[i - width_]) > kSteep * 2 * kCell)
      free_[i] = 0;
  }
  // Needs the final `free_`. ForNear leaves out the cell itself, so even a blocked cell can have
  // much room, and IsFree has to ask for both.
  for (int i = 0; i < cells; ++i)
    ForNear(i, int(kRoom), [&](int near, float away) {
      if (!free_[near]) room_[i] = std::min(room_[i], away);
    });
}

// ---- cells

Vec3 Ways::Middle(int cell) const {
  return low_ + Vec3{(float(cell % width_) + 0.5f) * kCell, 0, (float(cell / width_) + 0.5f) * kCell};
}

// Places off the map fall into the nearest border cell, which is blocked.
int Ways::Cell(Vec3 at) const {
  const auto along = [](float value, int count) { return std::clamp(int(value / kCell), 0, count - 1); };
  return along(at.z - low_.z, depth_) * width_ + along(at.x - low_.x, width_);
}

template <class F> void Ways::ForNear(int cell, int reach, F&& call) const {
  const int x = cell % width_, z = cell / width_;
  for (int b = std::max(0, z - reach); b <= std::min(depth_ - 1, z + reach); ++b)
    for (int a = std::max(0, x - reach); a <= std::min(width_ - 1, x + reach); ++a)
      if (a != x || b != z) call(b * width_ + a, float(std::hypot(a - x, b - z)));
}

bool Ways::IsFree(Vec3 at) const { return free_[Cell(at)] && room_[Cell(at)] >= kEnough; }

// Widens a square around the cell until it holds a free one, up to 5 cells to each side. Otherwise
// it returns the blocked cell, which Search can't enter from a free one.
int Ways::FreeNear(int cell) const {
  for (int reach = 0; reach <= 5; ++reach) {
    int best = free_[cell] ? cell : -1;
    float least = 1e9f;
    ForNear(cell, reach, [&](int near, float away) {
      if (free_[near] && away < least) least = away, best = near;
    });
    if (best >= 0) return best;
  }
  return cell;
}

bool Ways::IsOpen(Vec3 a, Vec3 b, std::span<const Vec3> others) const {
  constexpr float kApart = 5;  // metres between two vehicles' middles
  const Vec3 way = GameUtil::Flat(b - a);
  for (const Vec3 other : others) {
    const Vec3 to = GameUtil::Flat(other - a);
    // The clamp keeps the nearest point between `a` and `b`; the lower limit of 1 prevents a
    // division by zero.
    const float nearest = Length(way * engine::Clamp01(Dot(to, way) / std::max(LengthSquared(way), 1.f)) - to);
    if (nearest < kApart && nearest < Length(to) - 0.5f) return false;  // it comes nearer to that one
  }
  const int steps = int(GameUtil::DistanceWithoutY(a, b) / (kCell / 2)) + 1;
  for (int i = 0; i <= steps; ++i)
    if (room_[Cell(a + (b - a) * (float(i) / float(steps)))] < kEnough) return false;
  return true;
}

// ---- ways

// The cells from `start` to `end`. Dear are those beside obstacles, uphill, and where others stand.
std::vector<int> Ways::Search(int start, int end, std::span<const Vec3> others) const {
  constexpr float kOther = 12, kNarrow = 0.6f, kUphill = 2, kBlocked = 60;
  std::vector<float> taken(free_.size()), cost(free_.size(), 1e9f);
  for (const Vec3 other : others) ForNear(Cell(other), 1, [&](int near, float) { taken[near] += kOther; });
  std::vector<int> back(free_.size(), -1);
  using Item = std::pair<float, int>;
  std::priority_queue<Item, std::vector<Item>, std::greater<>> open;
  const Vec3 goal = Middle(end);
  cost[start] = 0, open.push({0, start});
  while (!open.empty() && open.top().second != end) {
    const int i = open.top().second;
    open.pop();
    ForNear(i, 1, [&](int near, float away) {
      if (!free_[near] && free_[i]) return;  // but whoever was pushed into a corner gets out of it
      // On flat ground a straight step costs 4, but 4 * (1 + 2 * 0.6) = 8.8 if the new cell has an
      // obstacle right beside it. Height differences cost the same up and down.
      const float next = cost[i] + kCell * away * (1 + (kRoom - room_[near]) * kNarrow) +
                         std::abs(height_[near] - height_[i]) * kUphill + taken[near] + (free_[near] ? 0 : kBlocked);
      if (next >= cost[near]) return;
      cost[near] = next, back[near] = i;
      // The straight distance is never more than the cost still to come, as a metre costs at least
      // 1. So the way is the cheapest once `end` is on top.
      open.push({next + GameUtil::DistanceWithoutY(Middle(near), goal), near});
    });
  }
  std::vector<int> cells;
  if (back[end] >= 0)
    for (int i = end; i >= 0; i = back[i]) cells.push_back(i);
  std::ranges::reverse(cells);
  return cells;
}

std::vector<Vec3> Ways::Find(Vec3 from, Vec3 to, std::span<const Vec3> others) const {
  const int start = Cell(from), end = FreeNear(Cell(to));
  const Vec3 goal = end == Cell(to) ? to : Middle(end);
  if (start == end) return {from, goal};
  const std::vector<int> cells = Search(start, end, others);
  if (cells.empty()) return {};
  // Only the points that the free view doesn't spare.
  std::vector<Vec3> way{from};
  for (std::size_t i = 0; i + 1 < cells.size();) {
    // Advances by at least one cell, even where IsOpen refuses a narrow place, so the loop ends.
    std::size_t next = i + 1;
    while (next + 1 < cells.size() && IsOpen(Middle(cells[i]), Middle(cells[next + 1]), others)) ++next;
    way.push_back(Middle(cells[i = next]));
  }
  way.back() = goal;
  return way;
}
