#include "battle/vehicle/race/VehicleRace.h"

#include "battle/vehicle/LeaveScope.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/race/RaceRoadCheckPointManage.h"
#include "battle/visual/BattleEffectManager.h"
#include "engine/physics/query.h"
#include "net/session/NetSubsystem.h"

using engine::Vec3;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr int kWrongWay = 2500002;  // StdBattleEffect; the next three ids are for the first three at the finish
constexpr int kFinished = 2500007;  // for all others

const RaceCourse& Course() { return RaceRoadCheckPointManage::Ins().course; }
MapSpot Spot(Vec3 place) { return {place.x, place.z}; }

}  // namespace

bool VehicleRace::IsRaceCompletedNewRecord() const {
  return vehicle_.RaceCompleted && RaceCompletedTime < RaceCompletedHistoryTime;
}

// ---- ranking

void VehicleRace::SetRaceRealRank(int rank) {
  raceRealRank_ = rank;
  if (std::exchange(lastRaceRank_, rank) == rank) return;
  NeedPlayRaceRankAni = true;
  if (vehicle_.IsLocalVehicle()) NetSubsystem::Send(TCM_RACE_RANKING{.ranking = std::uint32_t(rank)});
}

RaceStanding VehicleRace::Standing() const {
  RaceStanding standing = StandingOf(Course(), laps, LastRetrogradeRacePointInfo, Spot(vehicle_.GetPosition()));
  standing.completed = vehicle_.RaceCompleted && RaceCompletedTime > 0;  // the server sends the time a moment later
  standing.time = RaceCompletedTime;
  return standing;
}

// ---- progress of the racers

// Who passes a gate drives the right way again. Games of the last release don't say so.
void VehicleRace::SetRaceCheckPointId(std::string_view CheckPointId) {
  laps.last = Course().GetRacePointInfo(CheckPointId);
  LastRetrogradeRacePointInfo = nullptr;
}

void VehicleRace::SetRetrogradeRacePointInfo(std::string_view CheckPointId, bool bSendToServer) {
  if (bSendToServer && vehicle_.IsLocalVehicle())
    NetSubsystem::Send(TCM_RACE_NIXING{.pointid = std::string(CheckPointId)});
  LastRetrogradeRacePointInfo = Course().GetRacePointInfo(CheckPointId);
}

// ---- update in each frame

void VehicleRace::UpdateVehicleRaceInfo(float DeltaTime) {
  Items.Update(DeltaTime);
  if (vehicle_.RaceCompleted || vehicle_.RaceOver) return HideWrongWay();
  const GameRacePointData* part = Course().PartAfter(laps.last);
  if (!part) return;
  const Vec3 way = vehicle_.GetMoveDirection() == Move_Backward ? -vehicle_.GetForward() : vehicle_.GetForward();
  const bool wrongWay = DrivesBack(*part, way, DeltaTime);
  if (!vehicle_.IsLocalVehicle()) return;    // other racers' clients report their own
  constexpr float kAhead = 2.5f, kHigh = 3;  // metres
  const Vec3 here = vehicle_.GetPosition();
  engine::RayHit hit;
  if (engine::Linecast(here + engine::kUp * kHigh, here + way * kAhead, engine::Layers(GameActor::LAYER_XUNZHANG),
                       &hit))
    Touch(hit.collider->Node().name, wrongWay);
}

// Whether the player drives in the wrong direction. Shows a warning after a while.
bool VehicleRace::DrivesBack(const GameRacePointData& part, Vec3 way, float DeltaTime) {
  constexpr float kPatience = 1.5f, kAgain = 5;  // s
  checkRetrogradeTimeFactor_ -= DeltaTime;
  if (vehicle_.IsLocalVehicle() && vehicle_.IsMoving() && part.CheckIsRetrograde(Spot(way), laps.last)) {
    if (checkRetrogradeTimeFactor_ <= 0) {
      checkRetrogradeTimeFactor_ = kAgain;
      vehicle_.EffectManager().RemoveEffect(kWrongWay, true);  // so that it plays again
      vehicle_.EffectManager().KeepEffect(kWrongWay);
      showRetrograde_ = true;
    }
    return true;
  }
  HideWrongWay();
  checkRetrogradeTimeFactor_ = kPatience;
  return false;
}

void VehicleRace::HideWrongWay() {
  if (std::exchange(showRetrograde_, false)) vehicle_.EffectManager().RemoveEffect(kWrongWay, true);
}

// `name` as the scene writes it: other servers may not ignore case.
void VehicleRace::Touch(std::string_view name, bool wrongWay) {
  const RacePoint point = Course().GetRacePointInfo(name);
  if (!point) return;
  RacePoint missed;
  if (laps.CheckPassPointIsValid(Course(), point, missed)) {
    if (missed) AddValidPoint(missed, missed->Name);
    return AddValidPoint(point, name);
  }
  if (point->MainPointIndex > (laps.last ? laps.last->MainPointIndex : 0) || point == LastRetrogradeRacePointInfo)
    return;
  const bool backOnCourse = !wrongWay && point == laps.last;
  if (backOnCourse && !LastRetrogradeRacePointInfo) return;
  SetRetrogradeRacePointInfo(backOnCourse ? "" : name, true);
}

void VehicleRace::AddValidPoint(const RacePoint& point, std::string_view name) {
  laps.Pass(Course(), point);
  if (laps.RaceCircle >= RaceRoadCheckPointManage::RaceTotalCircle()) {
    // From now on the scope's button does nothing, so the player couldn't leave it.
    LeaveScope();
    vehicle_.RaceCompleted = true;
    vehicle_.EffectManager().PlayEffect(raceRealRank_ <= 3 ? kWrongWay + raceRealRank_ : kFinished);
  }
  NetSubsystem::Send(TCM_RACE_PROGRESS{.pointId = std::string(name), .circle = std::uint32_t(laps.RaceCircle)});
  if (LastRetrogradeRacePointInfo) SetRetrogradeRacePointInfo("", true);
}

BattlePropSkillBase* AimedItem(const VehicleBase& vehicle) {
  return vehicle.Race() ? vehicle.Race()->Items.ActivedPropSkill().get() : nullptr;
}
