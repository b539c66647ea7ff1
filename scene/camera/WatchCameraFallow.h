#pragma once

#include "scene/camera/CameraFallow.h"

// The camera of a spectator. Besides following the watched vehicle it looks at it from above, flies freely, or flies to
// a place on the minimap; screens choose by `SetWatchViewMode` and `TopViewWatchCamera`.
class WatchCameraFallow final : public CameraFallow {
public:
  // Called when the view from above begins or ends.
  explicit WatchCameraFallow(TFunctionCallback<bool> onActWatchViewChangeCallback_ = {});

  EWatchViewMode GetWatchViewMode() const override { return watchViewMode_; }
  void SetWatchViewMode(EWatchViewMode ViewMode) override { watchViewMode_ = ViewMode; }
  void TopViewWatchCamera(bool TopViewWatch) override;
  // Also on the way to a place on the minimap.
  bool IsFreeView() const override { return Flies() && FreeViewCondition(); }

  // The arrow buttons of the free view; also the keys W, S, A and D.
  void OnKeyDown(Ref<engine::Node> Button, Direction dir) override { OnKey(Button, dir, true); }
  void OnKeyUp(Ref<engine::Node> Button, Direction dir) override { OnKey(Button, dir, false); }
  void ResetFreeView() override { move_ = {}; }

  // None of them while it looks from above.
  void KickOffCamera(bool KickOff, bool LerpUpdate) override;
  void TopViewCamera(bool TopView, bool ShowTopViewTexture) override;

protected:
  void SetupEx(FollowedVehicle& Vehicle) override;
  void UpdateCameraMovement(float DeltaTime) override;

private:
  bool Flies() const { return watchViewMode_ == EWatchViewMode::FreeView || watchViewMode_ == EWatchViewMode::MoveCam; }
  void OnKey(const Ref<engine::Node>& button, Direction dir, bool down);
  void LookAtVehicle(float DeltaTime);
  Place AboveVehicle(float DeltaTime);
  void FreeView(float DeltaTime);
  void MoveCam(float DeltaTime);
  engine::Vec3 KeepInMap(engine::Vec3 position) const;

  EWatchViewMode watchViewMode_ = EWatchViewMode::None;
  TFunctionCallback<bool> onActWatchViewChangeCallback_;
  float curTopViewHeight_ = 125, curTopViewAngle_ = 25;  // from above: metres, degrees off the vertical

  // The free view.
  engine::Vec2 move_;                           // requested by the buttons: x to the right, y forward
  engine::Vec2 cachedMoveDelta_, cachedEuler_;  // wanted and present pitch and heading
  std::optional<engine::Vec2> yLimit_;          // lowest and highest place; known after the first look at a vehicle
};
