#include "rules/battle/WayGrid.h"

#include "base/Number.h"
#include "base/Split.h"

#include <functional>
#include <queue>

namespace {

constexpr float kEnough = 1.2f;  // cells; minimum distance between a straight line and the next obstacle

}  // namespace

WayGrid::WayGrid(MapSpot low, int width, int depth)
    : low_(low),
      width_(width),
      depth_(depth),
      free_(std::size_t(width) * std::size_t(depth)),
      height_(free_.size()),
      room_(free_.size(), kRoom),
      passage_(free_.size()) {}

void WayGrid::MeasureRoom() {
  for (int i = 0; i < width_ * depth_; ++i)
    ForNear(i, int(kRoom), [&](int near, float away) {
      if (!free_[near]) room_[i] = std::min(room_[i], away);
    });
}

void WayGrid::AddPassage(int cell, const Passage& passage) {
  passages_.push_back(passage);
  passage_[cell] = std::uint16_t(passages_.size());
  free_[cell] = 1;
}

// ---- file

// Its corner and size; for each cell the height in centimetres, with a # if it is blocked; the passages.
std::string WayGrid::Write() const {
  std::string text;
  const auto add = [&text](auto value) { text += WriteNumber(value) + ' '; };
  add(low_.x), add(low_.z), add(width_), add(depth_);
  for (int i = 0; i < width_ * depth_; ++i) {
    text += i % width_ ? "" : "\n";
    text += free_[i] ? "" : "#";
    add(int(std::lround(height_[i] * 100)));
  }
  for (int i = 0; i < width_ * depth_; ++i)
    if (const Passage* passage = At(i)) {
      text += '\n';
      add(i), add(passage->place.x), add(passage->place.z), add(passage->along.x), add(passage->along.z);
      add(int(passage->outside)), add(int(passage->roomBehind)), add(int(passage->roomAhead));
    }
  return text;
}

std::optional<WayGrid> WayGrid::Read(std::string_view text) {
  constexpr int kWidest = 1000;  // cells
  bool damaged = false;
  const auto word = [&text] {
    text.remove_prefix(std::min(text.size(), text.find_first_not_of(" \n")));
    const std::string_view found = text.substr(0, text.find_first_of(" \n"));
    text.remove_prefix(found.size());
    return found;
  };
  const auto number = [&]<class T>(T, std::string_view from) {
    const auto value = ReadNumber<T>(from);
    damaged |= !value;
    return value.value_or(T());
  };
  const auto metres = [&] { return number(0.f, word()); };
  const auto whole = [&] { return number(0, word()); };

  const float x = metres(), z = metres();
  const int width = whole(), depth = whole();
  if (damaged || std::min(width, depth) < 1 || std::max(width, depth) > kWidest) return {};
  WayGrid grid({x, z}, width, depth);
  for (std::size_t i = 0; i < grid.free_.size() && !damaged; ++i) {
    std::string_view cell = word();
    grid.free_[i] = !cell.starts_with('#');
    if (!grid.free_[i]) cell.remove_prefix(1);
    grid.height_[i] = float(number(0, cell)) / 100;
  }
  while (!damaged && !Trimmed(text).empty()) {
    const int cell = whole();
    Passage passage;
    for (float* value : {&passage.place.x, &passage.place.z, &passage.along.x, &passage.along.z}) *value = metres();
    for (bool* value : {&passage.outside, &passage.roomBehind, &passage.roomAhead}) *value = whole() != 0;
    if (damaged || cell < 0 || cell >= width * depth) return {};
    grid.AddPassage(cell, passage);
  }
  if (damaged) return {};
  grid.MeasureRoom();
  return grid;
}

// ---- cells

MapSpot WayGrid::PlaceIn(int cell) const {
  const Passage* passage = At(cell);
  return passage ? passage->place : Middle(cell);
}

MapSpot WayGrid::Middle(int cell) const {
  return low_ + MapSpot{(float(cell % width_) + 0.5f) * kCell, (float(cell / width_) + 0.5f) * kCell};
}

int WayGrid::Cell(MapSpot at) const {
  const auto along = [](float value, int count) { return std::clamp(int(value / kCell), 0, count - 1); };
  return along(at.z - low_.z, depth_) * width_ + along(at.x - low_.x, width_);
}

bool WayGrid::IsFree(MapSpot at) const { return free_[Cell(at)] && room_[Cell(at)] >= kEnough; }

bool WayGrid::IsNarrow(MapSpot at) const { return At(Cell(at)) != nullptr; }

MapSpot WayGrid::FreeNear(MapSpot at) const { return IsFree(at) ? at : PlaceIn(FreeCellNear(Cell(at))); }

float WayGrid::Height(MapSpot at) const {
  const MapSpot within = (at - low_) / kCell - MapSpot{0.5f, 0.5f};  // in cells, from the middle of the first one
  const float x = std::clamp(within.x, 0.f, float(width_ - 1)), z = std::clamp(within.z, 0.f, float(depth_ - 1));
  const int a = int(x), b = int(z);
  float sum = 0, weights = 0;
  for (const int dx : {0, 1})
    for (const int dz : {0, 1}) {
      const int cell = std::min(b + dz, depth_ - 1) * width_ + std::min(a + dx, width_ - 1);
      const float weight = std::abs(float(1 - dx) - (x - float(a))) * std::abs(float(1 - dz) - (z - float(b)));
      if (!free_[cell]) continue;  // it may be a roof
      sum += weight * height_[cell];
      weights += weight;
    }
  return weights > 0 ? sum / weights : height_[Cell(at)];
}

// Whether vehicles can drive between two neighbouring cells: not through the walls of a passage, and not across the
// corners at its ends.
bool WayGrid::Joined(int a, int b) const {
  constexpr float kAside = 3, kBefore = 2;  // metres
  const auto leads = [this](int from, int to) {
    const Passage* passage = At(from);
    if (!passage || (passage->outside && At(to))) return true;
    const MapSpot way = PlaceIn(to) - PlaceIn(from);
    return passage->outside ? Dot(way, passage->along) > kBefore : Aside(way, passage->along) <= kAside;
  };
  return leads(a, b) && leads(b, a);
}

int WayGrid::FreeCellNear(int cell) const {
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

// Whether no other vehicle blocks the straight line from `a` to `b`.
bool WayGrid::IsClear(MapSpot a, MapSpot b, std::span<const Other> others) {
  constexpr float kApart = 5;  // metres between the centres of two vehicles
  const MapSpot way = b - a;
  return std::ranges::none_of(others, [&](const Other& other) {
    const MapSpot to = other.place - a;
    const float nearest = Length(way * std::clamp(Dot(to, way) / std::max(Dot(way, way), 1.f), 0.f, 1.f) - to);
    return nearest < kApart && nearest < Length(to) - 0.5f;  // and the line leads towards that vehicle
  });
}

bool WayGrid::IsOpen(MapSpot a, MapSpot b, std::span<const Other> others) const {
  if (!IsClear(a, b, others)) return false;
  const int steps = int(Length(a - b) / (kCell / 2)) + 1;
  for (int i = 0; i <= steps; ++i)
    if (room_[Cell(a + (b - a) * (float(i) / float(steps)))] < kEnough) return false;
  return true;
}

// Whether a path from `a` to `b` can skip `between`. Cells beside a passage have little room, but the point where
// vehicles line up with the passage is often open, and a bend right before it would put them out of line again.
bool WayGrid::IsSpared(MapSpot a, MapSpot between, MapSpot b, std::span<const Other> others) const {
  constexpr float kNear = 1.5f * kCell;
  if (IsOpen(a, b, others)) return true;
  const float length = Length(a - b);
  if (std::min(Length(a - between), Length(between - b)) > kNear || length < 1 || !IsClear(a, b, others)) return false;
  const MapSpot along = (b - a) / length;
  for (float far = 0; far < length; far += kCell / 2)
    if (!Fits(a + along * far, along)) return false;
  return true;
}

// Whether one of the cells beside a diagonal step is blocked. Passages have their own rules.
bool WayGrid::CutsCorner(int a, int b) const {
  const int besideA = a / width_ * width_ + b % width_, besideB = b / width_ * width_ + a % width_;
  return !At(a) && !At(b) && !(free_[besideA] && free_[besideB]);
}

// ---- path search

// A* search: the cells from `start` to `end`, by one of the `exits` if there are any. Cells beside obstacles, uphill or
// with other vehicles cost more. A passage with oncoming vehicles costs most: when two vehicles meet on a bridge, one
// has to turn back.
std::vector<int> WayGrid::Search(int start, std::span<const int> exits, int end, std::span<const Other> others) const {
  constexpr float kOther = 12, kNarrow = 0.6f, kUphill = 2, kBlocked = 60, kOncoming = 60, kInLine = 3;
  constexpr int kLongest = 8;  // cells; length of a bridge
  std::vector<float> taken(free_.size()), cost(free_.size(), 1e9f);
  std::vector<MapSpot> oncoming(passages_.size());  // by passage: the heading of a vehicle in it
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
  const MapSpot goal = Middle(end);
  cost[start] = 0;
  open.push({0, start});
  while (!open.empty() && open.top().second != end) {
    const int i = open.top().second;
    open.pop();
    const auto visit = [&](int near, float away) {
      // a blocked cell; only a vehicle that was pushed into one may cross it to leave
      if (!free_[near] && free_[i]) return;
      if (!Joined(i, near) || (!cutsCorners_ && free_[i] && CutsCorner(i, near))) return;
      const bool meets = At(near) && Dot(PlaceIn(near) - PlaceIn(i), oncoming[passage_[near] - 1u]) < 0;
      const float next = cost[i] + (meets ? kOncoming : 0) + (At(near) ? kInLine : 0) +
                         kCell * away * (1 + (kRoom - room_[near]) * kNarrow) +
                         std::abs(height_[near] - height_[i]) * kUphill + taken[near] + (free_[near] ? 0 : kBlocked);
      if (next >= cost[near]) return;
      cost[near] = next;
      back[near] = i;
      open.push({next + Length(Middle(near) - goal), near});
    };
    if (i != start || exits.empty())
      ForNear(i, 1, visit);
    else
      for (const int exit : exits) visit(exit, Length(Middle(start) - Middle(exit)) / kCell);
  }
  std::vector<int> cells;
  if (back[end] >= 0)
    for (int i = end; i >= 0; i = back[i]) cells.push_back(i);
  std::ranges::reverse(cells);
  return cells;
}

// Whether a vehicle can drive straight from the first to the last cell.
bool WayGrid::IsStraight(std::span<const int> cells, std::span<const Other> others) const {
  constexpr float kNearly = 0.3f;  // metres
  const MapSpot from = PlaceIn(cells.front()), way = PlaceIn(cells.back()) - from;
  const auto narrow = [this](int cell) { return At(cell) != nullptr; };
  if (std::ranges::none_of(cells, narrow)) return IsOpen(from, from + way, others);
  return std::ranges::all_of(cells, narrow) && std::ranges::all_of(cells, [&](int cell) {
           return Aside(PlaceIn(cell) - from, way) <= kNearly * Length(way);
         });
}

bool WayGrid::IsInLine(MapSpot at, const Passage& passage) {
  constexpr float kNearly = 1;  // metres
  return Aside(at - passage.place, passage.along) <= kNearly;
}

// The point where vehicles line up before a passage, or where they may turn after it, when their rear is out.
std::optional<MapSpot> WayGrid::LineUp(int from, int to) const {
  const Passage *leaves = At(from), *enters = At(to);
  if (bool(leaves) == bool(enters)) return {};
  const Passage& passage = leaves ? *leaves : *enters;
  const bool backwards = Dot(passage.along, PlaceIn(to) - PlaceIn(from)) < 0, ahead = leaves ? !backwards : backwards;
  if (!(ahead ? passage.roomAhead : passage.roomBehind)) return {};
  return passage.place + passage.along * (ahead ? kLineUp : -kLineUp);
}

std::vector<MapSpot> WayGrid::Find(MapSpot from, MapSpot to, std::span<const Other> others) const {
  const int start = Cell(from), end = FreeCellNear(Cell(to));
  const MapSpot goal = end == Cell(to) && !At(end) ? to : PlaceIn(end);
  if (start == end) return {from, goal};
  const std::vector<int> exits = Exits(from), found = Search(start, exits, end, others);
  if (found.empty()) return {};
  const std::span cells = std::span(found).subspan(exits.empty() ? 0 : 1);
  // Keep only the points where the path bends.
  std::vector<MapSpot> way{from};
  if (const Passage* mouth = At(start); mouth && mouth->outside && !IsInLine(from, *mouth))
    way.push_back(mouth->place + mouth->along * kLineUp);
  if (!exits.empty()) way.push_back(Middle(cells.front()));
  for (std::size_t i = 0; i + 1 < cells.size();) {
    std::size_t next = i + 1;
    while (next + 1 < cells.size() && IsStraight(cells.subspan(i, next + 2 - i), others)) ++next;
    const std::optional<MapSpot> line = LineUp(cells[i], cells[next]);
    if (way.size() > 1 && !At(cells[i]) &&
        IsSpared(way[way.size() - 2], way.back(), line.value_or(PlaceIn(cells[next])), others))
      way.pop_back();
    if (line) way.push_back(*line);
    way.push_back(PlaceIn(cells[i = next]));
  }
  way.back() = goal;
  return way;
}
