/*
 * Turns the lines of a map's description into scene nodes. AddThings picks a Builder method by the
 * kind of each line, and these methods end in Place for props or Grow for plants. Both also
 * register the object as an occluder and as taken ground. Wood and Thicket search for free ground
 * among what is already taken, so the order of lines matters: solid objects belong before the
 * woods that should avoid them. A line with a twin repeats the result of the preceding original on
 * the other side of the map. Finish hands the collected nodes to the map.
 */
#include "base/Format.h"
#include "engine/math/trig.h"
#include "tools/mapgen/plants.h"
#include "tools/mapgen/props.h"
#include "tools/modelling/picture.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <random>

// The objects on the land, line by line:
//
//   put cottage at=190,310 turn=90 [y=height]          # turn 0 faces north
//   row fence from=100,80 to=140,80 step=4 [gap=3]     # objects side by side, with their backs on the right, seen from
//                                                      # `from` to `to`. gap=n omits every nth. Several kinds alternate
//   block gablehouse townhouse at=139,113 size=28,35   # the same around a yard, with their backs to it
//   wood oak*3 birch at=70,80 radius=60 count=90       # kinds with their shares
//   tree oak at= 120,80 130,84
//   thicket at= 150,60 90,210                          # hides a vehicle; grows at the nearest place with enough room
//   wires points= 150,100 174,108                      # a pole at each point, and wires between them
namespace mapgen {
namespace {

using modelling::SourceLine;

// Holds the state that lasts over all lines: taken ground, running numbers and the last wood and
// thickets. It keeps references to the map, props and output, which must outlive it.
class Builder {
public:
  Builder(Map& map, Props& props, const modelling::Output& out)
      : map_(map), props_(props), out_(out), taken_(map.footprints) {
    // Areas to be kept clear count as taken here, but aren't added to the map's footprints.
    taken_.insert(taken_.end(), map.clear.begin(), map.clear.end());
  }

  void Put(const SourceLine& line) {
    const Prop& prop = PropOf(line, 0);
    const float turn = line.Number("turn", 0);
    // An object with an explicit height is exempt from the road check.
    const bool blocks = (prop.layer == kCover || prop.layer == kBreakableCover) && !line.Has("y");
    for (const Vec3 at : line.Points("at"))
      if (blocks && map_.ground.ToRoad({at.x, at.y}) < prop.radius * 0.6f) line.Fail("the object blocks a road");
    // Placing starts only after all points have passed the check. NAN stands for "no height given"
    // and makes Place use the ground.
    for (const Vec3 at : line.Points("at")) Place(prop, {at.x, at.y}, turn, line.Has("y") ? line.Number("y", 0) : NAN);
  }

  void Row(const SourceLine& line) {
    Line(line, line.Pair("from", {}), line.Pair("to", {}), line.Number("step", 4), 0);
  }

  // Houses around a yard. The rows in the north and south include the corners.
  void Block(const SourceLine& line) {
    const Vec2 at = line.Pair("at", {}), half = line.Pair("size", {28, 35}) * 0.5f;
    // With the default size, half is 14 by 17.5. The long rows then have 28 / 7 = 4 houses each,
    // and the sides have 14 / 7 = 2, since the corners belong to the long rows.
    const float step = line.Number("step", 7), deep = line.Number("deep", 10.5f);
    // only complete houses
    const auto whole = [step](float length) { return std::floor(length / step + 0.01f) * step; };
    // Houses are placed by their centres, so the rows run half a house's depth inside the outline.
    const Vec2 front = half - Vec2{1, 1} * (deep / 2);
    const float x = whole(half.x * 2) / 2, y = whole((half.y - deep) * 2) / 2;
    // Derived from the position, so that blocks with the same list of houses can start with
    // different ones. The coordinates' sum must not be negative, because it becomes an unsigned
    // index.
    const auto first = std::size_t(at.x + at.y);
    // The four rows run so that the yard is on their right, where Line puts the backs. Swapping
    // the ends of a row would turn its houses to face the yard.
    Line(line, at + Vec2{x, -front.y}, at + Vec2{-x, -front.y}, step, first);
    Line(line, at + Vec2{-x, front.y}, at + Vec2{x, front.y}, step, first + 2);
    // No room remains between the corners. Line places at least one object, even on a row without
    // length, so it must not be called.
    if (y <= 0) return;
    Line(line, at + Vec2{-front.x, -y}, at + Vec2{-front.x, y}, step, first + 5);
    Line(line, at + Vec2{front.x, y}, at + Vec2{front.x, -y}, step, first + 1);
  }

  void Wood(const SourceLine& line) {
    std::vector<const PlantKind*> kinds;
    for (const std::string& word : line.words) {
      const std::size_t star = word.find('*');
      // A share is made by repeating the pointer: "oak*3 birch" gives four entries, so three picks
      // in four are oak on average. A share that isn't a number counts as 0.
      kinds.insert(kinds.end(), star == word.npos ? 1 : std::size_t(std::atoi(word.c_str() + star + 1)),
                   &PlantOf(line, word.substr(0, star)));
    }
    if (kinds.empty()) line.Fail("of what plants?");
    const Vec2 at = line.Pair("at", {});
    const float radius = line.Number("radius", 30);
    int left = int(line.Number("count", 20));
    // This comes after the values have been read, because AddThings calls CheckAllRead on twin
    // lines as well.
    if (line.twin) return RepeatWood(*line.twin);
    wood_.clear();
    // The seed depends only on the line's own values, so the wood draws the same sequence in each
    // run, whatever other lines do. Adding or removing a draw in the loop changes all plants after
    // it.
    std::minstd_rand random(unsigned(at.x * 31 + at.y * 17 + radius));
    const auto chance = [&] { return float(random() % 10000) / 10000; };
    // The count is an upper limit: after 30 tries per plant the wood stays thinner, rather than
    // looping forever on crowded ground.
    for (int tries = left * 30; left > 0 && tries > 0; --tries) {
      // The square root spreads the plants evenly over the disc. Without it they would crowd in
      // the centre.
      const float angle = chance() * 6.2831853f, out = std::sqrt(chance()) * radius;
      const PlantKind& kind = *kinds[random() % kinds.size()];
      const Vec2 place = at + Vec2{trig::Sin(angle), trig::Cos(angle)} * out;
      if (!Free(place, kind.room)) continue;
      // Kept for RepeatWood, which needs the chosen kind, shape, turn and size.
      wood_.push_back(Looks(kind, place, random()));
      Grow(wood_.back());
      --left;
    }
  }

  void Tree(const SourceLine& line) {
    const PlantKind& kind = PlantOf(line, line.words.empty() ? "" : line.words[0]);
    // Single trees grow exactly where the line says, without asking Free. Their looks come from
    // the position, so they stay the same when other lines change.
    for (const Vec3 at : line.Points("at")) Grow(Looks(kind, {at.x, at.y}, unsigned(at.x * 7 + at.y * 13)));
  }

  void Thicket(const SourceLine& line) {
    const PlantKind& kind = PlantOf(line, "thicket");
    const auto points = line.Points("at");
    if (!line.twin) thickets_.clear();
    for (std::size_t i = 0; i < points.size(); ++i) {
      const Vec2 wanted{points[i].x, points[i].y};
      // A twin doesn't search again, but mirrors the place found for the point with the same
      // index, so both sides match. It therefore needs as many points, in the same order, as the
      // thicket line before it. HasRoom still checks the mirrored place.
      const std::optional<Vec2> place = line.twin ? line.twin->Place(thickets_[i]) : RoomNear(wanted);
      if (!place || !HasRoom(*place))
        line.Fail(Format("there is no room for a thicket near {0},{1}", wanted.x, wanted.y));
      if (!line.twin) thickets_.push_back(*place);
      const auto random = unsigned(wanted.x * 7 + wanted.y * 13);
      // The turn is one of 0, 90, 180 and 270 degrees.
      Grow({&kind, *place, int(random % unsigned(kind.shapes)), float(random % 4) * 90, 1});
    }
  }

  void Wires(const SourceLine& line) {
    const auto points = line.Points("points");
    if (points.size() < 2) line.Fail("wires need two poles or more");
    const auto at = [&](std::size_t i) { return Vec2{points[i].x, points[i].y}; };
    const PlantKind& pole = PlantOf(line, "pole");
    for (std::size_t i = 0; i < points.size(); ++i) {
      // A pole is aligned with the line from its previous to its next neighbour; an end pole uses
      // its only neighbour. For points 0,0 10,0 10,10 the middle pole has way 10,10 and turns by
      // 45 degrees.
      const Vec2 way = at(std::min(i + 1, points.size() - 1)) - at(i == 0 ? 0 : i - 1);
      // The reference points into plants_ and holds until the next Grow. Hang is harmless here,
      // because it adds to wires_ only.
      Json& node = Grow({&pole, at(i), 0, trig::Atan2(way.x, way.y) * 57.29578f, 1});
      Json& wires = node["components"]["ElectricWireObjDestroy"];
      // lastWires_ still names the span hung from the previous pole, so this must come before Hang
      // raises it. With three poles and fresh numbers, the middle one gets Wires1 on the left and
      // Wires2 on the right.
      if (i > 0) wires["LeftObj"] = "Wires" + std::to_string(lastWires_);
      if (i + 1 < points.size()) wires["RightObj"] = Hang(map_.ground.Point(at(i)), map_.ground.Point(at(i + 1)));
    }
  }

  void Finish() {
    // The arrays are moved out of the builder, so this may run only once, after the last line.
    // Empty groups get no node.
    for (const auto& [name, group] :
         {std::pair("Props", &props_nodes_), std::pair("Plants", &plants_), std::pair("Wires", &wires_)})
      if (!group->empty()) {
        Json node = Node(name, {});
        node["children"] = std::move(*group);
        map_.nodes.push_back(std::move(node));
      }
  }

private:
  const PlantKind& PlantOf(const SourceLine& line, const std::string& name) const {
    const PlantKind* kind = FindPlant(name);
    if (!kind) line.Fail("there is no plant \"" + name + "\"");
    // A snowy map accepts only plants that have a winter version, since Grow asks for the snow
    // path of whatever it gets.
    if (map_.look->snow && !kind->winter) line.Fail("\"" + name + "\" has no winter version");
    return *kind;
  }

  // `first`: index of the first kind.
  void Line(const SourceLine& line, Vec2 from, Vec2 to, float step, std::size_t first) {
    const Vec2 way = to - from;
    // The 90 degrees put the backs on the right: a row going north has angle 0, so its objects
    // turn by -90 and face west.
    const float turn = trig::Atan2(way.x, way.y) * 57.29578f - 90, height = line.Has("y") ? line.Number("y", 0) : NAN;
    // The step is only approximate, because the objects are spread evenly: 42 metres at step 4
    // give 10.5, rounded to 11 objects, 3.8 metres apart.
    const int gap = int(line.Number("gap", 0)), count = std::max(1, int(std::round(Length(way) / step)));
    // With gap = 3 the objects 2, 5 and 8 are left out. The index counts them all the same, so
    // neither positions nor the alternation of kinds shift. Each object stands in the middle of
    // its share of the row. Both ends must differ, as the direction is divided by its length.
    for (int i = 0; i < count; ++i)
      if (gap == 0 || i % gap != gap - 1)
        Place(PropOf(line, first + std::size_t(i)), from + way * ((float(i) + 0.5f) / float(count)), turn, height,
              way * (1 / Length(way)));
  }

  const Prop& PropOf(const SourceLine& line, std::size_t number) {
    if (line.words.empty()) line.Fail("which prop?");
    // The number wraps around the list of words, so kinds alternate however long the row is.
    return props_.Get(line.words[number % line.words.size()], line, {.snow = map_.look->snow, .night = map_.air.night});
  }

  bool Free(Vec2 at, float room) const {
    const Ground& ground = map_.ground;
    // Checks the border, roads, rivers and fields first; the slope and the other objects follow.
    if (!ground.Inside(at, 3) || ground.ToRoad(at) < 1.6f || ground.ToRiver(at) < 1.5f || ground.InField(at) > 0)
      return false;
    // A normal with y below 0.78 means a slope of more than about 39 degrees. Near a lake a plant
    // is still allowed if the bank is at least 0.6 above the water.
    if (ground.Normal(at).y < 0.78f || (ground.ToLake(at) < 2 && ground.Height(at) < ground.water + 0.6f)) return false;
    // The larger of the two radii counts, not their sum, so crowns may overlap while trunks keep
    // their distance.
    return std::ranges::none_of(taken_, [&](const Vec3& other) {  // z: radius of the other object
      return Length(Vec2{other.x, other.y} - at) < std::max(room, other.z);
    });
  }

  // Whether a vehicle can stand there in a thicket, beside roads and all that blocks its way.
  bool HasRoom(Vec2 at) const {
    constexpr float kHalf = 4.5f, kEdge = 22;  // metres
    const Ground& ground = map_.ground;
    // Stricter than Free: the slope may be about 18 degrees at most, paving is excluded, and the
    // radius of another object is added to the vehicle's own room.
    return ground.Inside(at, kEdge) && ground.ToRoad(at) > kHalf - 1 && ground.ToRiver(at) > kHalf &&
           ground.ToLake(at) > kHalf && ground.InField(at) <= 0 && ground.OnPaving(at) <= 0 &&
           ground.Normal(at).y > 0.95f && std::ranges::none_of(taken_, [&](const Vec3& other) {
             return Length(Vec2{other.x, other.y} - at) < other.z + kHalf - 1;
           });
  }

  std::optional<Vec2> RoomNear(Vec2 at) const {
    constexpr float kFarthest = 16, kStep = 1;  // metres
    // Searches ring by ring outwards, 16 directions on each, so the first hit is on the nearest
    // ring with room. The result is empty if nothing within 16 metres fits, and Thicket then
    // fails.
    for (float out = 0; out <= kFarthest; out += kStep)
      for (float angle = 0; angle < 6.28f; angle += 0.4f) {
        const Vec2 place = at + Vec2{trig::Sin(angle), trig::Cos(angle)} * out;
        if (HasRoom(place)) return place;
      }
    return {};
  }

  // Objects of a row are tilted with the ground, except for houses.
  void Place(const Prop& prop, Vec2 at, float turn, float height, Vec2 along = {}) {
    Vec3 place = map_.ground.Point(at);
    if (!std::isnan(height)) place.y = height;
    Json node{{"use", prop.path}, {"pos", modelling::Numbers(place)}};
    float lean = 0;
    // Only Line passes a direction, so objects from Put stay upright. Wide props and thin ones are
    // not tilted either.
    if (Length(along) > 0 && prop.radius < 4 && std::max(prop.half.x, prop.half.y) > 0.5f) {
      // Measures the ground two metres to either side, which needs a direction of length 1. A rise
      // of 1 over these 4 metres leans the object by 14 degrees.
      const float rise = map_.ground.Height(at + along * 2) - map_.ground.Height(at - along * 2);
      lean = trig::Atan2(rise, 4.0f) * 57.29578f;
    }
    node["rot"] = modelling::Numbers({0, turn, lean});
    // Numbers follow the order of placing, so inserting a line above shifts the IDs of all later
    // objects of this sort.
    if (prop.numbered) node["components"]["BunkerBroken"] = {{"mInstanceID", ++lastCover_}};
    if (prop.lamp) node["children"].push_back(LitGround(place, turn, ++lastLamp_));
    props_nodes_.push_back(std::move(node));
    // The same position and angles as in the node, or shadows would not match the object.
    map_.occluders.Add(*prop.mesh, engine::Compose(place, engine::FromEuler({0, turn, lean}), engine::kOne));
    // Plants keep an extra metre away, while the footprint below records the true radius.
    taken_.push_back({at.x, at.y, prop.radius + 1});
    map_.footprints.push_back({at.x, at.y, prop.radius});
    if (prop.layer == kCover && prop.radius > 3 && std::isnan(height))
      map_.spots.push_back({at, prop.half * 0.95f, turn, modelling::Rgb(map_.look->snow ? 0x8C6656 : 0xB06A4C)});
  }

  struct Plant {
    const PlantKind* kind;
    Vec2 at;
    int shape;
    float turn, size;
  };

  static Plant Looks(const PlantKind& kind, Vec2 at, unsigned random) {
    // Dividing by 7 and 11 before the remainder keeps shape, turn and size from following each
    // other. The size ranges from 0.82 to about 1.22.
    return {&kind, at, int(random % unsigned(kind.shapes)), float(random / 7 % 360),
            0.82f + 0.4f * float(random / 11 % 100) / 100};
  }

  // The same wood on the other side of the map, or one side would have more rocks to hide behind.
  void RepeatWood(const modelling::Twin& twin) {
    for (Plant plant : wood_) {
      plant.at = twin.Place(plant.at);
      plant.turn = twin.Heading(plant.turn);
      // The ground on the other side can differ, so each place is checked again and the copy may
      // have fewer plants.
      if (Free(plant.at, plant.kind->room)) Grow(plant);
    }
  }

  // The returned reference is valid only until the next plant is added, since the array may then
  // move its elements.
  Json& Grow(const Plant& plant) {
    const auto& [growing, at, shape, turn, size] = plant;
    const PlantKind& kind = *growing;
    const Vec3 place = map_.ground.Point(at);
    Json node{{"use", PlantPath(kind, shape, map_.look->snow)},
              {"pos", modelling::Numbers(place)},
              {"rot", {0, turn, 0}},
              {"scale", modelling::Numbers(engine::kOne * size)}};
    if (kind.falls) {
      // Only plants that can fall get an ID and an entry in map_.trees. Both follow the order of
      // growing.
      node["components"]["StaticDynamicMeshHolder"] = {{"ObjInstanceID", ++lastPlant_}};
      map_.trees.push_back(at);
    }
    plants_.push_back(std::move(node));
    modelling::Solid solid;
    kind.grow(solid, unsigned(shape), 1);  // the coarse model is good enough for a shadow
    map_.occluders.Add(*solid.Take(),
                       engine::Compose(place, engine::AngleAxis(turn, engine::kUp), engine::kOne * size));
    // A little less than the plant's own room, so a smaller kind may grow closer to it.
    taken_.push_back({at.x, at.y, kind.room * 0.8f});
    map_.spots.push_back({at, engine::Vec2{1, 1} * (kind.room * 0.45f), 0,
                          modelling::Rgb(kind.hides   ? 0x35502F
                                         : kind.falls ? 0x5B7349
                                                      : 0x9A958A),
                          true});
    return plants_.back();
  }

  // The lit ground around a lamp. It belongs to the lamp's node, and disappears with it.
  Json LitGround(Vec3 lamp, float turn, int number) {
    constexpr int kRings = 5, kSides = 14;
    constexpr float kReach = 8.5f, kAbove = 0.06f, kTile = 9;  // kTile: as for the terrain's textures
    // The mesh hangs below the lamp's node and takes over its turn. Turning the points back first
    // keeps them above the ground they were measured on.
    const engine::Quat back = engine::AngleAxis(-turn, engine::kUp);
    engine::Mesh mesh;
    for (int ring = 0; ring <= kRings; ++ring)
      for (int i = 0; i < kSides; ++i) {
        // The light fades with the square of left: full at the lamp, about 0.41 at three fifths of
        // the reach, and 0 at the rim, so no edge shows.
        const float out = float(ring) / kRings, angle = float(i) * 6.2831853f / kSides, left = 1 - out * out;
        const Vec2 at = Vec2{lamp.x, lamp.z} + Vec2{trig::Sin(angle), trig::Cos(angle)} * (out * kReach);
        // Each vertex follows the ground's height, raised a little so that the light doesn't
        // flicker against the terrain. Texture coordinates come from map positions, so the pattern
        // runs on evenly from lamp to lamp.
        mesh.vertices.push_back({back * (map_.ground.Point(at) + Vec3{0, kAbove, 0} - lamp),
                                 engine::kUp,
                                 {at.x / kTile, at.y / kTile},
                                 {},
                                 engine::PackColor({1, 0.78f, 0.47f, 0.62f * left * left})});
      }
    for (std::uint32_t ring = 0; ring < kRings; ++ring)
      for (std::uint32_t i = 0; i < kSides; ++i) {
        // The remainder joins the last side to the first. Ring 0 is a single point stored 14
        // times, so the innermost quads are in effect triangles.
        const std::uint32_t low = ring * kSides + i, next = ring * kSides + (i + 1) % kSides;
        AddQuad(mesh, low, low + kSides, next + kSides, next);
      }
    mesh.Finish();
    // The number must be unique within the map, or one lamp's mesh would overwrite another's.
    const std::string path = map_.folder + "/Lamps/" + std::to_string(number);
    out_.Mesh(path, mesh);
    Json node = Node("LitGround", {});
    node["layer"] = 0;
    node["components"]["MeshRenderer"] = {
        {"mesh", path}, {"materials", {"Maps/Ground/Lamplight"}}, {"casting", 0}, {"receivesShadow", false}};
    return node;
  }

  // Adds wires between two poles, given the positions of their feet. Returns the name of the wires' node.
  std::string Hang(Vec3 from, Vec3 to) {
    const std::string name = "Wires" + std::to_string(++lastWires_);
    // The node is turned so that its z axis points to the second pole, then stretched along z by
    // the distance. This relies on a model of length 1, and on poles that don't stand at the same
    // place.
    wires_.push_back({{"name", name},
                      {"use", "Maps/Plants/Wires"},
                      {"pos", modelling::Numbers(from)},
                      {"rot", modelling::Numbers(ToEuler(engine::LookRotation(to - from)))},
                      {"scale", {1, 1, Distance(from, to)}}});
    return name;
  }

  Map& map_;
  Props& props_;
  const modelling::Output& out_;
  Json props_nodes_ = Json::array(), plants_ = Json::array(), wires_ = Json::array();
  std::vector<Vec3> taken_;
  std::vector<Plant> wood_;            // the last one
  std::vector<Vec2> thickets_;         // of the last line
  int lastPlant_ = 0, lastCover_ = 0;  // IDs that the server knows
  int lastWires_ = 0, lastLamp_ = 0;
};

}  // namespace

void AddThings(Map& map, Props& props, const modelling::Output& out) {
  Builder builder(map, props, out);
  constexpr std::pair<std::string_view, void (Builder::*)(const SourceLine&)> kCommands[] = {
      {"put", &Builder::Put},   {"row", &Builder::Row},         {"block", &Builder::Block}, {"wood", &Builder::Wood},
      {"tree", &Builder::Tree}, {"thicket", &Builder::Thicket}, {"wires", &Builder::Wires}};
  for (const SourceLine& line : map.things) {
    const auto command = std::ranges::find(kCommands, line.kind, [](const auto& c) { return c.first; });
    // Lines of other kinds are passed over without an error, and CheckAllRead isn't called for
    // them.
    if (command == std::end(kCommands)) continue;
    (builder.*command->second)(line);
    line.CheckAllRead();
  }
  // Until this call the new props, plants and wires exist only in the builder.
  builder.Finish();
}

}  // namespace mapgen
