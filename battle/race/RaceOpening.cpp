/*
 * Opens a race with a camera flight and reports the player as loaded only when the flight is over.
 * PlayRaceOpening just prepares two steps and returns: the first, after a short wait, gives the
 * camera its path from the map's row and closes the loading screen. The second runs at the end of
 * the flight, returns the view to the player's vehicle and lets the battle go on.
 */
#include "battle/race/RaceOpening.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/race/RaceRoadCheckPointManage.h"
#include "core/event/TimerSubsystem.h"
#include "core/util/Geometry.h"
#include "io/input/BattleCover.h"
#include "scene/camera/CameraView.h"
#include "tables/rows_battle.h"
#include "widgets/UIHelper.h"

#include <memory>
#include <optional>

bool PlayRaceOpening() {
  constexpr float kSettle = 1, kTurn = 180, kSeconds = 4;
  const auto* map = RaceRoadCheckPointManage::RaceMapInfo();
  VehicleLocalPlayer* player = VehicleLocalPlayer::LocalPlayer();
  // Checked before anything is changed, so after false there is nothing to undo.
  if (!map || !player || !player->GetCameraFallow()) return false;
  // The cover must outlast this function, and begin is copied into callbacks. All copies share
  // this one optional, so a single reset ends it.
  const auto cover = std::make_shared<std::optional<BattleCover>>(std::in_place, BattleCover::kStopsAndHides);
  const auto begin = [player, cover] {
    cover->reset();  // the controls stay hidden if the player has opened the options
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
