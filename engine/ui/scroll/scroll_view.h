#pragma once

#include "engine/ui/touch_router.h"
#include "engine/ui/widget.h"

namespace engine {

enum class Scrolling : std::uint8_t { Vertical, Horizontal, Free };

// A window on something larger: its first child. The player drags that, flings it, or turns the wheel. What else it
// holds stays where it is.
//
// Offsets are in units from the start of the list; they increase towards its end.
class ScrollView : public Component, public TouchHandler {
public:
  static constexpr std::string_view kName = "ScrollView";
  Scrolling movement = Scrolling::Vertical;
  bool fromEnd = false;  // starts at the right or bottom edge
  Vec2 margin;           // kept free before the start and behind the end
  float align = 0;       // position of content that is smaller than the view: 0 at the start, 1 at the end
  static void Describe(auto& v) {
    v("movement", &ScrollView::movement);
    v("fromEnd", &ScrollView::fromEnd);
    v("margin", &ScrollView::margin);
    v("align", &ScrollView::align);
  }
  VoidFunctionCallback onDragStarted, onDragFinished, onStoppedMoving;

  Vec2 Offset() const { return offset_; }
  Vec2 LargestOffset() const;
  bool ShowsEnd() const;        // also while it is dragged beyond it
  void SetOffset(Vec2 offset);  // at once, as far as there is content
  void ResetPosition() { SetOffset({}); }
  // Scrolls there smoothly; a greater strength is faster. `onEnd` is always called: true on arrival, false if the
  // player drags the view or something else moves it.
  void SpringTo(Vec2 offset, float strength = 8, Callback<void(bool arrived)> onEnd = {});
  Vec2 OffsetToCenter(const class Node& inside) const;  // at which an object of the content is in the middle
  // The present one if the view shows all of this object. Otherwise it is near the middle, and the view begins with a
  // whole neighbour.
  Vec2 OffsetToShow(const class Node& inside) const;
  Vec2 RestingOffset() const;  // where a fling will end
  bool Moving() const { return dragging_ || springing_ || !(speed_ == Vec2{}); }

  Ref<Widget> Content() const;
  Ref<Widget> View() const { return Node().Get<Widget>(); }

  void Place();  // the content, which changed its size; by itself it does so in each frame

  void OnLateUpdate() override;
  void OnDisable() override;

private:
  bool Along(bool y) const { return movement == Scrolling::Free || (movement == Scrolling::Vertical) == y; }
  Vec2 OnlyAlong(Vec2 way) const { return {Along(false) ? way.x : 0, Along(true) ? way.y : 0}; }
  Vec2 Within(Vec2 offset) const;
  void Drift(float seconds);
  void EndSpring(bool arrived);

  bool TakesDrag(Vec2 way) const override;
  void OnDragStart(const Pointer&) override;
  void OnDrag(const Pointer& pointer) override;
  void OnDragEnd(const Pointer&) override;
  bool OnWheel(float steps) override;
  bool StopsAtTouch() const override;

  Vec2 offset_, speed_;  // units, units a second
  Vec2 dragged_;         // since the last frame
  bool dragging_ = false, springing_ = false;
  Vec2 goal_;
  float strength_ = 0;
  Callback<void(bool)> onSprung_;
};

}  // namespace engine
