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
RaceSpot Spot(Vec3 place) { return {place.x, place.z}; }

}  // namespace

bool VehicleRace::IsRaceCompletedNewRecord() const {
  return mVehicle.RaceCompleted && RaceCompletedTime < RaceCompletedHistoryTime;
}

// ---- ranking

void VehicleRace::SetRaceRealRank(int rank) {
  mRaceRealRank = rank;
  if (std::exchange(LastRaceRank, rank) == rank) return;
  NeedPlayRaceRankAni = true;
  if (mVehicle.IsLocalVehicle()) NetSubsystem::Send(TCM_RACE_RANKING{.ranking = std::uint32_t(rank)});
}

RaceStanding VehicleRace::Standing() const {
  RaceStanding standing = StandingOf(Course(), laps, LastRetrogradeRacePointInfo, Spot(mVehicle.GetPosition()));
  standing.completed = mVehicle.RaceCompleted && RaceCompletedTime > 0;  // the server sends the time a moment later
  standing.time = RaceCompletedTime;
  return standing;
}

// ---- progress of the racers

// Who passes a gate drives the right way again. The server forgets the mark then, too, and sends nothing about it.
void VehicleRace::SetRaceCheckPointId(std::string_view CheckPointId) {
  laps.last = Course().GetRacePointInfo(CheckPointId);
  LastRetrogradeRacePointInfo = nullptr;
}

void VehicleRace::SetRetrogradeRacePointInfo(std::string_view CheckPointId, bool bSendToServer) {
  if (bSendToServer && mVehicle.IsLocalVehicle())
    NetSubsystem::Send(TCM_RACE_NIXING{.pointid = std::string(CheckPointId)});
  LastRetrogradeRacePointInfo = Course().GetRacePointInfo(CheckPointId);
}

// ---- update in each frame

void VehicleRace::UpdateVehicleRaceInfo(float DeltaTime) {
  Items.Update(DeltaTime);
  if (mVehicle.RaceCompleted || mVehicle.RaceOver) return HideWrongWay();
  const GameRacePointData* part = Course().PartAfter(laps.last);
  if (!part) return;
  const Vec3 way = mVehicle.GetMoveDirection() == Move_Backward ? -mVehicle.GetForward() : mVehicle.GetForward();
  const bool wrongWay = DrivesBack(*part, way, DeltaTime);
  if (!mVehicle.IsLocalVehicle()) return;    // other racers' clients report their own
  constexpr float kAhead = 2.5f, kHigh = 3;  // metres
  const Vec3 here = mVehicle.GetPosition();
  engine::RayHit hit;
  if (engine::Linecast(here + engine::kUp * kHigh, here + way * kAhead, engine::Layers(GameActor::LAYER_XUNZHANG),
                       &hit))
    Touch(hit.collider->Node().name, wrongWay);
}

// Whether the player drives in the wrong direction. Shows a warning after a while.
bool VehicleRace::DrivesBack(const GameRacePointData& part, Vec3 way, float DeltaTime) {
  constexpr float kPatience = 1.5f, kAgain = 5;  // s
  mCheckRetrogradeTimeFactor -= DeltaTime;
  if (mVehicle.IsLocalVehicle() && mVehicle.IsMoving() && part.CheckIsRetrograde(Spot(way), laps.last)) {
    if (mCheckRetrogradeTimeFactor <= 0) {
      mCheckRetrogradeTimeFactor = kAgain;
      mVehicle.EffectManager().RemoveEffect(kWrongWay, true);  // so that it plays again
      mVehicle.EffectManager().KeepEffect(kWrongWay);
      bShowtRetrograde = true;
    }
    return true;
  }
  HideWrongWay();
  mCheckRetrogradeTimeFactor = kPatience;
  return false;
}

void VehicleRace::HideWrongWay() {
  if (std::exchange(bShowtRetrograde, false)) mVehicle.EffectManager().RemoveEffect(kWrongWay, true);
}

void VehicleRace::Touch(std::string_view name, bool wrongWay) {
  const RacePoint point = Course().GetRacePointInfo(name);
  if (!point) return;
  RacePoint missed;
  if (laps.CheckPassPointIsValid(Course(), point, missed)) {
    if (missed) AddValidPoint(missed);
    return AddValidPoint(point);
  }
  if (point->MainPointIndex > (laps.last ? laps.last->MainPointIndex : 0) || point == LastRetrogradeRacePointInfo)
    return;
  const bool backOnCourse = !wrongWay && point == laps.last;
  if (backOnCourse && !LastRetrogradeRacePointInfo) return;
  SetRetrogradeRacePointInfo(backOnCourse ? "" : point->Name, true);
}

void VehicleRace::AddValidPoint(const RacePoint& point) {
  laps.Pass(Course(), point);
  LastRetrogradeRacePointInfo = nullptr;
  if (laps.RaceCircle >= RaceRoadCheckPointManage::RaceTotalCircle()) {
    // From now on the scope's button does nothing, so the player couldn't leave it.
    LeaveScope();
    mVehicle.RaceCompleted = true;
    mVehicle.EffectManager().PlayEffect(mRaceRealRank <= 3 ? kWrongWay + mRaceRealRank : kFinished);
  }
  NetSubsystem::Send(TCM_RACE_PROGRESS{.pointId = point->Name, .circle = std::uint32_t(laps.RaceCircle)});
}

BattlePropSkillBase* AimedItem(const VehicleBase& vehicle) {
  return vehicle.Race() ? vehicle.Race()->Items.ActivedPropSkill().get() : nullptr;
}
