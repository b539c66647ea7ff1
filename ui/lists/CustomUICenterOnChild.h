#pragma once

#include "engine/ui/scroll/center_on_child.h"

// Notifies a screen which child of a scroll view is in the middle.
class CustomUICenterOnChild : public engine::CenterOnChild {
public:
  static constexpr std::string_view kName = "CustomUICenterOnChild";
  Callback<void(Ref<engine::Node>)> OnCenterCallBack;        // another child than before
  TFunctionCallback<Ref<engine::Node>> OnDragStartCallBack;  // with the child that was centred last
  VoidFunctionCallback OnStoppedMovingCallBack;
  VoidFunctionCallback OnFinishedCallBack;

  void OnAwake() override;

  // ---- Nothing in the game calls what follows.
  void OnCenterOn(const Ref<engine::Node>& target) { CenterOn(target); }

private:
  void Centered(Ref<engine::Node> child);
  Ref<engine::Node> mPreCenterObj;
};
