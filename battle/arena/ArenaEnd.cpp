// GameArenaManager at the end of a battle: its result, and the return to the lobby.
#include "battle/arena/BattleReportDataManager.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/vehicle/ArtilleryVehicle.h"
#include "battle/vehicle/LeaveScope.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "engine/log.h"
#include "net/session/NetSubsystem.h"
#include "scene/camera/CameraFallow.h"
#include "scene/effects/CameraEffectManager.h"
#include "state/lobby/GuideDatas.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"

#include <algorithm>

class ArenaPveReportUI;
class BattleRaceResultMainUILogic;
class PVEInterminableBattleReportUI;

namespace {

constexpr double kAwardsShow = 2.5;  // s; time to see the best racers on their podium

// Shows the report over the battle; its button returns the player to the lobby. False if there is no report.
template <class Result, auto kReport> bool ShowHere() {
  if (!(BattleReportDataManager::Ins().*kReport) || !ScreenTable::Ins().Find(kScreenType<Result>)) return false;
  UISubsystem::PushUIPlugin<Result>();
  return true;
}
using Reports = BattleReportDataManager;
struct Ending {
  EBattleMode mode;
  double wait;  // s until the picture blurs
  bool blur;
  bool (*show)();
};
constexpr Ending kEndings[] = {
    {EBattleMode::EBattleModePVEEscort, 3, true, ShowHere<ArenaPveReportUI, &Reports::PVEReportData>},
    {EBattleMode::EBattleModePVEDefendAthena, 3, true, ShowHere<ArenaPveReportUI, &Reports::PVEReportData>},
    {EBattleMode::EBattleModeInfinite, 1, true, ShowHere<PVEInterminableBattleReportUI, &Reports::EndlessReportData>},
    {EBattleMode::EBattleModeRacingRazi, 1, false, ShowHere<BattleRaceResultMainUILogic, &Reports::PVERaceReportData>},
};

// `end`: the message that has ended the battle.
void LogMissingReport(const char* end) {
  constexpr const char* kReports[] = {"EFlag_UnKnown", "EFlag_Arena",      "EFlag_Pve",         "EFlag_ClimbingTower",
                                      "EFlag_PVERace", "EFlag_LegionBoss", "EFlag_Intermianble"};
  engine::LogWarning("{0} gameendflag={1} reportflag = {2}",
                     GameArenaManager::IsPveRaceMode() ? "竞速战场奖励未收到战报，直接返回到大厅！"
                                                       : "PVE战场奖励未收到战报，直接返回到大厅！",
                     end, kReports[std::size_t(Reports::Ins().ReportFlag)]);
}

// If a base was destroyed and this decided the battle, the camera circles it before the player returns to the lobby.
// False if both bases still exist.
bool CircleLostBase(const GameArenaManager& arena) {
  constexpr float kCircle = 4;    // s
  constexpr double kBlurs = 3.5;  // s
  const auto bases = arena.Blockhouses();
  const auto lost = std::ranges::find_if(bases, [](const Ref<VehicleBase>& base) { return base->IsLost(); });
  const Ref<CameraFallow> camera = CameraFallow::GetCameraFallow();
  if (lost == bases.end() || !camera || camera->IsFreeView()) return false;
  if (auto* net = GameManager::GetSubsystem<NetSubsystem>()) net->Disconnect(SocketType::Socket_Arena);
  camera->Setup(*lost);
  camera->TopViewWatchCamera(false);  // spectators may have looked from above
  camera->ProcessorPveStartCameraZoomFactor();
  camera->ResetCameraFallow();
  camera->SetCameraAutoRotate(360, kCircle, {}, false);
  TimerSubsystem::After(kBlurs, CameraEffectManager::EnableCameraBlur);
  // Not from the turn's own callback: entering the lobby destroys the camera that calls it.
  TimerSubsystem::After(kCircle, {arena, [] { StageSubsystem::EnterDepotStage(); }});
  return true;
}

constexpr Ending kUsual{EBattleMode::EBattleModeNormal, 1, true, nullptr};

}  // namespace

// The vehicle on the screen shows the result: that of a teammate if the own one is destroyed. Spectators who fly freely
// return to the vehicle that they watched. They belong to no side, so nobody has won for them.
void GameArenaManager::ShowEnd(EndEffect effect, double seconds) {
  endDelay_ = seconds;
  Ref<VehicleBase> shown = GetLocalVehicle();
  for (const auto& [id, vehicle] : GetAllVehicles())
    if (vehicle->IsCameraFocused()) shown = vehicle.get();
  if (!shown) return;
  if (shown->IsFreeView) {
    SetWatchView(EWatchViewMode::FallowView);
    effect = EndEffect::Over;
  }
  // Through the scope, players don't see their vehicle, and the effect would cover the picture.
  LeaveScope();
  shown->EffectManager().PlayEffect(int(effect));
}

// Spectators of a room may have changed to the other side.
void GameArenaManager::OnArenaGameBattleReport(const PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT& report) {
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();
  const bool won = followed && std::cmp_equal(followed->ArenaCamp, report.winnerCamp);
  const bool over = IsMeleeBattleMode() || BattleReportDataManager::IsDraw(report);
  ShowEnd(over ? EndEffect::Over : won ? EndEffect::Won : EndEffect::Lost);
}
void GameArenaManager::OnArenaGameBattlePveRaceReport() { endDelay_ = kAwardsShow; }

void GameArenaManager::SetWatchView(EWatchViewMode mode) const {
  const auto camera = CameraFallow::GetCameraFallow();
  if (!camera) return;
  camera->TopViewWatchCamera(mode == EWatchViewMode::TopView);
  camera->SetWatchViewMode(mode);
  for (const auto& [id, vehicle] : GetAllVehicles()) vehicle->IsFreeView = mode == EWatchViewMode::FreeView;
}

// Both the battle server and the lobby server announce the end; only the first message counts.
void GameArenaManager::OnArenaGameEnd() {
  if (std::exchange(gameEnd_, true)) return;
  ReportFrameRate();
  ArenaMatch& match = ArenaMatch::Ins();
  match.GameEndLogStr.clear();
  // The lobby server's message has already cleared the battle's id.
  const char* const end = match.LastBattleId.empty() ? "ReceiveArenaRoomFightEnd" : "ReceiveArenaGameEnd";
  ShowArenaCanvas(false);
  if (auto* artillery = dynamic_cast<ArtilleryVehicle*>(mLocalVehicle.get())) artillery->EndAiming();
  if (mLocalVehicle)  // the outline of an ability that is being aimed disappears, too
    for (const auto& skill : mLocalVehicle->SkillManager().Skills()) skill->CancelSkill();
  if (IsPveRaceMode()) MoveSettings::Ins().GRAVITY = MoveSettings().GRAVITY;
  if (IsPVPDefendAthenaMode() && CircleLostBase(*this)) return;
  const auto* special = std::ranges::find(kEndings, match.BattleMode, &Ending::mode);
  const Ending& ending = special == std::end(kEndings) ? kUsual : *special;
  TimerSubsystem::After(ending.wait, {*this, [this, &ending, end] {
                                        if (ending.blur) CameraEffectManager::EnableCameraBlur();
                                        if (auto* net = GameManager::GetSubsystem<NetSubsystem>())
                                          net->Disconnect(SocketType::Socket_Arena);
                                        TimerSubsystem::After(
                                            std::exchange(endDelay_, 0),
                                            {*this, [&ending, end] {
                                               const bool shows = ending.show && !GlobalDatas::Datas().IsLookBattle;
                                               if (shows && ending.show()) return;
                                               if (shows) LogMissingReport(end);
                                               if (!GuideDatas::IsFinished())
                                                 Services::Ins().PointEvent("第一场战斗返回大厅加载", "");
                                               StageSubsystem::EnterDepotStage();
                                             }});
                                      }});
}
