#pragma once

#include "base/Callback.h"

// Switches what the player sees over the whole picture, whatever the scene.
namespace CameraEffectManager {

// Fades the screen to black, then calls `Callback`. It stays black, across scenes, until it is ended explicitly.
void FadeOutCamera(VoidFunctionCallback Callback);
void DisableFadeOut();

// Until the next scene: `CameraBattleEffect` of its camera shows them.
void EnableCameraGray();  // the vehicle that the camera follows is destroyed
void DisableCameraGray();
void EnableCameraBlur();  // the battle is over

}  // namespace CameraEffectManager
