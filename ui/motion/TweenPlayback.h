#pragma once

#include "engine/ui/tween_kinds.h"

#include <span>

// Plays the tweens of an object and all below it. Their group is a number that lets a screen play parts of its
// animation apart. Nothing happens for a missing object; times are seconds.
namespace UICommonUtil {

inline constexpr int kAllGroups = -1;

struct TweenOptions {
  bool Forward = true;
  bool isReset = true;           // false: tweens continue from where they are, for what opens and closes
  bool includeInactive = false;  // those of hidden objects too
  // When the longest tween has ended, at once if there is none. Never after a scene switch.
  VoidFunctionCallback OnFinish{};
  bool isForceCallback = false;  // false: OnFinish is only called after playing backwards
};
// A group without a tween is a problem of the screen.
void PlayTweenByTarget(const Ref<engine::Node>& tran, int TweenGroup, const TweenOptions& how = {});
void ResetTweenByTarget(const Ref<engine::Node>& tran, int TweenGroup = kAllGroups, bool includeInactive = false);

// Plays all tweens from their beginning. `OnFinish` is always called.
void PlayAnimation(const Ref<engine::Node>& Root, bool isForward = true, const VoidFunctionCallback& OnFinish = {});

using Tweens = std::span<const Ref<engine::Tween>>;
void PlayTweener(Tweens tweens, int TweenGroup);
void PlayTweener(Tweens tweens, const VoidFunctionCallback& OnFinish = {});

}  // namespace UICommonUtil

// Here a group is exactly that group, unless stated otherwise.
namespace UIHelper {

// The result is how long it takes. A group without a tween calls back at once, and is a problem of the screen.
float PlayTweenWithGroup(const Ref<engine::Node>& obj, int group, const VoidFunctionCallback& OnFinish = {},
                         bool isForward = true, bool isBegin = true, bool includeInactive = false);
void EnableTweenWithGroup(const Ref<engine::Node>& obj, int group, bool enable, bool includeInactive = false);

// With kAllGroups for all.
void PlayAniWithObj(const Ref<engine::Node>& obj,
                    int group = UICommonUtil::kAllGroups);  // and shows the effect below it

// As code writes positions: against the parent.
void SetTweenPosition(const Ref<engine::TweenPosition>& tween, engine::Vec3 from, engine::Vec3 to);
void SetTweenPositionFrom(const Ref<engine::TweenPosition>& tween, engine::Vec3 from);
void SetTweenPositionTo(const Ref<engine::TweenPosition>& tween, engine::Vec3 to);

// ---- Nothing in the game calls what follows.
engine::Vec3 GetTweenPositionTo(const Ref<engine::Node>& obj);  // 2³¹ in all three when it has none

}  // namespace UIHelper

namespace GameUtil {

// One tween from its beginning; a given callback takes the place of those it had.
void PlayForwardTweenAnimation(const Ref<engine::Tween>& tween, const VoidFunctionCallback& OnFinished = {});

}  // namespace GameUtil
