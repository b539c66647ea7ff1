/*
 * Borrows the cached camera to draw into a texture. CreateRTT stores the camera's look and place
 * before it changes anything, Update sets the mask again, and DestroyClearUp restores all. The
 * texture also marks the camera as lent, so a second call of CreateRTT or DestroyClearUp does
 * nothing.
 */
#include "scene/preview/RTVehicleController.h"

#include "core/setting/GameQuality.h"
#include "engine/engine.h"
#include "engine/render/settings.h"
#include "scene/GameActor.h"

void RTVehicleController::CreateRTT(int Width, int Height, int CullingMask) {
  if (mRenderTexture) return;
  mCacheCamera = GameActor::GetCachedCamera();
  engine::Camera& camera = *mCacheCamera;
  const engine::Node& eye = camera.Node();
  mCached = {camera.mask, camera.clear, camera.background, {eye.LocalPosition(), eye.LocalRotation()}};
  camera.mask = mCullingMask = CullingMask;
  camera.clear = engine::ClearMode::Color;
  camera.background = {0, 0, 0, 0};
  camera.target = mRenderTexture = engine::TakeRenderTexture(Width, Height);
  // Even if the player has turned shadows off, since a vehicle without a shadow seems to float.
  if (GameSetting::Quality() != EQuality_Low) engine::Module<engine::RenderSettings>().shadows = true;
}

void RTVehicleController::Update() {
  if (mCacheCamera && mRenderTexture) mCacheCamera->mask = mCullingMask;
}

void RTVehicleController::DestroyClearUp() {
  if (!std::exchange(mRenderTexture, nullptr)) return;
  // This setting isn't the camera's, so it is reset even if the camera is gone.
  engine::Module<engine::RenderSettings>().shadows = GameSetting::EnableDynamicShadow();
  if (!mCacheCamera) return;  // the scene has changed
  mCacheCamera->target = nullptr;
  mCacheCamera->mask = mCached.mask;
  mCacheCamera->clear = mCached.clear;
  mCacheCamera->background = mCached.background;
  // Nothing here moves the camera, but the user of the view may have done so.
  mCacheCamera->Node().SetLocalPose(mCached.place.position, mCached.place.rotation);
}
