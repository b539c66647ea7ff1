/*
 * Collects a row's three position tweens by group, aims them around the row's current place and
 * plays a group on request, reporting the row's indices at its end.
 */
#include "ui/cells.h"

#include "ui/motion/TweenPlayback.h"

#include <algorithm>

ItemTweenBase::ItemTweenBase(Ref<engine::Node> object, Param key)
    : CellBase(std::move(object)), mItemBaseID(std::move(key)) {
  if (!RootObj) return;
  for (engine::Component* component : RootObj->Components()) {
    auto* tween = dynamic_cast<engine::TweenPosition*>(component);
    if (!tween) continue;
    // If several tweens share a group, the last one is kept.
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
  // With the row at y 100 and an offset of 50, the pop runs from 100 to 150, the push up from 50
  // to 100 and the push down from 150 to 100.
  const engine::Vec3 here = RootObj->LocalPosition();
  UIHelper::SetTweenPosition(ItemRootTweenPosPop, here, here + offset);
  UIHelper::SetTweenPosition(ItemRootTweenPosPushToUp, here - offset, here);
  UIHelper::SetTweenPosition(ItemRootTweenPosPushToDown, here + offset, here);
}

float ItemTweenBase::PlayTweenAnimation(int group, Finished finishCallBack) {
  const auto tweens = engine::TweensBelow(RootObj);
  const bool plays = std::ranges::any_of(tweens, [group](const auto& tween) { return tween->group == group; });
  VoidFunctionCallback finished;
  if (finishCallBack)
    finished = {*this, [=, this] {
                  // `plays` is fixed at the start, but the indices are read through `this` at the
                  // end, so a ReloadIndex in between shows here.
                  if (plays) finishCallBack(mWrapIndex, mRealIndex);
                }};
  return UIHelper::PlayTweenWithGroup(RootObj, group, finished);
}
