#include "engine/ui/play_tween.h"

#include "engine/engine.h"
#include "engine/ui/leaving.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace engine {

// ---- UIPlayTween: the tweens of a screen

std::vector<Ref<Tween>> UIPlayTween::Own(Include include) const {
  const auto belongs = [this](const Ref<Tween>& tween) {
    const engine::Node* root = &tween->Node();
    while (root != &Node() && !root->Get<UIPlayTween>()) root = root->Parent().get();
    return tween->withScreen && root == &Node();
  };
  auto tweens = TweensBelow(&Node(), include);
  std::erase_if(tweens, std::not_fn(belongs));
  return tweens;
}

void UIPlayTween::PlayFromStart() {
  appears_ = true;
  Play(true);
}

void UIPlayTween::Play(bool forward) {
  // What is hidden now may be shown later. If it left with the screen the last time, this brings it back to its place.
  if (forward)
    for (const Ref<Tween>& tween : Own(Include::All))
      if (!tween->Node().Active() && !tween->Forward()) tween->ResetToBeginning();
  playing_ = Own();
  const bool fromStart = forward && std::exchange(appears_, false);
  for (const Ref<Tween>& tween : playing_) {
    tween->Play(forward);
    if (fromStart) tween->ResetToBeginning();
  }
  plays_ = true;
  forward_ = forward;
}

void UIPlayTween::PlayAway() {
  const auto tweens = Own();
  float seconds = 0;
  for (const Ref<Tween>& tween : tweens) seconds = std::max(seconds, tween->duration);
  ShowLeaving(Node(), seconds, [&tweens](float passed) {
    for (const Ref<Tween>& tween : tweens)
      if (tween->duration > 0) tween->Sample(std::max(1 - passed / tween->duration, 0.0f));
  });
  for (const Ref<Tween>& tween : tweens) tween->Sample(tween->Factor());
}

// Tweens that were hidden or destroyed in the meantime count as finished.
void UIPlayTween::OnUpdate() {
  const auto plays = [](const Ref<Tween>& tween) {
    return tween && tween->Running() && tween->style == Tween::Style::Once;
  };
  if (plays_ && std::ranges::none_of(playing_, plays)) Finish();
}

// Hiding a screen during its closing animation finishes the animation, since other code waits for its end.
void UIPlayTween::OnDisable() {
  if (!plays_ || forward_) return;
  MainThread::Post([self = Ref<UIPlayTween>(this)] {
    if (self && self->plays_ && !self->Running()) self->Finish();
  });
}

void UIPlayTween::Finish() {
  plays_ = false;
  playing_.clear();
  onFinished();
}

// ---- UIButtonTween: the tweens of a button

std::vector<Ref<Tween>> UIButtonTween::Tweens() const {
  auto tweens = TweensBelow(tweenTarget ? tweenTarget : &Node());
  std::erase_if(tweens, [this](const Ref<Tween>& tween) { return TweenGroup != -1 && tween->group != TweenGroup; });
  return tweens;
}

void UIButtonTween::Click() {
  if (invalidFlag || !Enabled()) return;
  const bool toggled = (direction_ % 2 == 0) != Reverse;
  for (const Ref<Tween>& tween : Tweens()) {
    if (RestTween) tween->ResetToBeginning();
    tween->Play(Diretion == Direction::Toggle ? toggled : Diretion == Direction::Forward);
  }
  ++direction_;
}

}  // namespace engine
