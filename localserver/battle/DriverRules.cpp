// Computer-controlled vehicles. The client that computes a vehicle asks where it may go, is the only one to get the
// answer, and drives there with a player's orders. Its shots are checked like all others (WeaponRules.cpp).
#include "localserver/battle/Battle.h"
#include "protocol/PROTO_FRAME_SyncAction.h"

#include <cmath>
#include <map>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_FRAME_SyncAction;

namespace {

constexpr int kPause = Battle::kFramesPerSecond / 4;  // frames between two goals of a vehicle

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

template <class Action> Action Granted(const Battle& battle, const Seat& driven) {
  Action action;
  action.baseInfo.Make() = {.player_guid = std::int32_t(driven.id),
                            .lock_step_turnID = battle.Frame() / Battle::kFramesPerTurn};
  auto& data = action.particulData.Make();
  data.predictGameTurn = battle.Frame() + 1;
  data.startPos.Make() = {.x = driven.place.x, .y = driven.place.y, .z = driven.place.z};
  return action;
}

void CheckGoal(const BattleMap& map, const TCM_AI_VEHICLE_PATH_MOVE& request) {
  if (request.posList.size() != 1) Battle::Refuse("not one goal");
  const auto& goal = request.posList.front();
  // Also refuses numbers that are none.
  const auto within = [](float value, float low, float high) { return value >= low && value <= high; };
  if (!within(goal.x, map.low.x, map.high.x) || !std::isfinite(goal.y) || !within(goal.z, map.low.z, map.high.z))
    Battle::Refuse("a goal off the map");
}

SCPathMoveAction WayTo(const Battle& battle, const Seat& driven, const SVector3& goal) {
  auto path = Granted<SCPathMoveAction>(battle, driven);
  auto& data = path.particulData.Make();
  data.startRot = driven.place.heading;
  auto& end = data.initOpList.Make().oplist.emplace_back();
  end.DestPos.Make() = goal;
  end.bOver = true;
  return path;
}

}  // namespace

void Battle::Drive(Seat& driven, const Place& goal) {
  if (Seat* computer = Find(driven.computer))
    To(*computer, WayTo(*this, driven, {.x = goal.x, .y = goal.y, .z = goal.z}));
}
void Battle::Halt(Seat& driven) {
  if (Seat* computer = Find(driven.computer)) To(*computer, Granted<SCPathMoveStopAction>(*this, driven));
}

void DriverRules(Battle& battle) {
  const auto last = std::make_shared<std::map<std::uint32_t, int>>();  // frames of the last goals, by vehicle
  const auto tries = std::make_shared<std::map<std::uint32_t, Tries>>();
  battle.On([&battle, last, tries](Seat& from, const TCM_AI_VEHICLE_PATH_MOVE& request) {
    Seat& driven = from.Drives(request.remoteId);
    CheckGoal(battle.plan.map, request);
    const auto [before, first] = last->try_emplace(driven.id, battle.Frame());
    if (!battle.CanAct(driven) || (!first && battle.Frame() - before->second < kPause)) return;
    before->second = battle.Frame();
    if (Tries& vain = (*tries)[driven.id]; vain.AreInVain(driven.place, battle.Frame())) {
      vain = {};
      return battle.PutBack(driven);
    }
    const auto& goal = request.posList.front();
    battle.To(from, WayTo(battle, driven, {.x = goal.x, .y = goal.y, .z = goal.z}));
  });
  battle.On([&battle](Seat& from, const TCM_AI_VEHICLE_STOP& request) {
    const Seat& driven = from.Drives(request.remoteId);
    if (battle.CanAct(driven)) battle.To(from, Granted<SCPathMoveStopAction>(battle, driven));
  });
}
