#pragma once

#include "battle/vehicle/VehicleLocalPlayer.h"
#include "scene/camera/CameraView.h"

// Ends the view through the scope, or from above as artillery aims, if the player is in one of them.
inline void LeaveScope() {
  VehicleLocalPlayer* player = VehicleLocalPlayer::LocalPlayer();
  if (player && CameraView::Ins().CameraKickoff()) player->DoCameraKickoff(true);
}
