/*
 * Collects the lines of a map's description and turns them into heights. Land makes hills, rims,
 * valleys and levels, Shape adds roads and river beds to it, and Joined straightens the result
 * along the map's edge. Read has to see all lines before Build runs, once; Build fixes the heights
 * of the roads and then stores the terrain. From then on Height reads the stored terrain on the
 * map and calculates Shape around it, and the other methods measure distances to the shapes that
 * were read.
 */
#include "tools/mapgen/ground.h"

#include "tools/modelling/picture.h"

#include <algorithm>
#include <cmath>

namespace mapgen {
namespace {

using engine::Clamp;
using engine::Clamp01;
using engine::Lerp;
using modelling::Clouds;
using modelling::Smooth;

constexpr int kPeriod = 4096;  // the noise never repeats on a map
constexpr int kCells = 256;    // cells of the terrain along one edge
constexpr float kIce = 0.05f;  // metres above the water

}  // namespace

// ---- paths

Path::Path(const std::vector<Vec3>& points) {
  // Rounds the corners: the middle part of each line stays, the rest is bent (twice).
  std::vector<Vec2> line;
  for (const Vec3 p : points) line.push_back({p.x, p.y});
  // Each round replaces a corner by two points, a quarter of the way along the lines beside it:
  // (0,0), (100,0), (100,100) becomes (0,0), (75,0), (100,25), (100,100). Both ends stay, and a
  // path of two points stays straight.
  for (int round = 0; round < 2 && line.size() > 2; ++round) {
    std::vector<Vec2> softer{line.front()};
    for (std::size_t i = 0; i + 1 < line.size(); ++i) {
      if (i > 0) softer.push_back(line[i] * 0.75f + line[i + 1] * 0.25f);
      if (i + 2 < line.size()) softer.push_back(line[i] * 0.25f + line[i + 1] * 0.75f);
    }
    softer.push_back(line.back());
    line = std::move(softer);
  }
  points_ = std::move(line);
  // The lengths never decrease, which the binary search in At relies on.
  float length = 0;
  for (std::size_t i = 0; i < points_.size(); ++i) {
    if (i > 0) length += engine::Length(points_[i] - points_[i - 1]);
    lengths_.push_back(length);
  }
}

// Compares squared distances and takes the root once at the end. A path with fewer than two points
// returns 1e9 m, so it is never near anything.
Path::Nearest Path::To(Vec2 place) const {
  float nearest = 1e18f, along = 0;  // squared
  for (std::size_t i = 0; i + 1 < points_.size(); ++i) {
    const Vec2 way = points_[i + 1] - points_[i], to = place - points_[i];
    const float length = lengths_[i + 1] - lengths_[i];
    // The small number avoids a division by zero between two equal points; t is 0 there.
    const float t = Clamp01(Dot(to, way) / (length * length + 1e-9f));
    const Vec2 beside = to - way * t;
    if (const float distance = Dot(beside, beside); distance < nearest) {
      nearest = distance;
      along = lengths_[i] + length * t;
    }
  }
  return {std::sqrt(nearest), along};
}

// Finds the first point beyond `along` and goes back from it: with lengths of 0, 75 and 110, along
// = 90 lies 15/35 of the way from the second point to the third. Values before the start or after
// the end give the ends. Needs at least two points.
Vec2 Path::At(float along) const {
  const auto after = std::ranges::upper_bound(lengths_, along);
  const std::size_t i =
      std::size_t(Clamp<std::ptrdiff_t>(after - lengths_.begin(), 1, std::ptrdiff_t(points_.size()) - 1));
  const float t = Clamp01((along - lengths_[i - 1]) / std::max(lengths_[i] - lengths_[i - 1], 1e-6f));
  return points_[i - 1] + (points_[i] - points_[i - 1]) * t;
}

// Compares places 1 m before and after. At the ends, At stops at the last point, so the shorter
// way still gives a direction.
Vec2 Path::Direction(float along) const {
  const Vec2 way = At(along + 1) - At(along - 1);
  return way * (1 / std::max(engine::Length(way), 1e-6f));
}

// ---- reading

namespace {
Vec2 PlaceOf(const modelling::SourceLine& line) { return line.Pair("at", {}); }
}  // namespace

// Has to list the same kinds as Read, which takes any other kind for paving.
bool Ground::Knows(const modelling::SourceLine& line) {
  constexpr std::string_view kKinds[] = {"ground", "rim",  "hill",  "river",  "ford",
                                         "level",  "road", "field", "paving", "lake"};
  return std::ranges::count(kKinds, line.kind) > 0;
}

void Ground::Read(const modelling::SourceLine& line) {
  const auto number = [&](std::string_view name, float fallback) { return line.Number(name, fallback); };
  // A twin on any line counts for the whole map.
  if (line.twin) twin_ = line.twin;
  if (line.kind == "ground") {
    size = number("side", size);
    base_ = number("height", base_);
    rough_ = number("rough", rough_);
    roughSize_ = number("size", roughSize_);
  } else if (line.kind == "rim") {
    rimWidth_ = number("width", rimWidth_);
    rimHeight_ = number("height", rimHeight_);
  } else if (line.kind == "hill") {
    hills_.push_back({PlaceOf(line), number("radius", 50), number("height", 10), number("steep", 0)});
  } else if (line.kind == "river") {
    rivers_.push_back({Path(line.Points("points")), number("width", 14), number("deep", 2.5f), number("valley", 40)});
  } else if (line.kind == "ford") {
    fords_.push_back({PlaceOf(line), number("radius", 14)});
  } else if (line.kind == "level") {
    // Without a height, a level takes the base height read so far, so the ground line should come
    // first.
    levels_.push_back({PlaceOf(line), number("radius", 20), number("height", base_), number("soft", 20)});
  } else if (line.kind == "road") {
    roads_.push_back({Path(line.Points("points")), number("width", 5), {}});
  } else if (line.kind == "lake") {
    lakes_.push_back({PlaceOf(line), line.Pair("size", {100, 60}) * 0.5f, number("turn", 0)});
  } else {
    (line.kind == "field" ? fields_ : pavings_)
        .push_back({PlaceOf(line), line.Pair("size", {40, 30}) * 0.5f, number("turn", 0)});
  }
}

// ---- the land

// Random heights and shores. If a map repeats its hills on the other side, that side gets the same ones.
float Ground::Swells(Vec2 at, float width, float offset, int octaves, unsigned seed) const {
  constexpr float kSeam = 25;  // metres to both sides of the line between the halves of the map
  const auto here = [&](Vec2 place) {
    return Clouds(place.x / width + offset, place.y / width + offset, kPeriod, octaves, seed);
  };
  if (!twin_) return here(at);
  // Metres beyond the line between the halves: it runs from south to north if the map is mirrored,
  // otherwise diagonally. On a map of 400 m that isn't mirrored, (300,200) lies 71 m beyond it and
  // gets the repeated noise alone.
  const float beyond = twin_->mirrored ? at.x - size / 2 : (at.x + at.y - size) / std::sqrt(2.f);
  const float other = Smooth(-kSeam, kSeam, beyond);
  if (other <= 0) return here(at);
  const float repeated = here(twin_->Place(at));
  return other >= 1 ? repeated : Lerp(here(at), repeated, other);
}

// The order matters: hills and rims add up, then rivers and lakes pull the land down or up to the
// water, and levels come last, so that their height holds whatever lies below.
float Ground::Land(Vec2 at) const {
  float height = base_ + rough_ * (Swells(at, roughSize_, 700, 4, 3) - 0.5f) * 2;
  for (const Hill& hill : hills_) {
    // Changes the radius from place to place, by 0.75 to 1.25 for noise from 0 to 1, so that hills
    // aren't round.
    const float wobble = 0.75f + 0.5f * Swells(at, 26, 300, 2, 5);
    const float in = Clamp01(1 - engine::Length(at - hill.at) / (hill.radius * wobble));
    // Half-way to the middle, a gentle hill has half of its height; a steep one already has all of
    // it, from 45% inwards.
    const float soft = in * in * (3 - 2 * in);
    height += hill.height * Lerp(soft, Smooth(0, 0.45f, in), hill.steep);
  }
  // The land rises towards the edges of the map and beyond them.
  const float edge = std::min(std::min(at.x, size - at.x), std::min(at.y, size - at.y)),
              outside = std::max(0.0f, -edge);
  // 0 from rimWidth_ inwards, 1 at the edge and outside. It is squared below, so that the rise
  // starts gently.
  const float up = Clamp(1 - edge / rimWidth_, 0.0f, 1.0f);
  const float ridges = Swells(at, 110, 900, 4, 9);
  height += rimHeight_ * up * up * (0.35f + 1.3f * ridges) + outside * 0.16f * (ridges * 2.2f - 0.4f);

  for (const River& river : rivers_) {
    // Measured from the river's middle: with a width of 14 and a valley of 40, the valley's floor
    // reaches 10 m to each side and the land is unchanged from 40 m on. Shape digs the bed itself.
    const float away = river.path.To(at).distance;
    height =
        Lerp(water + 2.2f + rough_ * 0.2f, height, Smooth(river.width * 0.5f + 3, river.valley + outside * 0.3f, away));
  }
  height = Lerp(water + kIce, height, Smooth(0, 24, ToLake(at)));
  // Closes every valley, so that the end of the land can't be seen.
  height += 26 * Smooth(300, 520, outside) * (0.6f + 0.8f * ridges);
  for (const Level& level : levels_) {
    const float away = engine::Length(at - level.at);
    height = Lerp(level.height, height, Smooth(level.radius, level.radius + level.soft, away));
  }
  return height;
}

// Things on the map stand on the stored terrain, not on the formula behind it, so this needs Build
// first.
float Ground::Height(Vec2 at) const { return Inside(at) ? data_.Height(at.x / size, at.y / size) : Shape(at); }

float Ground::Shape(Vec2 at) const {
  float height = Land(at), toRoad = 1e9f;
  for (const Road& road : roads_) {
    const Path::Nearest near = road.path.To(at);
    toRoad = std::min(toRoad, near.distance - road.width * 0.5f);
    // The heights are empty until Build has filled them. `toRoad` is set before this, because the
    // river banks below need it for roads that are further away too.
    if (near.distance > road.width * 0.5f + 9 || road.heights.empty()) continue;
    const float step = near.along / Road::kStep;
    // Build samples past the end of a road, so i + 1 exists: 10 m of road have heights at 0, 4, 8
    // and 12 m, and along = 10 lies between the last two.
    const std::size_t i = std::min(std::size_t(step), road.heights.size() - 2);
    const float on = Lerp(road.heights[i], road.heights[i + 1], step - float(i));
    height = Lerp(on, height, Smooth(road.width * 0.5f + 0.5f, road.width * 0.5f + 9, near.distance));
  }
  for (const River& river : rivers_) {
    const float away = river.path.To(at).distance, half = river.width * 0.5f;
    const float shape = 0.85f + 0.3f * Swells(at, 9, 50, 2, 13);
    constexpr float kShallow = 0.45f;  // metres
    float deep = river.deep;
    for (const Ford& ford : fords_)
      deep = Lerp(std::min(kShallow, deep), deep, Smooth(ford.radius, ford.radius + 10, engine::Length(at - ford.at)));
    // Rises from 0 at 8 m before the shore to 1 at 4 m behind it; there the bed is as high as the
    // ice.
    const float ice = Smooth(8, -4, ToLake(at));  // where the river flows under the ice
    deep *= 1 - ice;
    // Full depth in the middle, a tenth of it at the sides: 2.5 m become 0.25 m.
    const float bed = water + kIce * ice - deep * (1 - Smooth(0.15f, 1, away / half / shape) * 0.9f);
    // High banks are as gentle as low ones, but steep at bridges.
    const float bank = Lerp(2.5f, 4 + 2.2f * std::max(0.0f, height - water), Smooth(1, 10, toRoad));
    // The minimum lets a river only cut into the land, never raise it.
    height = std::min(height, Lerp(bed, height, Smooth(half * shape, half * shape + bank, away)));
  }
  return height;
}

// On the edge, this is a straight line between the heights of Shape at multiples of kEdgeStep;
// within 10 m it turns into Shape. At 21 m along the edge, it takes 5/8 of the way from the height
// at 16 m to the one at 24 m.
float Ground::Joined(Vec2 at) const {
  const float height = Shape(at);
  const float x = std::min(at.x, size - at.x), z = std::min(at.y, size - at.y), soft = Smooth(0, 10, std::min(x, z));
  if (soft >= 1) return height;
  const bool alongZ = x < z;  // the nearest edge runs from south to north
  const float on = alongZ ? at.y : at.x, low = std::floor(on / kEdgeStep) * kEdgeStep;
  const auto edge = [&](float along) {
    return alongZ ? Shape({at.x < size / 2 ? 0 : size, along}) : Shape({along, at.y < size / 2 ? 0 : size});
  };
  return Lerp(Lerp(edge(low), edge(low + kEdgeStep), (on - low) / kEdgeStep), height, soft);
}

// Roads come first, since Joined reads their heights through Shape. They start from Land, so
// neither river beds nor other roads bend them.
void Ground::Build() {
  for (Road& road : roads_) {  // smooth slopes: each point gets the average height of its neighbours
    std::vector<float> raw;
    for (float along = 0; along < road.path.Length() + Road::kStep; along += Road::kStep)
      raw.push_back(Land(road.path.At(along)));
    constexpr int kReach = 4;
    for (int i = 0; i < int(raw.size()); ++i) {
      float sum = 0;
      // Averages nine raw heights, 32 m of road. Beyond the ends, the end counts again: the first
      // point goes five times into its own average.
      for (int j = i - kReach; j <= i + kReach; ++j) sum += raw[std::size_t(Clamp(j, 0, int(raw.size()) - 1))];
      road.heights.push_back(sum / (2 * kReach + 1));
    }
  }
  // One point more than cells, so that the terrain has points on both edges.
  data_.side = kCells + 1;
  data_.size = {size, full, size};
  data_.heights.resize(std::size_t(data_.side * data_.side));
  // Each task writes its own row and only reads the shapes, so the rows can run in parallel.
  modelling::InParallel(std::size_t(data_.side), [&](std::size_t z) {
    for (int x = 0; x < data_.side; ++x) {
      const Vec2 at{float(x) * size / kCells, float(z) * size / kCells};
      // Heights below 0 or above `full` are cut off here.
      data_.At(x, int(z)) = std::uint16_t(Clamp01(Joined(at) / full) * engine::TerrainData::kFull + 0.5f);
    }
  });
}

// A negative margin accepts places outside of the map as well.
bool Ground::Inside(Vec2 at, float margin) const {
  return at.x >= margin && at.y >= margin && at.x <= size - margin && at.y <= size - margin;
}

Vec3 Ground::Normal(Vec2 at) const { return data_.Normal(at.x / size, at.y / size); }

float Ground::ToRoad(Vec2 at) const {
  float nearest = 1e9f;
  for (const Road& road : roads_) nearest = std::min(nearest, road.path.To(at).distance - road.width * 0.5f);
  return nearest;
}

// Compares distances to the middle of the roads, unlike ToRoad, which subtracts their widths.
// Without roads, it is north.
Vec2 Ground::RoadWay(Vec2 at) const {
  float nearest = 1e9f;
  Vec2 way{0, 1};
  for (const Road& road : roads_)
    if (const Path::Nearest near = road.path.To(at); near.distance < nearest) {
      nearest = near.distance;
      way = road.path.Direction(near.along);
    }
  return way;
}

float Ground::ToRiver(Vec2 at) const {
  float nearest = 1e9f;
  for (const River& river : rivers_) nearest = std::min(nearest, river.path.To(at).distance - river.width * 0.5f);
  return nearest;
}

// Turns the place back into the field's own axes. Beyond a corner, it is the larger of the two
// distances, not the way to the corner.
float Field::Inwards(Vec2 place) const {
  const Vec3 local = engine::AngleAxis(-turn, engine::kUp) * Vec3{place.x - at.x, 0, place.y - at.y};
  return std::min(half.x - std::fabs(local.x), half.y - std::fabs(local.z));
}

float Ground::InField(Vec2 at) const {
  float in = 0;
  for (const Field& field : fields_) in = std::max(in, Smooth(0, 1.5f, field.Inwards(at)));
  return in;
}

float Ground::OnPaving(Vec2 at) const {
  float on = 0;
  for (const Field& paving : pavings_) on = std::max(on, Smooth(-0.5f, 0.5f, paving.Inwards(at)));
  return on;
}

// Approximate: the shore is an uneven ellipse, and the shorter half scales the result. With halves
// of 110 and 75 m and no bays, a place 22 m beyond the long end gives 0.2 * 75 = 15 m.
float Ground::ToLake(Vec2 at) const {
  float nearest = 1e9f;
  for (const Lake& lake : lakes_) {
    const Vec3 local = engine::AngleAxis(-lake.turn, engine::kUp) * Vec3{at.x - lake.at.x, 0, at.y - lake.at.y};
    const float bays = 0.88f + 0.24f * Swells(at, 34, 20, 2, 15);
    const float out = engine::Length(Vec2{local.x / lake.half.x, local.z / lake.half.y}) / bays;
    nearest = std::min(nearest, (out - 1) * std::min(lake.half.x, lake.half.y));
  }
  return nearest;
}

}  // namespace mapgen
