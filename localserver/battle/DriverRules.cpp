// Computer-controlled vehicles. The client that computes a vehicle asks where it may go. If it is our game, it only
// gets the goal, finds a way around obstacles, and drives there with a player's orders. For other games the server
// leads the vehicle along a path, which all clients follow. Its shots are checked like all others (WeaponRules.cpp).
#include "localserver/battle/Battle.h"
#include "localserver/battle/WeaponStats.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "rules/battle/WayGrid.h"

#include <cmath>
#include <map>
#include <memory>

namespace localserver {

using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_FRAME_SyncAction;

namespace {

// Frames between two goals of a vehicle: of one that our game drives, and of one that the server has to find a way for.
constexpr int kPause = Battle::kFramesPerSecond / 4, kPlans = Battle::kFramesPerSecond;

// Goals that a vehicle has asked for without getting ahead. After 20 seconds it is put back, as players can ask for it.
struct Tries {
  Place at;
  int since = 0, goals = 0;  // since: frame

  bool AreInVain(const Place& now, int frame) {
    constexpr float kAhead = 3;  // metres
    constexpr int kPatience = 20 * Battle::kFramesPerSecond, kGoals = 6;
    if (!goals || Distance(now, at) > kAhead) *this = {.at = now, .since = frame};
    return ++goals > kGoals && frame - since > kPatience;
  }
};

// An action that begins in this game frame, at this place.
template <class Action> Action Granted(const Seat& driven, int frame, const Place& place) {
  Action action;
  action.baseInfo.Make() = {.player_guid = std::int32_t(driven.id),
                            .lock_step_turnID = driven.battle.Frame() / Battle::kFramesPerTurn};
  auto& data = action.particulData.Make();
  data.predictGameTurn = frame;
  data.startPos.Make() = {.x = place.x, .y = place.y, .z = place.z};
  if constexpr (requires { data.startRot; }) data.startRot = HeadingOf(place);
  return action;
}

// Only the battle's rules drive it, and no base at all.
bool IsLedByRules(const Seat& driven) { return driven.vehicle.AIkismit == "stand"; }

void CheckGoal(const BattleMap& map, const TCM_AI_VEHICLE_PATH_MOVE& request) {
  if (request.posList.size() != 1) Battle::Refuse("not one goal");
  const auto& goal = request.posList.front();
  // Also refuses numbers that are none.
  const auto within = [](float value, float low, float high) { return value >= low && value <= high; };
  if (!within(goal.x, map.low.x, map.high.x) || !std::isfinite(goal.y) || !within(goal.z, map.low.z, map.high.z))
    Battle::Refuse("a goal off the map");
}

// A section without a time: our game finds the way there itself.
SCPathMoveAction GoalOf(const Seat& driven, int frame, const Place& goal) {
  auto path = Granted<SCPathMoveAction>(driven, frame, driven.place);
  auto& end = path.particulData.Make().initOpList.Make().oplist.emplace_back();
  end.DestPos.Make() = {.x = goal.x, .y = goal.y, .z = goal.z};
  end.bOver = true;
  return path;
}

SCPathMoveAction ActionOf(const Seat& driven, const VehiclePath& path) {
  auto action = Granted<SCPathMoveAction>(driven, path.begins, path.start.place);
  auto& data = action.particulData.Make();
  data.startVS = path.start.speed;
  data.initOpList.Make().oplist = path.ops;
  return action;
}

// Null if nothing is in the vehicle's way.
const WayGrid* WaysOf(const Seat& driven) {
  return VehicleTypeOf(driven) == ::EVehicleType::Vehicle_Helicopter ? nullptr : driven.battle.plan.map.ways.get();
}

}  // namespace

// ---- goals

void Battle::Drive(Seat& driven, const Place& goal) {
  Seat* computer = Find(driven.computer);
  if (!computer) return;
  if (computer->connection.steers && !driven.led) {
    if (!driven.paths.empty()) StopAt(driven, kForcedStop);  // another game has computed it until now
    return To(*computer, GoalOf(driven, frame_ + 1, goal));
  }
  if (driven.movement.Now().drives) StopAt(driven, kForcedStop);  // by another client's orders
  constexpr float kSame = 1;                                      // metres: games repeat their requests
  if (!driven.paths.empty() && Distance(driven.paths.back().End().place, goal) < kSame) return;
  const int begins = frame_ + kFramesPerTurn;
  Lead(driven, PathTo(goal, driven.vehicle, StateAt(driven, begins), begins, WaysOf(driven)));
}

void Battle::Halt(Seat& driven) {
  Seat* computer = Find(driven.computer);
  if (computer && computer->connection.steers)
    To(*computer, Granted<SCPathMoveStopAction>(driven, frame_ + 1, driven.place));
  else if (const int begins = frame_ + kFramesPerTurn; !driven.paths.empty())
    Lead(driven, PathToStop(driven.vehicle, StateAt(driven, begins), begins));
}

// ---- paths

VehiclePath::State Battle::StateAt(const Seat& driven, int frame) const {
  return driven.paths.empty() ? VehiclePath::State{driven.place} : driven.paths.back().At(frame);
}

// The path begins in a turn that isn't open yet, so that all clients begin in the same frame.
void Battle::Lead(Seat& driven, VehiclePath path) {
  Act(ActionOf(driven, path));
  driven.paths.push_back(std::move(path));
}

void Battle::EndPath(Seat& driven) {
  if (driven.paths.empty()) return;
  driven.paths.clear();
  Act(Granted<SCPathMoveStopAction>(driven, frame_ + kFramesPerTurn, driven.place));
}

void Battle::FollowPaths() {
  for (Seat& seat : seats_) {
    auto& paths = seat.paths;
    if (paths.empty()) continue;
    if (seat.dead) {  // wrecks follow no path
      paths.clear();
      continue;
    }
    if (!seat.computer) {  // the player is back
      StopAt(seat, kForcedStop);
      continue;
    }
    while (paths.size() > 1 && paths[1].begins <= frame_) paths.pop_front();
    if (paths.front().begins > frame_) continue;
    seat.place = paths.front().At(frame_).place;
    if (const WayGrid* ways = WaysOf(seat)) seat.place.y = ways->Height({seat.place.x, seat.place.z});
    seat.movement.Put();
    if (paths.size() == 1 && paths.front().IsOver(frame_)) paths.clear();
  }
}

// For players who join late.
void Battle::SendPaths(Seat& newcomer, const Seat& of) {
  for (const VehiclePath& path : of.paths) {
    if (path.begins > frame_) {
      To(newcomer, ActionOf(of, path));
      continue;
    }
    auto running = Granted<SCSnapshotPathMoveAction>(of, frame_, path.start.place);
    auto& data = running.particulData.Make();
    data.initOpList.Make().oplist = path.ops;
    data.tickedTime = (frame_ - path.begins) * kFrameMs;
    To(newcomer, running);
  }
}

}  // namespace localserver

using namespace localserver;

void DriverRules(Battle& battle) {
  const auto last = std::make_shared<std::map<std::uint32_t, int>>();  // frames of the last goals, by vehicle
  const auto tries = std::make_shared<std::map<std::uint32_t, Tries>>();
  battle.On([&battle, last, tries](Seat& from, const TCM_AI_VEHICLE_PATH_MOVE& request) {
    Seat& driven = from.Drives(request.remoteId);
    CheckGoal(battle.plan.map, request);
    if (IsLedByRules(driven)) return;
    const auto [before, first] = last->try_emplace(driven.id, battle.Frame());
    if (!battle.CanAct(driven) ||
        (!first && battle.Frame() - before->second < (from.connection.steers ? kPause : kPlans)))
      return;
    before->second = battle.Frame();
    if (Tries& vain = (*tries)[driven.id]; vain.AreInVain(driven.place, battle.Frame())) {
      vain = {};
      return battle.PutBack(driven);
    }
    battle.Drive(driven, PlaceOf(request.posList.front()));
  });
  battle.On([&battle](Seat& from, const TCM_AI_VEHICLE_STOP& request) {
    Seat& driven = from.Drives(request.remoteId);
    if (battle.CanAct(driven) && !IsLedByRules(driven)) battle.Halt(driven);
  });
}
