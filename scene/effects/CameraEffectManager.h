#pragma once

#include "base/Callback.h"

// Switches what the player sees over the whole picture, whatever the scene.
namespace CameraEffectManager {

// The screen goes black, and `Callback` comes when it is. It stays black, over all scenes, until somebody ends that.
void FadeOutCamera(VoidFunctionCallback Callback);
void DisableFadeOut();

// Until the next scene: `CameraBattleEffect` of its camera shows them.
void EnableCameraGray();  // the vehicle that the camera follows is destroyed
void DisableCameraGray();
void EnableCameraBlur();  // the battle is over

}  // namespace CameraEffectManager
