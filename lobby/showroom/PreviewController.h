#pragma once

#include "base/Guard.h"
#include "lobby/showroom/DepotVehicle.h"
#include "scene/preview/RTVehicleController.h"

// A vehicle in a picture of a screen, which keeps the controller as a member. The player turns it as in the hall, whose
// own vehicle is hidden meanwhile.
//
//   PreviewController mPreview;
//   mPreview.CreateVehiclePreview(vehicle, {700, 700});
//   mPicture->SetTexture(mPreview.GetTexture());   // at once; the vehicle comes into it when it has loaded
//   mPreview.ClearPreview();                       // when the screen hides
class PreviewController : public Tracked {
public:
  PreviewController() = default;
  // The scene may have gone before its screen, with all that stood there.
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
  const std::shared_ptr<engine::RenderTexture>& GetTexture() const {
    return mView.RTRenderTexture();
  }  // null: nothing is shown
  Ref<DepotVehicle> GetPreviewDepotVehicle() const { return mVehicle.get(); }
  void ClearPreview();

private:
  void ShowShadow(bool alone);

  RTVehicleController mView;
  Ref<engine::Node> mRoot;  // where the vehicle stands
  std::unique_ptr<DepotVehicle> mVehicle;
  Paints mPaints;
  std::shared_ptr<engine::Material> mStand;  // while only the shadow is seen of the hall's stand
};
