#include "engine/ui/tween.h"

#include "engine/engine.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

// Limits the first step of a tween. The frame that starts it may take long, since it often creates a screen, and would
// otherwise skip the start of the animation.
constexpr float kLongestStart = 1.0f / 30;

}  // namespace

void Tween::Play(bool forward) {
  if (forward && factor_ <= 0) waited_ = 0;
  forward_ = forward;
  fresh_ = true;
  SetEnabled(true);
  Sample(factor_);
}

void Tween::ResetToBeginning() {
  if (style == Style::PingPong) forward_ = true;  // it may be on its way back
  factor_ = forward_ ? 0 : 1;
  waited_ = 0;
  Sample(factor_);
}

void Tween::Start(float newDuration, float newDelay) {
  duration = newDuration;
  delay = newDelay;
  style = Style::Once;
  forward_ = fresh_ = true;
  factor_ = waited_ = 0;
  SetEnabled(true);
}

void Tween::Sample(float factor, bool finished) {
  const float eased = Eased(ease, factor);
  Show(curve ? curve.At(eased) : eased, finished);
}

void Tween::OnUpdate() {
  const float delta = Time().delta;
  Advance(std::exchange(fresh_, false) ? std::min(delta, kLongestStart) : delta);
}

void Tween::Advance(float seconds) {
  if (waited_ < delay) {
    waited_ += seconds;
    if (waited_ < delay) return;
    seconds = waited_ - delay;
  }
  const float way = duration > 0 ? seconds / duration : 1;
  factor_ += forward_ ? way : -way;
  const bool ends = forward_ ? factor_ >= 1 : factor_ <= 0;
  if (ends && style == Style::Once) {
    factor_ = forward_ ? 1 : 0;
    SetEnabled(false);
    Sample(factor_, true);
    return onFinished();
  }
  if (ends && style == Style::Loop) factor_ -= std::floor(factor_);
  if (ends && style == Style::PingPong) {
    const float over = std::fmod(forward_ ? factor_ - 1 : -factor_, 1.0f);
    factor_ = forward_ ? 1 - over : over;
    forward_ = !forward_;
  }
  Sample(factor_);
}

std::vector<Ref<Tween>> TweensBelow(const Ref<Node>& node, Include include) {
  std::vector<Ref<Tween>> tweens;
  if (node) node->Collect(tweens, include);
  return tweens;
}

}  // namespace engine
