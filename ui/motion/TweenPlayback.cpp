/*
 * Starts, rewinds and switches tweens on an object and below it, and tells the caller when they
 * are done. Exactly and OfGroup choose the tweens and Play sets each of them going. The end is
 * found in two ways: functions of UICommonUtil set a timer for the longest time, while
 * PlayTweenWithGroup hangs the callback on the tween that ends last. The timer runs apart from the
 * tweens, so stopping one of them doesn't hold its callback back.
 */
#include "ui/motion/TweenPlayback.h"

#include "core/event/TimerSubsystem.h"
#include "engine/engine.h"
#include "engine/particles/system.h"
#include "engine/ui/arrange.h"
#include "engine/ui/problems.h"

#include <algorithm>

using engine::Include;
using engine::Node;
using engine::Tween;
using engine::TweenPosition;
using engine::Vec3;
using UICommonUtil::kAllGroups;

namespace {

// Here -1 is a group number like any other and doesn't mean all groups; that meaning exists only
// in OfGroup.
std::vector<Ref<Tween>> Exactly(const Ref<Node>& obj, int group, bool includeInactive) {
  auto tweens = TweensBelow(obj, includeInactive ? Include::All : Include::Active);
  std::erase_if(tweens, [group](const Ref<Tween>& tween) { return tween->group != group; });
  return tweens;
}
std::vector<Ref<Tween>> OfGroup(const Ref<Node>& obj, int group, bool includeInactive = false) {
  if (group != kAllGroups) return Exactly(obj, group, includeInactive);
  return TweensBelow(obj, includeInactive ? Include::All : Include::Active);
}

// Inactive tweens count: those of hidden objects needn't play.
void ReportMissing(const Ref<Node>& obj, int group) {
  if (Exactly(obj, group, true).empty())
    engine::Module<engine::UiProblems>().Add("{0}: there is no tween of group {1}", obj->name, group);
}

// Sets the direction first: a tween that plays backwards begins at its end.
void Play(Tween& tween, bool forward, bool fromBeginning) {
  tween.Play(forward);
  if (fromBeginning) tween.ResetToBeginning();
}

// An empty callback sets no timer, so callers pass OnFinish on without checking it.
void CallAfter(float seconds, const VoidFunctionCallback& call) {
  if (call) TimerSubsystem::After(seconds, call);
}

// Null entries are skipped, and a list without tweens gives 0, so the timer set with it has no
// wait. Times of 0.3 and 0.5 give 0.5, since the tweens run side by side.
template <class F> float Longest(UICommonUtil::Tweens tweens, F&& time) {
  float longest = 0;
  for (const Ref<Tween>& tween : tweens)
    if (tween) longest = std::max(longest, time(*tween));
  return longest;
}
float DurationOf(const Tween& tween) { return tween.duration; }

}  // namespace

// ---- callbacks by a timer

void UICommonUtil::PlayTweenByTarget(const Ref<Node>& tran, int TweenGroup, const TweenOptions& how) {
  if (!tran) return;
  const auto tweens = OfGroup(tran, TweenGroup, how.includeInactive);
  if (tweens.empty() && TweenGroup != kAllGroups) ReportMissing(tran, TweenGroup);
  for (const Ref<Tween>& tween : tweens) Play(*tween, how.Forward, how.isReset);
  // The wait is the latest EndTime here, while PlayAnimation and PlayTweener count the plain
  // duration.
  if (!how.Forward || how.isForceCallback)
    CallAfter(Longest(tweens, [](const Tween& one) { return one.EndTime(); }), how.OnFinish);
}

void UICommonUtil::ResetTweenByTarget(const Ref<Node>& tran, int TweenGroup, bool includeInactive) {
  for (const Ref<Tween>& tween : OfGroup(tran, TweenGroup, includeInactive)) {
    tween->ResetToBeginning();
    // Rewinding alone would let an enabled tween run again from its start, so it is switched off
    // too.
    tween->SetEnabled(false);
  }
}

void UICommonUtil::PlayAnimation(const Ref<Node>& Root, bool isForward, const VoidFunctionCallback& OnFinish) {
  if (!Root) return;
  const auto tweens = OfGroup(Root, kAllGroups);
  for (const Ref<Tween>& tween : tweens) Play(*tween, isForward, true);
  CallAfter(Longest(tweens, DurationOf), OnFinish);
}

void UICommonUtil::PlayTweener(Tweens tweens, int TweenGroup) {
  for (const Ref<Tween>& tween : tweens)
    if (tween && tween->group == TweenGroup) Play(*tween, true, true);
}

void UICommonUtil::PlayTweener(Tweens tweens, const VoidFunctionCallback& OnFinish) {
  for (const Ref<Tween>& tween : tweens)
    if (tween) Play(*tween, true, true);
  CallAfter(Longest(tweens, DurationOf), OnFinish);
}

// ---- tweens of one group

float UIHelper::PlayTweenWithGroup(const Ref<Node>& obj, int group, const VoidFunctionCallback& OnFinish,
                                   bool isForward, bool isBegin, bool includeInactive) {
  // Without an object OnFinish isn't called at all, unlike for a group without tweens, which calls
  // back below.
  if (!obj) return 0;
  const auto tweens = Exactly(obj, group, includeInactive);
  // Of several tweens with the same end the first is taken, so OnFinish hangs on a single tween.
  // The iterator stays valid because the list isn't changed before its use.
  const auto last = std::ranges::max_element(tweens, {}, &Tween::EndTime);
  for (const Ref<Tween>& tween : tweens) Play(*tween, isForward, isBegin);
  // An empty OnFinish is assigned as well, which removes a callback left from an earlier play.
  if (last != tweens.end()) {
    (*last)->onFinished = OnFinish;
    return (*last)->EndTime();
  }
  if (OnFinish) ReportMissing(obj, group);
  OnFinish();
  return 0;
}

void UIHelper::EnableTweenWithGroup(const Ref<Node>& obj, int group, bool enable, bool includeInactive) {
  for (const Ref<Tween>& tween : Exactly(obj, group, includeInactive)) tween->SetEnabled(enable);
}

void UIHelper::PlayAniWithObj(const Ref<Node>& obj, int group) {
  if (!obj) return;
  // The temporary list lives until the call returns, which is long enough for the span that
  // PlayTweener takes.
  UICommonUtil::PlayTweener(OfGroup(obj, group));
  // Include::All also finds an effect whose object is hidden; a search among active ones would
  // miss just those that need showing.
  if (const auto effect = obj->GetBelow<engine::ParticleSystem>(Include::All)) effect->Node().SetActive(true);
}

// ---- positions

void UIHelper::SetTweenPosition(const Ref<TweenPosition>& tween, Vec3 from, Vec3 to) {
  SetTweenPositionFrom(tween, from);
  SetTweenPositionTo(tween, to);
}
void UIHelper::SetTweenPositionFrom(const Ref<TweenPosition>& tween, Vec3 from) {
  if (!tween) return;
  tween->CountFromParent();
  tween->from = from;
}
void UIHelper::SetTweenPositionTo(const Ref<TweenPosition>& tween, Vec3 to) {
  if (!tween) return;
  tween->CountFromParent();
  tween->to = to;
}
Vec3 UIHelper::GetTweenPositionTo(const Ref<Node>& obj) {
  const Ref<TweenPosition> tween = obj ? obj->Get<TweenPosition>() : nullptr;
  return tween ? tween->Home() + tween->to : engine::kOne * 2147483648.0f;
}

// ---- a single tween

void GameUtil::PlayForwardTweenAnimation(const Ref<Tween>& tween, const VoidFunctionCallback& OnFinished) {
  if (!tween) return;
  // Without a new callback the tween keeps the one it has, where PlayTweenWithGroup would clear
  // it.
  if (OnFinished) tween->onFinished = OnFinished;
  Play(*tween, true, true);
}
