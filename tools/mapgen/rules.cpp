#include "base/Format.h"
#include "engine/math/trig.h"
#include "tools/mapgen/map.h"
#include "tools/mapgen/props.h"

#include <algorithm>
#include <cmath>

// The rules of a map: its border, water that is too deep for tracks, spawn points and race gates.
//
//   border margin=14                    # metres from the edge that vehicles can't enter
//   spawn NAME at=200,190 range=6 turn=90
//   side A at=98,78 turn=50             # spawn points A1 to A12; the others are in front of the first one
//   convoy points= 172,104 …            # the road of convoys, from the first side's base. In defence missions, the
//                                       # target stands at the second point
//   guide NAME id=11 at=185,150 up=1    # a point of the tutorial's script; or angles=10,90
//   gate 3 at=222,46 [as=finish] [turn=90]   # of a race, across the road; 3_102: point 2 of branch 1 after gate 3
//   awards at=136,78 turn=180           # the stage for the best three of a race
//
// In battles, the sides start at the points A1, A2, … and B1, B2, …, and fight for those named Flag1, Flag2, … or
// Centre, or for their bases, BuildingA and BuildingB. In a melee, players start at M1, M2, …, in a race at R1, R2, ….
// The game's server, which reads no scenes, finds all of them in Points.tsv.
namespace mapgen {
namespace {

Json Wall(const std::string& name, Vec3 at, Vec3 size, float turn = 0) {
  Json node = Node(name, at, turn);
  node["components"]["BoxCollider"] = {{"size", modelling::Numbers(size)}};
  return node;
}

Json Group(const std::string& name, int layer, Json children) {
  Json node = Node(name, {});
  node["layer"] = layer;
  node["children"] = std::move(children);
  return node;
}

Json Border(const Ground& ground, float margin) {
  constexpr float kThick = 6, kHigh = 120;
  const float size = ground.size, middle = size / 2, out = margin - kThick / 2;
  return {Wall("West", {out, 30, middle}, {kThick, kHigh, size}),
          Wall("East", {size - out, 30, middle}, {kThick, kHigh, size}),
          Wall("South", {middle, 30, out}, {size, kHigh, kThick}),
          Wall("North", {middle, 30, size - out}, {size, kHigh, kThick})};
}

Json DeepWater(const Ground& ground) {
  constexpr float kStep = 6, kBottom = 4, kTop = 1.2f;  // metres below and above the water
  Json boxes = Json::array();
  for (const River& river : ground.Rivers())
    for (float along = 0; along < river.path.Length(); along += kStep) {
      const Vec2 at = river.path.At(along), way = river.path.Direction(along);
      if (!ground.Inside(at) || ground.Height(at) > ground.water - 1) continue;
      boxes.push_back(Wall("DeepWater", {at.x, ground.water + (kTop - kBottom) / 2, at.y},
                           {river.width * 0.8f, kTop + kBottom, kStep * 1.3f}, trig::Atan2(way.x, way.y) * 57.29578f));
    }
  return boxes;
}

// The ground for helicopters: without holes, and never below the water.
engine::Mesh SmoothGround(const Ground& ground) {
  constexpr int kSide = 33;
  engine::Mesh mesh;
  const float step = ground.size / (kSide - 1);
  for (int z = 0; z < kSide; ++z)
    for (int x = 0; x < kSide; ++x) {
      const Vec2 at{float(x) * step, float(z) * step};
      float height = ground.water;
      for (const float dx : {-0.5f, 0.0f, 0.5f})
        for (const float dz : {-0.5f, 0.0f, 0.5f}) height = std::max(height, ground.Height(at + Vec2{dx, dz} * step));
      mesh.vertices.emplace_back().position = {at.x, height, at.y};
    }
  for (std::uint32_t z = 0; z + 1 < kSide; ++z)
    for (std::uint32_t x = 0; x + 1 < kSide; ++x) {
      const std::uint32_t low = z * kSide + x;
      AddQuad(mesh, low, low + kSide, low + kSide + 1, low + 1);
    }
  mesh.Finish();
  return mesh;
}

std::string PointOf(const std::string& name, Vec3 at, float turn) {
  return Format("{0}\t{1}\t{2}\t{3}\t{4}\n", name, at.x, at.y, at.z, turn);
}

// Spawn points and other named positions: nodes of the scene for the game, lines for its server.
class Points {
public:
  explicit Points(Map& map) : map_(map) {}
  Json nodes = Json::array();
  std::string lines = "name\tx\ty\tz\theading\n";

  void Add(const std::string& name, Vec2 place, float turn, float range) {
    const Vec3 at = map_.ground.Point(place);
    if (!map_.start) map_.start = at;
    Json node = Node(name, at, turn);
    node["components"]["SpawnPoint"] = {{"SpawnPointName", name}, {"SpawnRange", range}};
    nodes.push_back(std::move(node));
    lines += PointOf(name, at, turn);
  }

  void Side(const modelling::SourceLine& line) {
    constexpr float kRoom = 6;
    constexpr Vec2 kPlaces[] = {// metres to the right and ahead
                                {0, 0},    {-19.5f, 14}, {-6.5f, 14}, {6.5f, 14}, {19.5f, 14}, {-26, 28},
                                {-13, 28}, {0, 28},      {13, 28},    {26, 28},   {-13, 0},    {13, 0}};
    if (line.words.size() != 1 || (line.words[0] != "A" && line.words[0] != "B")) line.Fail("the sides are A and B");
    const Vec2 first = line.Pair("at", {});
    const float turn = line.Number("turn", 0);
    int number = 0;
    for (const Vec2 place : kPlaces) {
      const Vec3 away = engine::AngleAxis(turn, engine::kUp) * Vec3{place.x, 0, place.y};
      const Vec2 at = first + Vec2{away.x, away.z};
      Add(line.words[0] + std::to_string(++number), at, turn, 1);
      map_.clear.push_back({at.x, at.y, kRoom});
    }
  }

  void Convoy(const modelling::SourceLine& line) {
    const auto road = line.Points("points");
    if (road.size() < 3) line.Fail("a convoy needs a longer road");
    for (std::size_t i = 0; i < road.size(); ++i) {
      const Vec3 way = i + 1 < road.size() ? road[i + 1] - road[i] : road[i] - road[i - 1];
      lines += PointOf("Road" + std::to_string(i + 1), map_.ground.Point({road[i].x, road[i].y}),
                       trig::Atan2(way.x, way.y) * 57.29578f);
    }
  }

private:
  Map& map_;
};

// The gates and stages of a race.
struct Course {
  Json points = Json::array(), stages = Json::array();

  void Show(Map& map, const Prop& prop, Vec3 at, float turn) const {
    map.nodes.push_back({{"use", prop.path}, {"pos", modelling::Numbers(at)}, {"rot", {0, turn, 0}}});
    map.occluders.Add(*prop.mesh, engine::Compose(at, engine::AngleAxis(turn, engine::kUp), engine::kOne));
    for (const float side : {-1.f, 1.f}) {  // the feet of the gate
      const Vec3 foot = at + engine::AngleAxis(turn, engine::kUp) * Vec3{side * prop.radius, 0, 0};
      map.footprints.push_back({foot.x, foot.z, 1});
    }
  }

  std::string Gate(Map& map, Props& props, const modelling::SourceLine& line) {
    constexpr Vec3 kSize{19, 16, 1.5f};  // size of the collider that vehicles must touch, also when they jump
    if (line.words.size() != 1) line.Fail("a gate has a number");
    const std::string& number = line.words[0];
    const std::string name = (number.find('_') == number.npos ? "CheckPoint_" : "Sub_") + number;
    const Vec3 at = map.ground.Point(line.Pair("at", {}));
    const Vec2 way = map.ground.RoadWay({at.x, at.z});
    const float turn = line.Number("turn", trig::Atan2(way.x, way.y) * 57.29578f);
    Show(map, props.Get(line.Text("as", "gate"), line), at, turn);
    props.Get("wrong_way", line);  // shown above players who drive in the wrong direction
    Json node = Wall(name, at, kSize, turn);
    node["layer"] = int(kCheckPoint);
    points.push_back(std::move(node));
    return PointOf(name, at, turn);
  }

  // The winner stands in the middle, on the highest step. Each vehicle's position is a child of its step.
  void Awards(const Map& map, Props& props, const modelling::SourceLine& line) {
    constexpr float kApart = 11.5f, kHigh[] = {3.2f, 2.2f, 1.4f}, kSide[] = {0, -1, 1};
    const float turn = line.Number("turn", 0);
    const Vec3 middle = map.ground.Point(line.Pair("at", {}));
    const Prop& step = props.Get("podium", line);
    for (int i = 0; i < 3; ++i) {
      const Vec3 at = middle + engine::AngleAxis(turn, engine::kUp) * Vec3{kSide[i] * kApart, kHigh[i], 0};
      Json node = Node("Stage" + std::to_string(i + 1), at, turn);
      Json shape = Node("Step", {});
      shape["use"] = step.path;
      node["children"] = {Node("Place", {}), shape};
      stages.push_back(std::move(node));
    }
  }
};

}  // namespace

void AddRules(Map& map, Props& props, const modelling::Output& out) {
  Points points(map);
  Course course;
  std::string guide = "id\tpos\n";
  for (const modelling::SourceLine& line : map.things) {
    if (line.kind == "border") {
      map.nodes.push_back(Group("Border", kBorder, Border(map.ground, line.Number("margin", 14))));
    } else if (line.kind == "spawn") {
      if (line.words.size() != 1) line.Fail("a spawn point has a name");
      if (line.words[0].starts_with("Flag"))  // created by the battle
        for (const char* part : {"flagpole", "flagcloth"}) props.Get(part, line);
      points.Add(line.words[0], line.Pair("at", {}), line.Number("turn", 0), line.Number("range", 10));
    } else if (line.kind == "side") {
      points.Side(line);
    } else if (line.kind == "convoy") {
      points.Convoy(line);
    } else if (line.kind == "guide") {
      const Vec2 angles = line.Pair("angles", {});
      const Vec3 at = line.Has("angles") ? Vec3{angles.x, angles.y, 0}
                                         : map.ground.Point(line.Pair("at", {})) + Vec3{0, line.Number("up", 0), 0};
      guide += Format("{0}\t{1}|{2}|{3}\n", int(line.Number("id", 0)), at.x, at.y, at.z);
    } else if (line.kind == "gate") {
      points.lines += course.Gate(map, props, line);
    } else if (line.kind == "awards") {
      course.Awards(map, props, line);
    } else {
      continue;
    }
    line.CheckAllRead();
  }
  if (!course.points.empty()) map.nodes.push_back(Group("CheckPoints", kCheckPoint, std::move(course.points)));
  if (!course.stages.empty()) map.nodes.push_back(Group("AwardStages", 0, std::move(course.stages)));
  out.Text(map.folder + "/Points.tsv", points.lines);
  out.Text(map.folder + "/StdArenaGuidePos.tsv", guide);
  map.nodes.push_back(Group("DeepWater", kNoGo, DeepWater(map.ground)));
  out.Mesh(map.folder + "/SmoothGround", SmoothGround(map.ground));
  Json air = Node("HelicopterGround", {});
  air["layer"] = int(kHelicopter);
  air["components"]["MeshCollider"] = {{"mesh", map.folder + "/SmoothGround"}};
  map.nodes.push_back(std::move(air));
  map.nodes.push_back(Group("SpawnPoints", 0, std::move(points.nodes)));
}

}  // namespace mapgen
