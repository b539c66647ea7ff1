#pragma once

#include "core/state/RunDatas.h"
#include "engine/math/types.h"

// What the one main camera shows. The camera in charge (follow, spectator, lobby) writes it in each frame; scenery,
// sounds and levels of detail read it.
struct CameraView : RunDatas<CameraView> {
  engine::Vec3 CameraTargetPosition;  // the point that it looks at; its own one while a spectator flies freely
  engine::Vec3 CameraPosition;
  bool bKickoffCamera = false;      // zoomed through the scope
  bool bTopview = false;            // from above, as artillery aims
  bool bTopViewWatch = false;       // a spectator looks from above
  bool bShowKickOffTexture = true;  // an aiming view has its scope drawn over the picture
  bool bHelicopter = false;         // it follows one
  bool EnabledUpdateCamera = true;  // false: it doesn't follow; a script moves it

  // Position of the camera's marker on the minimap, which is 256 wide and high around its centre. The minimap writes
  // it.
  engine::Vec3 CamTargetLocPos;

  bool CameraKickoff() const { return bKickoffCamera || bTopview; }  // in one of the views for aiming
};
