#pragma once

#include "engine/ui/touch_router.h"
#include "engine/ui/widget.h"

#include <string>

namespace engine {

// A bar that is filled to its value: progress, or something that the player sets. It draws all of itself, from the
// skin's looks for its sprite: "NAME" below, "NAME.fill" above it, in the widget's colour, and "NAME.thumb" where it
// can be taken hold of. The value is `fillAmount`, and it grows in the direction of `fillMode`.
class Slider : public Sprite, public TouchHandler {
public:
  static constexpr std::string_view kName = "Slider";
  bool hasThumb = false;  // the player moves it
  float thickness = 0;    // of the bar itself, in the middle of the widget; 0: as the widget
  int numberOfSteps = 0;  // values from end to end; 0: any
  static void Describe(auto& v) {
    Sprite::Describe(v);
    v("hasThumb", &Slider::hasThumb);
    v("thickness", &Slider::thickness);
    v("numberOfSteps", &Slider::numberOfSteps);
  }
  Callback<void(float value)> onChange;
  VoidFunctionCallback onDragFinished;

  float Value() const { return fillAmount; }
  void SetValue(float value);  // 0 … 1

  Vec2 NaturalSize() const override { return size; }
  void Fill(Painter& painter) const override;

private:
  bool Upright() const { return fillMode == FillMode::BottomToTop || fillMode == FillMode::TopToBottom; }
  bool Backwards() const { return fillMode == FillMode::RightToLeft || fillMode == FillMode::TopToBottom; }
  Rect Bar() const;
  float Margin() const;  // at both ends: the thumb's centre stays this far inside
  void FollowFinger(const Pointer& pointer);

  void OnClick(const Pointer& pointer) override;
  bool TakesDrag(Vec2 way) const override;
  void OnDrag(const Pointer& pointer) override { FollowFinger(pointer); }
  void OnDragEnd(const Pointer&) override { onDragFinished(); }
};

}  // namespace engine
