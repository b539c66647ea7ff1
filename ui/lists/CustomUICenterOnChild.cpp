/*
 * Relays the drag, stop and centring events of a scroll view to a screen's callbacks, and switches
 * itself off if it finds no view.
 */
#include "ui/lists/CustomUICenterOnChild.h"

#include "engine/log.h"

void CustomUICenterOnChild::OnAwake() {
  const Ref<engine::ScrollView> view = View();
  if (!view) {
    engine::LogWarning("{0} requires {1} on a parent object in order to work", kName, engine::ScrollView::kName);
    return SetEnabled(false);
  }
  view->onDragStarted += {*this, [this] {
                            if (mPreCenterObj) OnDragStartCallBack(mPreCenterObj);
                          }};
  view->onStoppedMoving += {*this, [this] { OnStoppedMovingCallBack(); }};
  onCenter = {this, &CustomUICenterOnChild::Centered};
  onFinished = {*this, [this] { OnFinishedCallBack(); }};
}

void CustomUICenterOnChild::Centered(Ref<engine::Node> child) {
  // Without an OnCenterCallBack the child isn't remembered either, so OnDragStartCallBack isn't
  // called.
  if (!OnCenterCallBack || child == mPreCenterObj) return;
  mPreCenterObj = child;
  OnCenterCallBack(child);
}
