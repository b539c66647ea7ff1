/*
 * Decides where a computer-driven vehicle goes and reports how the trip is doing. Position nodes
 * write a place into a graph variable: that of a vehicle, a spawn point, cover, a random point or
 * where a target was lost. The move node reads such a place on each activation, sends path
 * requests to the server and tells whether the vehicle is still moving, has arrived or failed. It
 * takes a position of zero as none and fails.
 */
#include "battle/ai/MovingNodes.h"

#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/AIDriver.h"
#include "battle/movement/PathFinder.h"
#include "battle/nodegraph/OpClass.h"
#include "battle/nodegraph/SpawnPoint.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/app/GameManager.h"
#include "core/util/EffectRandom.h"
#include "core/util/Geometry.h"
#include "engine/physics/query.h"
#include "net/session/NetSubsystem.h"
#include "scene/GameActor.h"
#include "tables/rows_vehicle.h"

using namespace PROTO_ARENA_LOGIC;
using engine::Vec3;
using GameUtil::Flat;

void MovingNodes(OpClasses& classes) {
  classes
      .Add<AIMove, AIMoveStop, AITurnToTarget, AIIsDirCorrect, AIGetPos, AIGetLostPos, AIGetCover, AIGetPointRandom>();
}

namespace {

bool IsNoPosition(Vec3 at) { return GameUtil::Vector3Equals(at, {}); }

void SendStop(const VehicleBase& vehicle) {
  NetSubsystem::Send(TCM_AI_VEHICLE_STOP{.remoteId = std::uint32_t(vehicle.GetVehicleID())});
}

// By a path, or by the orders with which some servers answer instead.
bool IsOnItsWay(const VehicleBase& vehicle) {
  return AIDriver::IsDriving(vehicle) || vehicle.IsMoving() || vehicle.IsRotating();
}

bool PointsAlong(Vec3 forward, Vec3 way) {
  constexpr float kNearly = 15;  // degrees
  return Dot(forward, way) > 0 && engine::Angle(forward, way) < kNearly;
}

// In spite of its name, the body's yaw angle is applied about the right axis, as a pitch. The tilt
// must come before the turn about the vertical axis; the other way round, the hull would tilt
// about a fixed world axis whatever its heading.
Vec3 BodyForward(const VehicleBase& vehicle) {
  return engine::AngleAxis(vehicle.Logic().angle, engine::kUp) *
         (engine::AngleAxis(-vehicle.GetVehicleBodyYawAngle(), engine::kRight) * engine::kForward);
}

}  // namespace

// ---- AIMove

void AIMove::Activated() { ActiveOutputLink(Drive()); }

AIMove::Outcome AIMove::Fail() {
  startMove_ = false;
  cacheTargetPos_ = {};  // so that the same place can be requested again: vehicles that blocked the way may have left
  return Failed;
}

AIMove::Outcome AIMove::Drive() {
  constexpr int kAnswer = 25;  // game frames that a request may take until the vehicle moves
  const VehicleBase& vehicle = AIVehicleBase();
  const Vec3 to = GetVarValueVec(0);
  const int now = LockStepManager::Instance().GameTurn();
  if (vehicle.IsDie() || IsNoPosition(to)) return Fail();
  // A request at turn 100 whose vehicle still stands at turn 125 has failed. Each new request
  // restarts this wait.
  if (startMove_ && !IsOnItsWay(vehicle) && now - startMoveGameTurn_ >= kAnswer) return Fail();
  if (GameUtil::DistanceWithoutY(vehicle.GetPosition(), to) <= float(mMoveFinishedRadius)) {
    // The flag drops with the first arrival, so the stop is sent once per trip, while FaceTarget
    // runs in every activation at the goal.
    if (std::exchange(startMove_, false)) SendStop(vehicle);
    FaceTarget();
    return Finished;
  }
  startMove_ = true;
  if (SomebodyAhead()) cacheTargetPos_ = {};  // requests a new path, which leads around them
  if (SendToServerAIMove(to))
    startMoveGameTurn_ = now;
  else if (!CheckIsMove())
    return Fail();
  return Moving;
}

bool AIMove::SendToServerAIMove(Vec3 position) {
  // Compares with the last place sent, not the last one asked for. A goal that creeps by 0.3 m per
  // activation is thus sent again at 1.2 m and not lost in small steps. Without this test, each
  // activation would request a new path.
  if (GameUtil::DistanceWithoutY(position, cacheTargetPos_) < 1) return false;
  TCM_AI_VEHICLE_PATH_MOVE request{.remoteId = std::uint32_t(AIVehicleBase().GetVehicleID())};
  request.posList.push_back(GameUtil::ToServerPos(position));
  NetSubsystem::Send(std::move(request));
  cacheTargetPos_ = position;
  return true;
}

// False if the vehicle has hardly moved for 6 seconds.
bool AIMove::CheckIsMove() {
  constexpr int kWatched = 121;   // game frames
  constexpr float kProgress = 3;  // metres
  const int now = LockStepManager::Instance().GameTurn();
  const Vec3 at = AIVehicleBase().GetPosition();
  // The first call notes turn and position, and the verdict falls at the first call 121 or more
  // frames later; then a new watch begins. Only the distance between start and end counts, so a
  // vehicle that circles back to within 3 m has failed.
  if (startFlagTurn_ < 0) {
    startFlagTurn_ = now;
    startFlagPos_ = at;
  }
  if (now - startFlagTurn_ < kWatched) return true;
  startFlagTurn_ = -1;
  return GameUtil::DistanceWithoutY(at, startFlagPos_) >= kProgress;
}

// Paths lead around other vehicles, but only around their positions at the time of the search. If one is ahead now, a
// new search is needed.
bool AIMove::SomebodyAhead() {
  constexpr int kAgain = 20;                 // game frames
  constexpr float kSight = 16, kBeside = 5;  // metres
  const int now = LockStepManager::Instance().GameTurn();
  const VehicleBase& vehicle = AIVehicleBase();
  if (now - lookedAheadTurn_ < kAgain || vehicle.IsHelicopter() || !AIDriver::IsDriving(vehicle)) return false;
  const Vec3 forward = GameUtil::GetAngleVector(vehicle.Logic().angle);
  for (const VehicleBase* other : GameArenaManager::Manager()->GetVehicles()) {
    const Vec3 to = Flat(other->Logic().position - vehicle.Logic().position);
    // Splits the way to the other vehicle into a part along the heading and a part across it. One
    // that is 12 m ahead and 3 m aside is in the way; at 6 m aside it isn't.
    const float ahead = Dot(to, forward);
    if (other == &vehicle || ahead <= 0 || ahead > kSight || Length(to - forward * ahead) > kBeside) continue;
    lookedAheadTurn_ = now;
    return true;
  }
  return false;
}

// A helicopter's rocket pods point ahead. While it hovers, it turns to its target by the order to fly a step that way.
// If the target is behind it, it first turns to that side, since it would reverse to a place close behind.
void AIMove::FaceTarget() {
  constexpr int kAgain = 10;                              // game frames
  constexpr float kAside = 25, kMost = 80, kStep = 0.8f;  // degrees, metres
  const VehicleBase& vehicle = AIVehicleBase();
  const Ref<VehicleBase>& target = vehicle.GetAimedTarget();
  const int now = LockStepManager::Instance().GameTurn();
  if (!vehicle.IsHelicopter() || !target || now - startMoveGameTurn_ < kAgain || AIDriver::IsDriving(vehicle)) return;
  const float hull = vehicle.Logic().angle,
              turn = GameUtil::DeltaAngle(hull, GameUtil::GetLineAngle(vehicle.GetPosition(), target->GetPosition()));
  // A target at 150 degrees first yields a step at 80; after that turn 70 remain, which is within
  // the limit, and the next step points straight at it.
  const Vec3 place = vehicle.GetPosition() + GameUtil::GetAngleVector(hull + std::clamp(turn, -kMost, kMost)) * kStep;
  if (GameUtil::Abs(turn) < kAside || !PathFinder::OfBattle().IsFree(place)) return;
  // The step of 0.8 m is shorter than the 1 m below which SendToServerAIMove ignores a change, so
  // the remembered place must be cleared first.
  cacheTargetPos_ = {};
  SendToServerAIMove(place);
  startMoveGameTurn_ = now;
}

void AIMoveStop::Activated() {
  if (!AIVehicleBase().IsDie()) SendStop(AIVehicleBase());
  ActiveOutputLink(0);
}

// ---- AITurnToTarget, AIIsDirCorrect: the direction of the hull

void AITurnToTarget::Activated() {
  enum { Turning, Finished, Failed };
  const VehicleBase& vehicle = AIVehicleBase();
  if (vehicle.IsDie() || vehicle.HasRotateDirWheel || vehicle.IsHelicopter() || vehicle.IsMoving())
    return ActiveOutputLink(Failed);
  // Use() is called even when input 1 has an impulse, before that impulse ends the activation
  // without an output. If it returns false, the position becomes zero and the node fails.
  const bool reset = HasImpulse(1), use = Use();
  if (reset) return;
  const Vec3 to = use ? GetVarValueVec(0) : Vec3{};
  if (IsNoPosition(to)) return ActiveOutputLink(Failed);
  const Vec3 way = Flat(to - vehicle.GetPosition());
  ActiveOutputLink(way == Vec3{} || PointsAlong(Flat(BodyForward(vehicle)), way) ? Finished : Turning);
}

void AIIsDirCorrect::Activated() {
  const VehicleBase& vehicle = AIVehicleBase();
  Vec3 way = GetVarValueVec(0) - vehicle.GetPosition(), forward = BodyForward(vehicle);
  // Without ignoreY, slopes count: a place 30 degrees above a level hull is off by more than the
  // 15 allowed, even if the heading is exact.
  if (ignoreY) {
    way = Flat(way);
    forward = Flat(forward);
  }
  ActiveOutputLink(way == Vec3{} || PointsAlong(forward, way) ? 0 : 1);
}

// ---- AIGetPos, AIGetCover, AIGetPointRandom: positions

// Whether a program drives the vehicle, on this client or another one.
static bool IsDriven(const VehicleBase& vehicle) {
  const LoadingPlayerInfo* known = ArenaRoster::Ins().Player(std::uint32_t(vehicle.GetVehicleID()));
  return vehicle.IsAIController() || (known && known->Player.roleId.empty());
}

// AI and AIPlayer are seen from this vehicle: its opponents and its teammates, unlike in
// AIDetectTarget, where the player's side decides. The nearest one with the given StdVehicleID is
// taken. A spawn point yields no vehicle.
Ref<VehicleBase> AIGetPos::Vehicle() const {
  VehicleBase& self = AIVehicleBase();
  const GameArenaManager& arena = *GameArenaManager::Manager();
  if (pType == PosType::Self) return &self;
  if (pType == PosType::Player) return arena.GetLocalVehicle();
  if (pType == PosType::CurrentTarget) return self.GetAimedTarget();
  if (pType != PosType::AI && pType != PosType::AIPlayer) return {};
  Ref<VehicleBase> nearest;
  for (VehicleBase* other : arena.GetVehicles())
    if (other != &self && IsDriven(*other) && self.IsTeam(*other) == (pType == PosType::AIPlayer) &&
        other->Data().StdVehicle() && other->Data().StdVehicle()->id == StdVehicleID &&
        (!nearest ||
         Distance(other->GetPosition(), self.GetPosition()) < Distance(nearest->GetPosition(), self.GetPosition())))
      nearest = other;
  return nearest;
}

// Draws a spawn point by weight. If the map doesn't have it, uses the next one in the list that exists.
Vec3 AIGetPos::SpawnPlace() const {
  if (SpawnPointList.empty()) return {};
  // With weights 3000 and 7000, a draw of 2000 takes the first point and one of 5000 the second.
  // Once the sum has passed the draw it stays above it, so a missing name leads on to the later
  // points. If the weights add up to less than the draw, the first point of the list is used.
  const int drawn = FRandom::RangedRandom(EffectRandom::Ins().random, 1, 10000);
  int sum = 0;
  for (const SpawnPointPos& point : SpawnPointList)
    if (sum += point.probility; drawn < sum)
      if (const auto found = SpawnPointManager::GetSpawnPointByName(point.SpawnPointName, true))
        return found->GetSpawnPos();
  const auto first = SpawnPointManager::GetSpawnPointByName(SpawnPointList.front().SpawnPointName, true);
  return first ? first->GetSpawnPos() : Vec3{};
}

void AIGetPos::Activated() {
  if (!Use()) return;
  const Ref<VehicleBase> vehicle = Vehicle();
  const bool knows = vehicle && vehicle->IsTeam(AIVehicleBase());
  Vec3 place = knows                          ? vehicle->GetPosition()
               : vehicle                      ? vehicle->SeenAt()
               : pType == PosType::SpawnPoint ? SpawnPlace()
                                              : Vec3{};
  // A zero position must keep its height, or the sampled ground could turn it into a place that
  // AIMove drives to.
  if (!IsNoPosition(place) && (bGroundPos || !AIVehicleBase().IsHelicopter()))
    GameActor::SampleTerrainHeight(place, place.y, 0, true, false);
  SetVarValueVec(0, place);
  ActiveOutputLink(0);
}

void AIGetLostPos::Activated() {
  enum { Yes, No };
  constexpr float kThere = 8;  // metres
  auto& lost = Graph().lost;
  const double now = GameManager::RealtimeSinceStartup();
  // The entry belongs to the graph, so clearing it here also ends the search for other nodes that
  // read it. Without an entry the variable keeps its old value, so only the Yes output may rely on
  // it.
  if (lost && (now - lost->time > double(SearchTime) / 1000 ||
               GameUtil::DistanceWithoutY(AIVehicleBase().GetPosition(), lost->at) < kThere))
    lost.reset();
  if (lost) SetVarValueVec(0, lost->at);
  ActiveOutputLink(lost ? Yes : No);
}

void AIGetCover::Activated() {
  enum { Success, Failed };
  constexpr Vec3 kRoof{0, 1.8f, 0};
  constexpr float kStep = 6, kBack = 9, kFront = 60;  // metres, degrees
  constexpr engine::LayerMask kHides = engine::Layers(GameActor::LAYER_BUNKER, GameActor::LAYER_TERRAIN);
  if (!Use()) return;
  const VehicleBase& vehicle = AIVehicleBase();
  const Ref<VehicleBase>& target = vehicle.GetAimedTarget();
  if (!target || vehicle.IsHelicopter()) return ActiveOutputLink(Failed);
  const PathFinder& ways = PathFinder::OfBattle();
  const float back = vehicle.Logic().angle + 180;
  // There is no time to turn round, and the rear would face the target.
  const bool reverses =
      GameUtil::Abs(GameUtil::DeltaAngle(
          vehicle.Logic().angle, GameUtil::GetLineAngle(vehicle.GetPosition(), target->GetPosition()))) < kFront;
  const auto behind = [&](float heading, float distance) {
    Vec3 place = vehicle.GetPosition() + GameUtil::GetAngleVector(heading) * distance;
    GameActor::SampleTerrainHeight(place, place.y, 0, true, false);
    return place;
  };
  const auto take = [&](Vec3 place) {
    SetVarValueVec(0, place);
    ActiveOutputLink(Success);
  };
  // Nearest places first; at the same distance, those behind the vehicle first.
  for (float distance = kStep; distance <= Farthest; distance += kStep)
    for (const float aside : {0, 30, -30, 55, -55, 125, -125, 180}) {
      // Angles are counted from the rear. If the target isn't in front, places behind are skipped,
      // and 125, -125 and 180 remain, which lie 55 degrees to either side of the bow and straight
      // ahead.
      if (aside * aside < 90 * 90 && !reverses) continue;
      const Vec3 place = behind(back + aside, distance);
      if (ways.IsFree(place) && engine::Linecast(target->GetPosition() + kRoof, place + kRoof, kHides))
        return take(place);
    }
  // Without cover, a vehicle that faces its target still gets a place 9 m straight behind it. This
  // counts as Success, though cover isn't tested there.
  if (const Vec3 place = behind(back, kBack); reverses && ways.IsFree(place)) return take(place);
  ActiveOutputLink(Failed);
}

void AIGetPointRandom::Activated() {
  constexpr int kTries = 9;
  constexpr Vec3 kAbove{0, 1.5f, 0};
  constexpr engine::LayerMask kBlocks =
      engine::Layers(GameActor::LAYER_BUNKER, GameActor::LAYER_NO_MOVEABLE, GameActor::LAYER_HELICOPTER_MOVE);
  if (!Use()) return;
  const Vec3 center = GetVarValueVec(0);
  // A missing centre skips the loop and leads straight to output 1, as do nine blocked tries.
  // Unlike in AIGetCover, a hit rules the place out, because something stands between it and the
  // centre.
  for (int i = 0; i < kTries && !IsNoPosition(center); ++i) {
    const auto heading = float(FRandom::RangedRandom(EffectRandom::Ins().random, 0, 360));
    Vec3 place = center + GameUtil::GetAngleVector(heading) * EffectRandom::Between(mRandomMinDis, mRandomMaxDis);
    GameActor::SampleTerrainHeight(place, place.y, 0, true, false);
    if (engine::Linecast(center + kAbove, place + kAbove, kBlocks)) continue;
    SetVarValueVec(1, place);
    return ActiveOutputLink(0);
  }
  ActiveOutputLink(1);
}
