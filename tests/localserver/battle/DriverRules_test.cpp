/*
 * Lets the server drive a computer player in several modes and checks that clients see it in the
 * same place. A Watcher reads the messages that one client has received, builds the ways of the
 * vehicles from them alone, and tells where a vehicle is in a given frame. The test runs the
 * battle frame by frame, lets a Watcher for each of two clients read what is new, and compares the
 * result with the seat. The plan, the preparations and what happens each second come from the
 * mode.
 */
#include "battle/movement/PathActions.h"
#include "core/util/Geometry.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/localserver/battle/modes/Race.h"

#include <cmath>
#include <functional>
#include <map>
#include <optional>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_FRAME_SyncAction;

namespace {

constexpr float kClose = 0.1f;  // metres

// What a game sees that knows nothing but the protocol: each path takes over where the last one has led the vehicle.
class Watcher {
public:
  explicit Watcher(const TestBattle::Player& client) : client_(client) {}

  // Goes on after the last message that it has read, so the client's list may grow but mustn't be
  // cleared in between.
  void Read() {
    for (; read_ < client_.received.size(); ++read_) {
      const MessageObject& message = client_.received[read_];
      if (const auto path = message.Rec<SCPathMoveAction>())
        Begin(path->baseInfo->player_guid, *path->particulData);
      else if (const auto running = message.Rec<SCSnapshotPathMoveAction>())
        Join(running->baseInfo->player_guid, *running->particulData);
    }
  }
  // Where the vehicle is at the beginning of a game frame; nothing while no path leads it.
  std::optional<engine::Vec3> PlaceOf(int vehicle, int frame) const {
    const auto known = ways_.find(vehicle);
    if (known == ways_.end()) return {};
    // Searches from the newest way, since a path can be announced before it begins. With ways from
    // frames 100 and 130, frame 120 is still on the first. Past its end, a way leaves the vehicle
    // at its last point.
    for (auto way = known->second.rbegin(); way != known->second.rend(); ++way) {
      const float time = float(frame - way->begins) / Battle::kFramesPerSecond;
      if (time < 0) continue;
      return time > 0 ? way->path.GetPathMoveDestPos(std::min(time, way->path.TotalTime())) : way->from;
    }
    return {};
  }
  // Counts the paths that were announced, not those joined under way.
  int paths = 0;

private:
  struct Way {
    int begins;
    engine::Vec3 from;
    PathMove path;
  };

  void Begin(int vehicle, const SPathMoveData& data) {
    ++paths;
    CheckSections(data.initOpList->oplist);
    const engine::Vec3 from = GameUtil::ToGamePos(*data.startPos);
    // Asks for the place before the new way is added, or the new way would be compared with
    // itself.
    if (const auto before = PlaceOf(vehicle, data.predictGameTurn))
      EXPECT_LT(GameUtil::DistanceWithoutY(*before, from), kClose) << "vehicle " << vehicle << " jumps";
    ways_[vehicle].push_back({data.predictGameTurn, from, PathFrom(data.initOpList, from, data.startRot)});
  }
  void Join(int vehicle, const SSnapshotPathMoveData& data) {
    const engine::Vec3 from = GameUtil::ToGamePos(*data.startPos);
    // A snapshot shows a path that is already under way, so its beginning is moved back: if a
    // frame took 50 ms, 1000 ms would be 20 frames.
    ways_[vehicle].push_back({data.predictGameTurn - data.tickedTime / Battle::kFrameMs, from,
                              PathFrom(data.initOpList, from, data.startRot)});
  }
  // Each section takes the time that its way needs, and begins when the last one ends.
  static void CheckSections(const std::vector<SPathMoveOpData>& sections) {
    // The sum of the times so far: sections of 2 s and 3 s must start at 0 and 2.
    float time = 0;
    for (std::size_t i = 0; i < sections.size(); ++i) {
      EXPECT_EQ(sections[i].index, int(i));
      EXPECT_NEAR(sections[i].startTime, time, 0.001f);
      EXPECT_GT(sections[i].duringTime, 0);
      EXPECT_LT(sections[i].duringTime, 200);
      time += sections[i].duringTime;
    }
  }

  const TestBattle::Player& client_;
  std::size_t read_ = 0;
  std::map<int, std::vector<Way>> ways_;
};

// A way to play, and what the client does that computes the vehicle.
struct Played {
  const char* name;
  int players, targets, driven;  // driven: the computer player that is watched
  // Plans are made by a function because one of them needs the tables, which are then loaded when
  // the test runs and not while kModes is being set up.
  std::function<BattlePlan()> plan;
  std::function<void(TestBattle&)> begin, each;  // `each`: once a second
};
void PrintTo(const Played& played, std::ostream* out) { *out << played.name; }

const std::vector<Place> kRoad{{.x = 0}, {.x = 60, .z = 40}, {.x = 160, .z = 40}};

const Played kModes[] = {
    {"Normal", 2, 2, 3, [] { return BattlePlan{}; }, [](TestBattle& test) { test.Seat(3).vehicle.AIkismit = "attack"; },
     [second = 0](TestBattle& test) mutable {  // its enemies move
       TCM_AI_VEHICLE_PATH_MOVE request{.remoteId = 3};
       // The goal moves on by 0.4 radians a second, on a circle of radius 80 around (100, 100).
       // After the first second it is at about x 131 and z 174. So the paths have to change while
       // the vehicle drives.
       const float turn = float(++second) * 0.4f;
       request.posList.push_back({.x = 100 + 80 * std::sin(turn), .y = 1, .z = 100 + 80 * std::cos(turn)});
       test.Say(1, request);
     }},
    {"Race", 2, 1, 3, Race::Plan, [](TestBattle&) {}, [](TestBattle&) {}},
    {"Convoy", 2, 3, 5,
     [] {
       UseTables();
       return BattlePlan{
           .map = {.road = kRoad}, .mode = EBattleMode::EBattleModePVEEscort, .seconds = 300, .target = 5};
     },
     [](TestBattle& test) { test.Seat(5).place = kRoad[0]; },
     [](TestBattle& test) { test.Seat(1).place = test.Seat(5).place; }},  // somebody has to escort it
};

struct OtherGames : testing::TestWithParam<Played> {};

}  // namespace

TEST_P(OtherGames, SeeComputerPlayersDriveWhereTheServerHasThem) {
  const Played& mode = GetParam();
  TestBattle test(mode.players, mode.targets, mode.plan());
  test.steers = false;
  test.Begin();
  mode.begin(test);
  Watcher computes(test[1]), watches(test[2]);
  const Seat& driven = test.Seat(mode.driven);
  const Place from = driven.place;
  float far = 0;
  // Stops after a second with a failure, since a vehicle that is off its way would fail in frame
  // after frame.
  for (int second = 0; second < 30 && !HasFailure(); ++second) {
    mode.each(test);
    for (int frame = 0; frame < Battle::kFramesPerSecond; ++frame) {
      test.Run(1. / Battle::kFramesPerSecond);
      for (Watcher* watcher : {&computes, &watches}) {
        watcher->Read();
        if (const auto place = watcher->PlaceOf(mode.driven, test.battle->Frame()))
          EXPECT_LT(std::hypot(place->x - driven.place.x, place->z - driven.place.z), kClose);
      }
      far = std::max(far, Distance(from, driven.place));
    }
    for (const int id : {1, 2}) test.Say(id, CSNoAction{});
  }
  // A vehicle that stands still would pass every comparison, so it must have come more than 40 m
  // from its start.
  EXPECT_GT(far, 40);
  // Only from the second path on can a jump between two paths show.
  EXPECT_GT(watches.paths, 1);
  EXPECT_EQ(computes.paths, watches.paths);
}
INSTANTIATE_TEST_SUITE_P(, OtherGames, testing::ValuesIn(kModes), [](const auto& mode) { return mode.param.name; });
