#pragma once

#include "ui/Refreshing.h"
#include "ui/motion/TweenPlayback.h"

// The page that a tab has opened slides into its place. The animation is in the screen's layout, below what holds the
// pages:
//
//   ~ position 30,0..0,0 0.2 group=21 ease=QuadEaseOut
//
// A page that only shows its data again stays in place.
inline void SlideIn(const Ref<engine::Node>& pages) {
  if (!Refreshing::Ins().now) UICommonUtil::PlayTweenByTarget(pages, 21);
}
