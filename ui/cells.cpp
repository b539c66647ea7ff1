#include "ui/cells.h"

#include "ui/motion/TweenPlayback.h"

ItemTweenBase::ItemTweenBase(Ref<engine::Node> object, Param key)
    : CellBase(std::move(object)), mItemBaseID(std::move(key)) {
  if (!RootObj) return;
  for (engine::Component* component : RootObj->Components()) {
    auto* tween = dynamic_cast<engine::TweenPosition*>(component);
    if (!tween) continue;
    if (tween->group == kPop) ItemRootTweenPosPop = tween;
    if (tween->group == kPushToUp) ItemRootTweenPosPushToUp = tween;
    if (tween->group == kPushToDown) ItemRootTweenPosPushToDown = tween;
  }
}

void ItemTweenBase::ReloadIndex(int wrapIndex, int realIndex) {
  mWrapIndex = wrapIndex;
  mRealIndex = realIndex;
}

void ItemTweenBase::ReloadItemRootTweenPos(engine::Vec3 offset) {
  if (!RootObj) return;
  const engine::Vec3 here = RootObj->LocalPosition();
  UIHelper::SetTweenPosition(ItemRootTweenPosPop, here, here + offset);
  UIHelper::SetTweenPosition(ItemRootTweenPosPushToUp, here - offset, here);
  UIHelper::SetTweenPosition(ItemRootTweenPosPushToDown, here + offset, here);
}

float ItemTweenBase::PlayTweenAnimation(int group, Finished finishCallBack) {
  VoidFunctionCallback finished;
  if (finishCallBack) finished = {*this, [=, this] { finishCallBack(mWrapIndex, mRealIndex); }};
  return UIHelper::PlayTweenWithGroup(RootObj, group, finished);
}
