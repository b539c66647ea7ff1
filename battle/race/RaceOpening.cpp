#include "battle/race/RaceOpening.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/race/RaceRoadCheckPointManage.h"
#include "core/event/TimerSubsystem.h"
#include "core/util/Geometry.h"
#include "scene/camera/CameraView.h"
#include "tables/rows_battle.h"
#include "widgets/UIHelper.h"

bool PlayRaceOpening() {
  constexpr float kSettle = 1, kTurn = 180, kSeconds = 4;
  const auto* map = RaceRoadCheckPointManage::RaceMapInfo();
  VehicleLocalPlayer* player = VehicleLocalPlayer::LocalPlayer();
  if (!map || !player || !player->GetCameraFallow()) return false;
  GameArenaManager::ShowArenaCanvas(false);
  const auto begin = [player] {
    GameArenaManager::ShowArenaCanvas(true);
    CameraView::Ins().EnabledUpdateCamera = true;
    player->GetCameraFallow()->Setup(player->GetVehicle(), true);
    LockStepManager::Instance().DoPlayerLoadOver();
  };
  TimerSubsystem::After(kSettle, {*player, [=] {
                                    player->GetCameraFallow()->SetCustomCameraInfo(
                                        {.CPos = GameUtil::ToVector3(map->CamStartPos, '|'),
                                         .CRot = GameUtil::ToVector3(map->CamStartRot, '|'),
                                         .CRotAxisPos = GameUtil::ToVector3(map->CamStartLookAtPos, '|'),
                                         .RotAngle = kTurn,
                                         .DurationTime = kSeconds,
                                         .StartDelayTime = kSettle,
                                         .OnFinishCallback = {*player, begin}});
                                    UIHelper::CloseLoadingUI();
                                  }});
  return true;
}
