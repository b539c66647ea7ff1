#pragma once

#include "engine/ui/touch_router.h"
#include "engine/ui/tween.h"

#include <vector>

namespace engine {

// On the root of a screen: plays the tweens that its layout file marks with `show`, forwards when the screen opens and
// backwards when it closes. A panel inside it that opens and closes by itself has its own UIPlayTween.
class UIPlayTween : public Component {
public:
  static constexpr std::string_view kName = "UIPlayTween";

  // One target, called when the last of them has ended. Set by the caller that plays them.
  VoidFunctionCallback onFinished;
  virtual void Play(bool forward);  // from their current position; forwards from their start if the screen was hidden
  void PlayFromStart();
  void PlayAway();  // backwards, as a picture alone: the caller can hide the panel at once

  void OnEnable() override { appears_ = true; }
  void OnUpdate() override;
  void OnDisable() override;

private:
  std::vector<Ref<Tween>> Own(Include include = Include::Active) const;
  void Finish();
  std::vector<Ref<Tween>> playing_;
  bool plays_ = false, forward_ = true;
  bool appears_ = true;  // the screen hasn't been played since it became visible
};

// Plays the tweens of one group whenever its node is clicked.
class UIButtonTween : public Component, public TouchHandler {
public:
  static constexpr std::string_view kName = "UIButtonTween";
  enum class Direction : std::int32_t { Reverse = -1, Toggle, Forward };

  Ref<engine::Node> tweenTarget;  // the tweens are at or below it; default: its own node
  int TweenGroup = 1;             // -1: all
  Direction Diretion = Direction::Toggle;
  bool Reverse = false;      // a toggle starts backwards
  bool RestTween = false;    // from their beginning
  bool invalidFlag = false;  // clicks play nothing
  static void Describe(auto& v) {
    v("tweenTarget", &UIButtonTween::tweenTarget);
    v("TweenGroup", &UIButtonTween::TweenGroup);
    v("Diretion", &UIButtonTween::Diretion);
    v("Reverse", &UIButtonTween::Reverse);
    v("RestTween", &UIButtonTween::RestTween);
    v("invalidFlag", &UIButtonTween::invalidFlag);
  }

  void Click();

private:
  std::vector<Ref<Tween>> Tweens() const;
  void OnClick(const Pointer&) override { Click(); }
  int direction_ = 0;  // how often it has played
};

}  // namespace engine
