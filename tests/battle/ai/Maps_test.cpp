// Checks every map of data/maps: its roads and bridges are open to the widest vehicle, and no place is at the end of a
// long detour.
#include "base/Files.h"
#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/AIDriver.h"
#include "battle/movement/PathFinder.h"
#include "battle/nodegraph/SpawnPoint.h"
#include "battle/stage/RunMapStageEvent.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"
#include "engine/physics/query.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/battle/VehiclePath.h"
#include "localserver/battle/modes/Missions.h"
#include "scene/EnvorimentSetter.h"
#include "scene/SceneSubsystem.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/WholeGame.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <ostream>
#include <random>
#include <span>

using engine::Vec3;
using GameUtil::DistanceWithoutY;

namespace localserver {
void PrintTo(const BattleMap& map, std::ostream* out) { *out << map.scene; }  // in the names of tests
}  // namespace localserver

namespace {

// The roads, places and bridges in a map's file.
struct MapText {
  // Only three kinds of line are kept, chosen by how they begin; the rest of the file is skipped.
  // Each `at=` must hold at least one pair of numbers, because front() takes the first one.
  explicit MapText(const std::string& name) {
    ForEachPart(GameUtil::GetStringFromFile("data/maps/" + name + ".txt"), "\n", [this](std::string_view line) {
      if (line.starts_with("road ")) roads.push_back(Points(After(line, "points=")));
      if (line.starts_with("spawn ") && !IsSeat(line.substr(6))) places.push_back(Points(After(line, "at=")).front());
      if (!line.starts_with("put bridge ")) return;
      // The heading ends at the next blank or at the end of the line. A bridge without `turn=`
      // gets heading 0.
      const std::string_view turn = After(line, "turn=");
      bridges.emplace_back(Points(After(line, "at=")).front(),
                           ReadNumber<float>(turn.substr(0, turn.find(' '))).value_or(0));
    });
  }
  std::vector<std::vector<Vec3>> roads;
  std::vector<Vec3> places;
  std::vector<std::pair<Vec3, float>> bridges;  // positions and headings in degrees

private:
  // Whether this is the spawn point of a side's second or later vehicle. Only the first one is tested.
  static bool IsSeat(std::string_view name) {
    // The name still has the rest of the line behind it, so only its first two characters are
    // compared. "A1" and "B1" are kept as places, "A2" to "A9" are left out.
    return (name[0] == 'A' || name[0] == 'B' || name[0] == 'R') && name[1] >= '2' && name[1] <= '9';
  }
  static std::string_view After(std::string_view line, std::string_view word) {
    // A missing word gives an empty text, which Points() turns into an empty list and ReadNumber()
    // into the default of 0, so callers need no check of their own.
    const std::size_t at = line.find(word);
    return at == line.npos ? std::string_view() : line.substr(at + word.size());
  }
  static std::vector<Vec3> Points(std::string_view text) {
    std::vector<Vec3> points;
    // The text may run on into other settings of the line. After `at=`, "10,20 turn=90 size=3,4"
    // gives the single point (10, 0, 20): "turn=90" has no comma, and "size=3,4" has an equals
    // sign.
    ForEachPart(text, " ", [&](std::string_view point) {
      const std::size_t comma = point.find(',');
      if (comma == point.npos || point.find('=') != point.npos) return;
      points.push_back({ReadNumber<float>(point.substr(0, comma)).value_or(0), 0,
                        ReadNumber<float>(point.substr(comma + 1)).value_or(0)});
    });
    return points;
  }
};

// Measures along the ground, without heights. An empty way and a single point both have length 0,
// so a caller that limits the length from above must check separately that there is a way.
float LengthOf(const std::vector<Vec3>& way) {
  float length = 0;
  for (std::size_t i = 1; i < way.size(); ++i) length += DistanceWithoutY(way[i - 1], way[i]);
  return length;
}

std::vector<std::string> AllMaps() {
  std::vector<std::string> names;
  for (const auto& entry : std::filesystem::directory_iterator("data/maps"))
    if (entry.path().extension() == ".txt") names.push_back(entry.path().stem());
  // A directory is listed in no particular order; sorting keeps the order of the tests the same on
  // every machine.
  std::ranges::sort(names);
  return names;
}

// Whether vehicles can get there at all.
bool Holds(Vec3 at) {
  // Points at or within 20 m of an edge don't count. On a map from 0 to 300, (25, 150) is held,
  // while (20, 150) and (150, 290) are not.
  constexpr float kRim = 20;  // metres
  const Vec3 low = EnvorimentSetter::GetMapMin(), high = EnvorimentSetter::GetMapMax();
  return std::min(at.x - low.x, at.z - low.z) > kRim && std::min(high.x - at.x, high.z - at.z) > kRim;
}

std::vector<localserver::BattleMap> WithRoads() {
  std::vector<localserver::BattleMap> maps = localserver::BattleMaps::All();
  std::erase_if(maps, [](const localserver::BattleMap& map) { return !map.Plays(EBattleMode::EBattleModePVEEscort); });
  return maps;
}

// Keeps the maps where both sides have a place to start from. The tests of Sides rely on this when
// they take born[0].front() and born[1].front().
std::vector<localserver::BattleMap> WithSides() {
  std::vector<localserver::BattleMap> maps = localserver::BattleMaps::All();
  std::erase_if(maps, [](const localserver::BattleMap& map) { return map.born[0].empty() || map.born[1].empty(); });
  return maps;
}

// The places to which a behaviour drives, with their shares. {own} and {other} are the letters of the sides.
std::vector<std::pair<std::string, float>> PlacesOf(std::string graph, char own) {
  // Cuts out the text between `places=(` and the next bracket; a graph without such a list gives
  // no places. For side A, "{own}Hill 7000,{other}Hill 3000" becomes AHill with 0.7 and BHill with
  // 0.3, as shares are written in ten-thousandths.
  std::vector<std::pair<std::string, float>> places;
  constexpr std::string_view kList = "places=(";
  const std::size_t begin = graph.find(kList);
  if (begin == graph.npos) return places;
  graph = graph.substr(begin + kList.size(), graph.find(')', begin) - begin - kList.size());
  // Each placeholder shrinks to one letter. The loop ends because the letter that is put in can't
  // form the placeholder again.
  for (const auto& [word, letter] : {std::pair{"{own}", own}, std::pair{"{other}", own == 'A' ? 'B' : 'A'}})
    for (std::size_t at; (at = graph.find(word)) != graph.npos;) graph.replace(at, std::strlen(word), 1, letter);
  ForEachPart(graph, ",", [&places](std::string_view part) {
    const std::string_view place = Trimmed(part);
    const std::size_t blank = place.find(' ');
    places.emplace_back(place.substr(0, blank), ReadNumber<float>(place.substr(blank + 1)).value_or(0) / 10000);
  });
  return places;
}

// Removes the walls that shells break: some places are behind them.
void BreakWalls() {
  std::array<Ref<engine::Collider>, 500> walls;
  // The same vector is the centre and the half size of the box, so in x and z it reaches from 0 to
  // the far corner of the map. The height of 1000 takes in walls on any hill.
  const Vec3 half = EnvorimentSetter::GetMapMax() * 0.5f;
  const std::size_t count =
      engine::OverlapBox(half, {half.x, 1000, half.z}, {}, engine::Layers(GameActor::LAYER_BUNKER_BROKEN_BUFF), walls);
  for (std::size_t i = 0; i < count; ++i) walls[i]->Node().SetActive(false);
}

struct Maps : testing::TestWithParam<std::string> {};

}  // namespace

TEST_P(Maps, LeadEverywhereWithoutDetours) {
  WholeGame game([] { SceneSubsystem::AsyncSwitchScene(GetParam(), {}, true); });
  // The bounds of the map are zero until the scene is there. Holds() needs them, and the path
  // finder is made only after this wait.
  ASSERT_TRUE(game.StepUntil([] { return EnvorimentSetter::GetMapMax().x > 0; }));
  const PathFinder ways;
  const MapText map(GetParam());
  // The path may be `times` as long as the straight line, plus a detour around a house.
  const auto expectWay = [&ways](const char* what, Vec3 from, Vec3 to, float times) {
    constexpr float kHouse = 25;  // metres
    const std::vector<Vec3> way = ways.Find(from, to, {});
    const float straight = DistanceWithoutY(from, to), length = LengthOf(way);
    // The end of the way is checked too, since a way that stops 12 m or more before its goal
    // doesn't lead there. Without the check for an empty way, a missing path would pass the next
    // test with its length of 0.
    EXPECT_TRUE(!way.empty() && DistanceWithoutY(way.back(), to) < 12)
        << what << ": no path from " << from.x << "," << from.z << " to " << to.x << "," << to.z;
    // A road section of 40 m may take less than 40 * 1.25 + 25 = 75 m. Two places 100 m apart,
    // with a factor of 2, may take less than 225 m.
    EXPECT_LT(length, straight * times + kHouse)
        << what << ": from " << from.x << "," << from.z << " to " << to.x << "," << to.z;
  };
  // Sections are tested one by one, so a detour in one can't be hidden by the length of the whole
  // road. A section with an end in the rim of the map is left out.
  for (const auto& road : map.roads)
    for (std::size_t i = 1; i < road.size(); ++i)
      if (Holds(road[i - 1]) && Holds(road[i])) expectWay("road", road[i - 1], road[i], 1.25f);
  for (const auto& [middle, heading] : map.bridges) {
    // Starts 25 m before the middle and ends 25 m behind it. The straight way over the bridge is
    // 50 m, and 42 to 58 m are accepted: a blocked bridge gives either no way, with length 0, or a
    // longer one by another crossing.
    const Vec3 along = GameUtil::GetAngleVector(heading) * 25;
    const float length = LengthOf(ways.Find(middle - along, middle + along, {}));
    EXPECT_NEAR(length, 50, 8) << "over the bridge at " << middle.x << "," << middle.z;
  }
  // Each pair is tested once, in one direction: four places make six pairs.
  for (std::size_t i = 0; i < map.places.size(); ++i)
    for (std::size_t k = 0; k < i; ++k) {
      Vec3 from = map.places[k], to = map.places[i];
      if (!ways.IsFree(from)) std::swap(from, to);  // a flag can stand in a river, but no vehicle begins there
      expectWay("places", from, to, 2);
    }
}
INSTANTIATE_TEST_SUITE_P(All, Maps, testing::ValuesIn(AllMaps()), [](const auto& map) { return map.param; });

// Something on a map to which both sides drive: one place for each, or several with their shares.
struct Aims {
  std::string what;
  // The shares weigh the places in the average distance of a side. A single place has share 1.
  std::vector<std::pair<Vec3, float>> of[2];  // by side
};
// Must be called after the scene has loaded, because names from the graphs are looked up among its
// spawn points. A graph without a list of places still adds an entry; it has distance 0 for both
// sides and so passes the comparison.
std::vector<Aims> AimsOn(const localserver::BattleMap& map) {
  const auto at = [](const localserver::Place& place) { return Vec3{place.x, place.y, place.z}; };
  std::vector<Aims> all;
  const auto add = [&](const char* what, const localserver::Place& first, const localserver::Place& second) {
    all.push_back({what, {{{at(first), 1}}, {{at(second), 1}}}});
  };
  if (map.centre) add("the flag in the middle", *map.centre, *map.centre);
  if (const auto& buildings = map.buildings; buildings[0] && buildings[1]) {
    // The buildings change places in the second call, so the way to one's own building is compared
    // with the other side's way to its own, and attack with attack.
    add("the own building", *buildings[0], *buildings[1]);
    add("the enemy's building", *buildings[1], *buildings[0]);
  }
  for (const auto& entry : std::filesystem::directory_iterator("data/ai")) {
    const std::string graph = entry.path().stem(), text = GameUtil::GetStringFromFile(entry.path());
    if (entry.path().extension() != ".txt" || graph == "circle" || graph == "roam") continue;  // the last two: no sides
    Aims& aims = all.emplace_back(Aims{graph, {}});
    for (const int side : {0, 1})
      for (const auto& [name, share] : PlacesOf(text, side ? 'B' : 'A')) {
        const auto place = SpawnPointManager::GetSpawnPointByName(name, true);
        // An unknown name fails the test but doesn't stop it, so one run shows all the names that
        // are missing.
        EXPECT_TRUE(place) << name;
        if (place) aims.of[side].emplace_back(place->Node().Position(), share);
      }
  }
  return all;
}

// If one side has to drive further, it wins or loses more often.
struct Sides : testing::TestWithParam<localserver::BattleMap> {
  // Whether a line of the map's file is this word: `twice` and `mirrored` repeat one side on the other.
  static bool Says(std::string_view word) {
    const std::string text = GameUtil::GetStringFromFile("data/maps/" + GetParam().scene + ".txt");
    // The word must fill a whole line, with a line break on both sides. A longer line that
    // contains it doesn't count, and neither does the first line of the file.
    return text.find(Format("\n{0}\n", word)) != std::string::npos;
  }
  static bool AreSame() { return Says("twice") || Says("mirrored"); }
  // The same place for the other side.
  static Vec3 OnTheOtherSide(Vec3 place) {
    // The starting places of the sides fix the centre. With starts at (50, 40) and (250, 260), the
    // place (60, 70) turns into (240, 230), half a turn around (150, 150). On a mirrored map only
    // x changes, which gives (240, 70).
    const localserver::Place &first = GetParam().born[0].front(), &second = GetParam().born[1].front();
    return {first.x + second.x - place.x, place.y, Says("mirrored") ? place.z : first.z + second.z - place.z};
  }
};
TEST_P(Sides, DriveEquallyFar) {
  const localserver::BattleMap& map = GetParam();
  WholeGame game([&] { SceneSubsystem::AsyncSwitchScene(map.scene, {}, true); });
  ASSERT_TRUE(game.StepUntil([] { return EnvorimentSetter::GetMapMax().x > 0; }));
  // This has to come before the search for ways, or places behind such walls would have no way and
  // add 0 m to the distance of a side.
  BreakWalls();
  const PathFinder ways;
  for (const Aims& aims : AimsOn(map)) {
    float far[2] = {};
    for (const int side : {0, 1})
      for (const auto& [place, share] : aims.of[side]) {
        const localserver::Place& born = map.born[side].front();
        // Adds up the average way of a side. Shares of 0.7 and 0.3 with ways of 200 m and 300 m
        // give 140 + 90 = 230 m; the other side may then differ by 6 percent, or 13.8 m.
        far[side] += share * LengthOf(ways.Find({born.x, born.y, born.z}, place, {}));
      }
    EXPECT_LE(std::abs(far[0] - far[1]), 0.06f * far[0]) << aims.what << ": " << far[0] << " and " << far[1] << " m";
    // Equal distances are required on all these maps, but places that match one by one only where
    // one half repeats the other.
    if (!AreSame()) continue;
    constexpr float kNear = 17;  // metres
    for (const auto& [place, share] : aims.of[0])
      EXPECT_TRUE(std::ranges::any_of(aims.of[1],
                                      [&](const auto& other) {
                                        // Shares can be compared exactly: both sides read them
                                        // from the same text, so equal numbers give equal floats.
                                        return other.second == share &&
                                               DistanceWithoutY(other.first, OnTheOtherSide(place)) < kNear;
                                      }))
          << aims.what << ": the second side has no place like " << place.x << "," << place.z;
  }
  // In a gate, a building would be behind walls, and in the way of its own side.
  constexpr float kRoom = 4;  // metres
  for (const auto& building : map.buildings)
    if (building) {
      // RoomAlong() gets a way of only one point, so its first value is the room around the
      // building.
      EXPECT_GT(ways.RoomAlong(std::array{Vec3{building->x, building->y, building->z}}).front(), kRoom)
          << "around the building at " << building->x << "," << building->z;
    }
}
TEST_P(Sides, FightOnTheSameGround) {
  // Where the halves are built differently, there is nothing to compare and the test passes at
  // once.
  if (!AreSame()) return;
  WholeGame game([] { SceneSubsystem::AsyncSwitchScene(GetParam().scene, {}, true); });
  ASSERT_TRUE(game.StepUntil([] { return EnvorimentSetter::GetMapMax().x > 0; }));
  constexpr float kStep = 20, kSky = 200;  // metres
  // Looks for the ground from 200 m up. If none is found, the test fails here, and the 0 that is
  // returned only lets the loop go on.
  const auto height = [](Vec3 at) {
    float ground = 0;
    EXPECT_TRUE(GameActor::SampleTerrainHeight({at.x, kSky, at.z}, ground, 0, false, false));
    return ground;
  };
  const Vec3 end = EnvorimentSetter::GetMapMax();
  // Compares heights on a grid of 20 m that stays 20 m away from the edges. On a map of 300 m, x
  // and z run from 20 to 280, 14 values each. Heights may differ by 1 m.
  for (float x = kStep; x <= end.x - kStep; x += kStep)
    for (float z = kStep; z <= end.z - kStep; z += kStep)
      EXPECT_NEAR(height({x, 0, z}), height(OnTheOtherSide({x, 0, z})), 1) << "at " << x << "," << z;
}
TEST_P(Sides, HideInThickets) {
  // Unlike the other tests of Sides, this one needs vehicles, so it enters the battle itself and
  // waits until the arena is ready, not just the scene.
  WholeGame game([] { RunMapStageEvent::Enter(GetParam().scene); });
  ASSERT_TRUE(game.StepUntil([] { return GameArenaManager::Manager() && GameArenaManager::Manager()->IsGameReady(); }));
  std::array<Ref<engine::Collider>, 64> found;
  const Vec3 half = EnvorimentSetter::GetMapMax() * 0.5f;
  const std::size_t count =
      engine::OverlapBox(half, {half.x, 1000, half.z}, {}, engine::Layers(GameActor::LAYER_GRASS), found);
  EXPECT_GE(count, 12u);
  const auto at = [&found](std::size_t i) { return found[i]->Node().Position(); };
  const auto& [first, second] = GetParam().born;
  for (std::size_t i = 0; i < count; ++i) {
    // Thickets of the same kind belong to each side, also where the halves differ otherwise.
    const Vec3 other = OnTheOtherSide(at(i));
    // The thicket opposite may be up to 3 m off. This holds on all maps with sides, without asking
    // AreSame(); where the file doesn't say `mirrored`, the opposite place is found by half a
    // turn.
    EXPECT_TRUE(
        std::ranges::any_of(std::span(found).first(count),
                            [&](const auto& one) { return DistanceWithoutY(one->Node().Position(), other) < 3; }))
        << at(i).x << "," << at(i).z;
    for (const auto* born : {&first, &second})
      EXPECT_GT(DistanceWithoutY(at(i), {born->front().x, 0, born->front().z}), 20);
  }
  GameArenaManager& arena = *GameArenaManager::Manager();
  // Every fifth thicket gets a vehicle: thickets 0, 5 and 10 get numbers 101, 106 and 111. The
  // loop that checks them must use the same step and the same numbers.
  for (std::size_t i = 0; i < count; i += 5) {
    const int id = 101 + int(i);
    // The callback keeps its own copy of the position, so it doesn't matter how far the loop has
    // come when the vehicle is ready.
    arena.CreateRemoteVehicle(
        {.VehicleID = id, .StdVehicleID = 110024, .ResFinishedCallback = [place = at(i)](Ref<VehicleBase> made) {
           made->SetLogicPosition(place);
         }});
    arena.GetVehicle(id)->ArenaCamp = 1;
  }
  for (int i = 0; i < 60; ++i) game.Step();
  for (std::size_t i = 0; i < count; i += 5) {
    const auto vehicle = arena.GetVehicle(101 + int(i));
    // A vehicle less than 20 m from the player's need not be hidden, so the flag is required only
    // further away.
    const bool near = DistanceWithoutY(vehicle->GetPosition(), arena.GetLocalVehicle()->GetPosition()) < 20;
    EXPECT_TRUE(near || vehicle->HideInGrassViewFlag) << at(i).x << "," << at(i).z;
  }
}
INSTANTIATE_TEST_SUITE_P(All, Sides, testing::ValuesIn(WithSides()), [](const auto& map) { return map.param.scene; });

// Other games follow the server's paths without looking where they lead.
struct ServerPaths : testing::TestWithParam<localserver::BattleMap> {};
TEST_P(ServerPaths, LeadAroundWhatVehiclesCannotCross) {
  constexpr Vec3 kHull{1.6f, 1, 2.6f};   // half the size of a tank
  constexpr float kMiddle = 1.8f;        // metres from the ground
  constexpr float kScratches = 0.0005f;  // share of the way: some rocks stand between two cells on a slope
  constexpr int kPaths = 150, kSecond = 20;
  const localserver::BattleMap& map = GetParam();
  ASSERT_TRUE(map.ways);
  WholeGame game([&] { SceneSubsystem::AsyncSwitchScene(map.scene, {}, true); });
  ASSERT_TRUE(game.StepUntil([] { return EnvorimentSetter::GetMapMax().x > 0; }));
  // The seed is fixed and this generator gives the same numbers everywhere, so a failure can be
  // repeated with the same goals.
  std::minstd_rand random(5);
  const auto any = [&random](float low, float high) { return low + (high - low) * float(random() % 1000) / 1000; };
  const Vec3 low = EnvorimentSetter::GetMapMin(), high = EnvorimentSetter::GetMapMax();
  // Starts at the first place of the map's grid, or where the first side starts if the map has
  // none. Each later path begins where the one before was left.
  localserver::VehiclePath::State now{.place = map.grid.empty() ? map.born[0].front() : map.grid.front()};
  float driven = 0, touched = 0;  // metres
  std::string where;
  for (int i = 0; i < kPaths; ++i) {
    const localserver::Place goal{.x = any(low.x, high.x), .z = any(low.z, high.z)};
    const localserver::VehiclePath path = PathTo(goal, {.StdVehicleID = 110024}, now, 0, map.ways.get());
    Vec3 from{now.place.x, 0, now.place.z};
    for (const auto& section : path.ops) {
      // Both ends have height 0, so the length and the direction are level; the height of the
      // ground is filled in for each metre below.
      const Vec3 to{section.DestPos->x, 0, section.DestPos->z}, way = to - from;
      const float length = Length(way);
      // Tests one position per metre. A section of length 0 isn't entered, so the division by its
      // length is never by zero.
      for (float far = 0; far < length; ++far) {
        Vec3 at = from + way * (far / length);
        GameActor::SampleTerrainHeight({at.x, 200, at.z}, at.y, 0, true, false);
        std::array<Ref<engine::Collider>, 1> found;
        // One collider is enough, as only a touch and a name for the message are needed. The box
        // reaches from 0.8 to 2.8 m above the ground, so lower things don't count as obstacles.
        if (engine::OverlapBox(at + engine::kUp * kMiddle, kHull,
                               engine::AngleAxis(GameUtil::GetVectorAngle(way), engine::kUp), PathFinder::kObstacles,
                               found)) {
          ++touched;
          where += Format("{0} at {1},{2}; ", found[0]->Node().name, at.x, at.z);
        }
      }
      driven += length;
      from = to;
    }
    // Sometimes it gets a new goal on its way.
    now = random() % 2 || path.ops.empty() ? path.End() : path.At(int(any(0, path.ops.back().startTime)) * kSecond);
  }
  // The trips must average more than 50 m, or hardly any ground would have been tested. In 10000
  // m, fewer than 5 touches are allowed.
  EXPECT_GT(driven, kPaths * 50);
  EXPECT_LT(touched, driven * kScratches) << where;
}
INSTANTIATE_TEST_SUITE_P(All, ServerPaths, testing::ValuesIn(localserver::BattleMaps::All()),
                         [](const auto& map) { return map.param.scene; });

// The widest vehicle drives before a convoy's truck, since it is faster.
TEST(Trucks, DriveTheirRoadToItsEnd) {
  constexpr int kTruck = 110043, kWidest = 110029;
  for (const localserver::BattleMap& map : localserver::BattleMaps::All()) {
    if (map.road.empty()) continue;
    SCOPED_TRACE(map.scene);
    WholeGame game([&] { RunMapStageEvent::Enter(map.scene); });
    ASSERT_TRUE(
        game.StepUntil([] { return GameArenaManager::Manager() && GameArenaManager::Manager()->IsGameReady(); }));
    std::vector<Vec3> road;
    for (const auto& place : map.road) road.push_back({place.x, place.y, place.z});
    struct Driver {
      int kind;
      // Begins at 1, as the vehicles start at point 0. When it equals the size of the road, the
      // vehicle has arrived.
      std::size_t next;  // next point of the road
      Ref<VehicleBase> vehicle = {};
      float aside = 0;  // largest distance from the road, metres
    } drivers[] = {{kWidest, 1}, {kTruck, 1}};
    std::vector<int> ids;
    for (Driver& driver : drivers) {
      const int id = 101 + int(ids.size());
      // The first vehicle stands on the first point, the second 15 m behind it in line with the
      // first section. If the road goes from (0, 0) to (100, 0), the truck starts at (-15, 0).
      const Vec3 at = road[0] + Normalize(road[0] - road[1]) * (15.f * float(ids.size()));
      GameArenaManager::Manager()->CreateRemoteVehicle(
          {.VehicleID = id, .StdVehicleID = driver.kind, .ResFinishedCallback = [at](Ref<VehicleBase> made) {
             made->SetLogicPosition(at);
           }});
      driver.vehicle = GameArenaManager::Manager()->GetVehicle(id);
      ids.push_back(id);
    }
    LockStepManager::Instance().RegistCollideAI(ids);
    for (int i = 0; i < 30; ++i) game.Step();

    // Allows the time that the truck needs at half its speed: 600 m at 10 m/s may take 120 s. A
    // vehicle that is stuck ends the loop this way.
    const double limit = Clock::Now() + LengthOf(road) / (GetMetaData<StdVehicle>(kTruck)->move_speed / 2);
    const auto driving = [&road](const Driver& driver) { return driver.next < road.size(); };
    while (std::ranges::any_of(drivers, driving) && Clock::Now() < limit) {
      for (Driver& driver : drivers) {
        if (!driving(driver)) continue;
        const Vec3 at = driver.vehicle->Logic().position, from = road[driver.next - 1], to = road[driver.next];
        // Finds the nearest point of the current section. The clamp keeps it between the two ends,
        // so a vehicle that is still behind the start is measured from the start itself.
        const Vec3 way = GameUtil::Flat(to - from),
                   passed = way * engine::Clamp01(Dot(GameUtil::Flat(at - from), way) / LengthSquared(way));
        driver.aside = std::max(driver.aside, DistanceWithoutY(from + passed, at));
        const bool there = DistanceWithoutY(at, to) < 12;
        if (there) ++driver.next;
        // Orders are given only when a point is reached or the vehicle has stopped, not in each
        // step. After the last point driving() is false, which also keeps the index within the
        // road.
        if (driving(driver) && (there || !AIDriver::IsDriving(*driver.vehicle)))
          AIDriver::DriveTo(*driver.vehicle, road[driver.next]);
      }
      game.Step(1 / 20.);
    }
    for (const Driver& driver : drivers) {
      EXPECT_EQ(driver.next, road.size()) << driver.kind << " stands at " << driver.vehicle->Logic().position.x << ","
                                          << driver.vehicle->Logic().position.z;
      EXPECT_LT(driver.aside, 20) << driver.kind;
    }
  }
}

// The player stays near the truck, whatever the computer teammates do. Enemies are destroyed as soon as they appear.
struct Convoys : testing::TestWithParam<localserver::BattleMap> {
  static std::string Escort(const localserver::BattleMap& map);  // returns where it stopped; empty if it has arrived
};

std::string Convoys::Escort(const localserver::BattleMap& map) {
  LobbyRig rig;
  rig.Login("Ann");
  localserver::BattlePlan plan{.map = map, .matchMode = EMatchMode::EMatchModePVEEscort};
  plan.seats.push_back({.role = rig.Player().Uid(), .vehicle = localserver::VehicleOf(110024)});
  // The plan must be complete, with its mission and its callback, before Start() takes it over by
  // move.
  MakeMission(rig.World().lobby, plan, 3);
  std::optional<localserver::BattleResult> result;
  plan.ended = [&](localserver::BattleResult& ended) { result = ended; };
  localserver::Fights& fights = rig.World().lobby.Part<localserver::Fights>();
  fights.Start(std::move(plan));
  std::vector<localserver::Place> trail;
  std::string stands;
  while (!result) {
    // Looked up again in each pass, so no pointer to the battle is kept over rig.Step().
    localserver::Battle* battle = fights.battles.Of(rig.Player().Uid());
    if (!battle) return "there is no battle";
    for (localserver::Seat& seat : battle->Seats())
      if (battle->Fighting() && seat.camp == 1 && !seat.dead) battle->Kill(seat, battle->Need(battle->plan.target));
    localserver::Seat &player = *battle->SeatOf(rig.Player().Uid()), &truck = battle->Need(battle->plan.target);
    battle->quit = {};  // or the player would be removed for doing nothing
    // On the truck's path, but not so near that they block each other. The truck waits if no player is near.
    constexpr float kNear = 30, kClear = 15;  // m
    // Records a point whenever the truck is more than 5 m from the last one. The player is later
    // put on these points, which the truck has already driven over.
    if (trail.empty() || localserver::Distance(trail.back(), truck.place) > 5) trail.push_back(truck.place);
    if (const float far = localserver::Distance(player.place, truck.place); far > kNear) {
      const auto clear = [&](const localserver::Place& at) { return localserver::Distance(at, truck.place) > kClear; };
      // Searches from the newest point backwards for the first one more than 15 m from the truck.
      const auto behind = std::find_if(trail.rbegin(), trail.rend(), clear);
      localserver::Place at = truck.place;
      // While the trail is too short, the player is put on the straight line to the truck, 15 m
      // from it. From 60 m away, the offset shrinks to 15 / 60, a quarter. The distance is above
      // 30 here, so it can't be zero.
      at.x += (player.place.x - at.x) * kClear / far;
      at.z += (player.place.z - at.z) * kClear / far;
      battle->MoveTo(player, behind == trail.rend() ? at : *behind);
    }
    // Written before the step, since the battle may end in it; the message then tells the last
    // known places.
    stands = Format("the truck at {0},{1}, its guard at {2},{3}", truck.place.x, truck.place.z, player.place.x,
                    player.place.z);
    rig.Step(1);
  }
  return result->winner == 0 ? "" : Format("after {0} s: {1}", result->seconds, stands);
}

TEST_P(Convoys, ArriveWithTheirGuard) {
  // One arrival isn't enough: three battles, each in a new rig, must all be won.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(Escort(GetParam()), "");
}
INSTANTIATE_TEST_SUITE_P(All, Convoys, testing::ValuesIn(WithRoads()), [](const auto& map) { return map.param.scene; });
