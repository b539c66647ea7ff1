#pragma once

#include "engine/render/camera.h"

#include <memory>

// Shows a vehicle inside a screen: lends the game's camera, which then draws into a texture instead of the screen, and
// gives it back as it was.
//
//   RTVehicleController view;
//   view.CreateRTT(700, 700, int(engine::Layers(GameActor::LAYER_PREVIEW)));
//   picture->SetTexture(view.RTRenderTexture());   // what lies behind the picture shows through around the vehicle
//   view.Update();                                 // each frame
//   view.DestroyClearUp();                         // or the end of `view`
class RTVehicleController {
public:
  RTVehicleController() = default;
  RTVehicleController(const RTVehicleController&) = delete;
  RTVehicleController& operator=(const RTVehicleController&) = delete;
  ~RTVehicleController() { DestroyClearUp(); }

  void CreateRTT(int Width, int Height, int CullingMask);  // pixels; nothing while the camera is lent already
  void Update();                                           // others may have changed what the camera shows
  void DestroyClearUp();
  const std::shared_ptr<engine::RenderTexture>& RTRenderTexture() const { return mRenderTexture; }  // null: not lent

private:
  struct Look {
    int mask;
    engine::ClearMode clear;
    engine::Color background;
    engine::Pose place;  // against its parent
  };
  Ref<engine::Camera> mCacheCamera;
  Look mCached{};
  int mCullingMask = 0;
  std::shared_ptr<engine::RenderTexture> mRenderTexture;
};
