#pragma once

#include "base/Guard.h"
#include "lobby/showroom/DepotVehicle.h"
#include "scene/preview/RTVehicleController.h"

// A vehicle in a picture of a screen, which has the controller as a member. The player can turn the vehicle as in the
// hall, whose own vehicle is hidden in the meantime. At first it is seen as on entering the hall.
//
//   PreviewController mPreview;
//   mPreview.CreateVehiclePreview(vehicle, {700, 700});  // its GetTexture() shows the vehicle once that has loaded
//   mPreview.ClearPreview();                             // when the screen hides
class PreviewController : public Tracked {
public:
  PreviewController() = default;
  // The scene may have been destroyed before its screen, with everything in it.
  ~PreviewController() override {
    Guard("PreviewController", [this] { ClearPreview(); });
  }

  struct Size {
    int width, height;  // pixels
  };
  using Paints = std::optional<std::vector<std::uint32_t>>;  // rows of StdPaint, tried on; none: what it wears
  // Another one takes the place of the one before; nothing happens for the same one.
  void CreateVehiclePreview(std::shared_ptr<AVehicle> vehicle, Size size, DepotVehicle::Loaded loaded = {},
                            Paints paints = {});
  // Null: nothing is shown.
  const std::shared_ptr<engine::RenderTexture>& GetTexture() const { return mView.RTRenderTexture(); }
  Ref<DepotVehicle> GetPreviewDepotVehicle() const { return mVehicle.get(); }
  void ClearPreview();

private:
  void ShowShadow(bool alone);

  RTVehicleController mView;
  Ref<engine::Node> mRoot;  // the place of the vehicle
  std::unique_ptr<DepotVehicle> mVehicle;
  Paints mPaints;
  bool mBegins = false;                      // no vehicle has been shown yet
  std::shared_ptr<engine::Material> mStand;  // while only the shadow of the hall's stand is visible
};
