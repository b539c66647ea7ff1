/*
 * Moves an aim through targets at constant speed and calls back at each one. StartAnimation sorts
 * them along the sweep, Update walks the way, and the end marker with index -1 stops it.
 */
#include "economy/draws/targets/NewTurntableAnimation.h"

#include <algorithm>

void NewTurntableAnimation::StartAnimation(std::vector<Target> targets, engine::Vec2 from, engine::Vec2 to) {
  if (targets.empty()) return;
  if (!std::exchange(mIsForward, !mIsForward)) std::swap(from, to);
  const engine::Vec2 way = to - from;
  std::ranges::stable_sort(targets, {}, [way](const Target& one) { return engine::Dot(one.place, way); });
  mWay = std::move(targets);
  mWay.push_back({-1, to});
  mAim = from;
  AnimationOnMoveHandler(mAim);
}

void NewTurntableAnimation::Update(float seconds) {
  float left = kSpeed * seconds;
  while (!mWay.empty() && left > 0) {
    const engine::Vec2 rest = mWay.front().place - mAim;
    const float far = engine::Length(rest);
    if (far > left) {
      mAim = mAim + rest * (left / far);
      break;
    }
    // The rest of the step carries on to the next target: 15 units pass one 10 away and go 5
    // further.
    left -= far;
    mAim = mWay.front().place;
    const int reached = mWay.front().index;
    // Removed before the callbacks, so IsRunning is already false when the stop handler runs.
    mWay.erase(mWay.begin());
    AnimationOnMoveHandler(mAim);
    if (reached >= 0)
      TargetOnShootHandler(reached);
    else
      return AnimationOnStopHandler();
  }
  if (!mWay.empty()) AnimationOnMoveHandler(mAim);
}
