#pragma once

#include "base/Callback.h"
#include "engine/math/curve.h"
#include "engine/node.h"
#include "engine/ui/ease.h"

#include <span>
#include <vector>

namespace engine {

// Changes a property of its node over time. The classes in tween_kinds.h define which; layout files write them as "~ …"
// lines. It plays while it is enabled, and disables itself at its end.
class Tween : public Component {
public:
  enum class Style : std::int32_t { Once, Loop, PingPong };  // the last two run until they are switched off

  float delay = 0, duration = 1;  // seconds
  Ease ease = Ease::Linear;
  Curve curve;  // what the eased progress becomes; without keys it stays as it is
  Style style = Style::Once;
  int group = 0;            // a screen plays parts of its animation apart
  bool withScreen = false;  // plays when the screen comes, and backwards when it goes
  VoidFunctionCallback onFinished;
  static void DescribeTween(auto& v) {
    v("delay", &Tween::delay);
    v("duration", &Tween::duration);
    v("ease", &Tween::ease);
    v("curve", &Tween::curve);
    v("style", &Tween::style);
    v("group", &Tween::group);
    v("withScreen", &Tween::withScreen);
  }

  void Play(bool forward = true);                     // from its current position
  void Start(float newDuration, float newDelay = 0);  // once, from its beginning
  void ResetToBeginning();                            // of the direction in which it played last; waits its delay again
  void Sample(float factor, bool finished = false);   // shows this moment, from 0 to 1

  float Factor() const { return factor_; }
  bool Forward() const { return forward_; }
  float EndTime() const { return delay + duration; }

  virtual void SetStartToCurrentValue() {}
  virtual void SetEndToCurrentValue() {}

  void OnUpdate() override;

protected:
  // `factor` is eased: it can briefly leave 0 … 1.
  virtual void Show(float factor, bool finished) = 0;

private:
  void Advance(float seconds);

  float factor_ = 0, waited_ = 0;
  bool forward_ = true, fresh_ = true;
};

// The tweens of a node and all below it.
std::vector<Ref<Tween>> TweensBelow(const Ref<Node>& node, Include include = Include::Active);

}  // namespace engine
