// Messages about races: the racers' progress, who has finished, and the result.
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/LeaveScope.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/race/RaceRoadCheckPointManage.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "battle/visual/BattleEffectManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/util/Geometry.h"
#include "io/input/CameraInput.h"
#include "io/input/Joystick.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "scene/GameActor.h"
#include "scene/camera/CameraView.h"
#include "tables/rows_battle.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

using Course = RaceRoadCheckPointManage;

// The racer with this id, or null.
Ref<VehicleBase> Racer(std::uint32_t id) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> vehicle = arena ? arena->GetVehicle(int(id)) : nullptr;
  // A vehicle without a race part counts as no racer. Callers that get a non-null result may
  // therefore use Race() at once.
  return vehicle && vehicle->Race() ? vehicle : nullptr;
}

// ---- progress

void ReceiveBattleRaceProgress(const TSM_RACE_PROGRESS& progress) {
  // Ids come from the server and may name a vehicle that this client doesn't have; such a message
  // is dropped.
  const auto vehicle = Racer(progress.guid);
  if (!vehicle) return;
  vehicle->Race()->laps.RaceCircle = int(progress.circle);
  vehicle->Race()->SetRaceCheckPointId(progress.pointId);
}

// Sets the same point as nixingPointId in ReceiveBattleRaceStatus, but for one racer and without
// touching lap or checkpoint.
void ReceiveBattleRaceRetrogradeProgress(const TSM_RACE_NIXING& mark) {
  if (const auto vehicle = Racer(mark.remoteId)) vehicle->Race()->SetRetrogradeRacePointInfo(mark.pointid, false);
}

// Brings the listed racers up to date in one go: lap, time, finished or not, and both points. An
// unknown id skips just that entry, and racers that aren't listed keep their values.
void ReceiveBattleRaceStatus(const TSM_RACE_STATUS& status) {
  for (const TRacingStatus& one : status.playerStatus) {
    const auto vehicle = Racer(one.guid);
    if (!vehicle) continue;
    VehicleRace& race = *vehicle->Race();
    race.laps.RaceCircle = int(one.circle);
    race.RaceCompletedTime = one.usedTime;
    vehicle->RaceCompleted = one.completed;
    race.SetRaceCheckPointId(one.pointId);
    race.SetRetrogradeRacePointInfo(one.nixingPointId, false);
  }
}

// Replaces the own racer's record of passed points by the server's. With A and B in lap 1 and A in
// lap 2, it adds (1, A), (1, B) and (2, A), each name looked up in the course.
void ReceiveBattleRacePassPoints(const TSM_RACE_PASS_POINTS& passed) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  if (!own || !own->Race()) return;
  own->Race()->laps.Forget();  // so that points that the server doesn't know are reported again
  for (const TRacePassCircle& lap : passed.circles)
    for (const std::string& name : lap.points)
      own->Race()->laps.AddPassedPointInfo(int(lap.circle), Course::Ins().course.GetRacePointInfo(name));
}

// ---- end

void ReceiveBattleRaceCountdown(const TSM_RACE_COUNTDOWN& countdown) {
  // The remainder is dropped: 3999 shows as 3, and anything below 1000 as 0.
  if (GameArenaManager* arena = GameArenaManager::Manager())
    arena->SetRaceGameCountDown(int(countdown.countdown / 1000));
}

void ReceiveBattleRacePlayerComplete(const TSM_RACE_PLAYER_COMPLETE& complete) {
  const auto vehicle = Racer(complete.remoteId);
  if (!vehicle) return;
  // Both flags are set here, while ReceiveBattleRaceReport sets only RaceOver. That leaves
  // RaceCompleted to tell a racer who finished from one whose race was ended by the report.
  vehicle->RaceOver = vehicle->RaceCompleted = true;
  vehicle->Race()->RaceCompletedTime = complete.usedTime;
  vehicle->Race()->RaceCompletedHistoryTime = complete.historyUsedTime;
}

// Shows the best three racers on the podium, from the camera position that the map defines.
void ShowAwards(const TSM_RACE_REPORT& report) {
  // Looked up again, because this runs from a timer and the arena may have gone since the report
  // came.
  GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena) return;
  // Stops the regular camera update first, so that it doesn't move the camera away from the place
  // set below.
  CameraView::Ins().EnabledUpdateCamera = false;
  Course& course = Course::Ins();
  course.ShowAwardStage(true);
  // Only racers who finished with rank 1 to 3 get a place. If one of them is no longer in the
  // arena, that place stays empty.
  for (const TRaceReport& racer : report.reports)
    if (racer.missioncomplete && racer.ranking >= 1 && racer.ranking <= 3)
      if (const auto vehicle = Racer(racer.remoteId)) course.AttachVehicleToAwardStage(*vehicle, int(racer.ranking));
  for (const VehicleBase* racer : arena->GetVehicles())  // some have stopped in front of the podium
    if (const VehicleVisual* visual = racer->GetVehicleVisual(); visual && visual->GetGameObject())
      visual->GetGameObject()->SetActive(false);
  const auto* map = Course::RaceMapInfo();
  const Ref<engine::Camera> camera = GameActor::GetCachedCamera();
  // Without a map row or camera the view stays where it is, but the arena still goes on to its
  // report below. The texts hold a vector's numbers separated by '|'.
  if (map && camera) {
    camera->Node().SetPosition(GameUtil::ToVector3(map->CamPos, '|'));
    camera->Node().SetLocalEuler(GameUtil::ToVector3(map->CamRot, '|'));
  }
  arena->OnArenaGameBattlePveRaceReport();
}

// Takes the raw message, unlike the other handlers, because the listeners of reported get it
// whole.
void ReceiveBattleRaceReport(const MessageObject& Msg) {
  constexpr int kTooLate = 2500008;  // StdBattleEffect
  const auto report = Msg.Rec<TSM_RACE_REPORT>();
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!report || !arena) return;
  const Ref<VehicleBase> own = arena->GetLocalVehicle();
  // The controls are taken from the player before the podium appears: scope left, joystick reset,
  // camera axes blocked.
  LeaveScope();
  Joystick::ResetJoystick(true);
  CameraInput::Ins().BlockCameraAxis = true;
  if (own) {
    own->RaceOver = true;
    // Relies on RaceCompleted from the earlier messages: a player who has finished doesn't see the
    // effect.
    if (!own->RaceCompleted) own->EffectManager().PlayEffect(kTooLate);
  }
  // The lambda holds its own copy of the report, since the local one ends with this function, long
  // before the timer fires. The listeners below are told now, so ahead of the podium.
  TimerSubsystem::After(1, {Course::Ins(), [report = *report] { ShowAwards(report); }});
  BattleEvents::Ins().reported(Msg);
}

constexpr auto kLogic = PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC;
// HandledBy fits a function that takes a finished record into the table; ReceiveBattleRaceReport
// already has the table's signature.
constexpr StageMessage kMessages[] = {
    {kLogic, SM_RACE_PROGRESS, HandledBy<ReceiveBattleRaceProgress>},
    {kLogic, SM_RACE_NIXING, HandledBy<ReceiveBattleRaceRetrogradeProgress>},
    {kLogic, SM_RACE_STATUS, HandledBy<ReceiveBattleRaceStatus>},
    {kLogic, SM_RACE_PASS_POINTS, HandledBy<ReceiveBattleRacePassPoints>},
    {kLogic, SM_RACE_COUNTDOWN, HandledBy<ReceiveBattleRaceCountdown>},
    {kLogic, SM_RACE_PLAYER_COMPLETE, HandledBy<ReceiveBattleRacePlayerComplete>},
    {kLogic, SM_RACE_REPORT, ReceiveBattleRaceReport},
};

}  // namespace

// The span points to a constant array that lives as long as the program, so it can be kept.
std::span<const StageMessage> RaceBattleMessages() { return kMessages; }
