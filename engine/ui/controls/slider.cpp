/*
 * Draws a bar with an optional thumb and turns touches into a value. Clicks and drags pass through
 * FollowFinger, which reverses the geometry that Fill draws with, and end in SetValue, which
 * snaps, stores and reports. Both directions rely on the same Margin, so the thumb's centre lands
 * under the finger.
 */
#include "engine/ui/controls/slider.h"

#include "engine/engine.h"
#include "engine/ui/skin.h"

#include <algorithm>
#include <cmath>

namespace engine {

void Slider::SetValue(float value) {
  value = Clamp01(value);
  // With 5 steps 0.6 becomes round(2.4) / 4 = 0.5. A single step is left unsnapped, as it would
  // divide by 0.
  if (numberOfSteps > 1) value = std::round(value * float(numberOfSteps - 1)) / float(numberOfSteps - 1);
  // Compared after snapping, so a drag within one step doesn't call onChange again.
  if (value == fillAmount) return;
  fillAmount = value;
  onChange(value);
}

Rect Slider::Bar() const {
  Rect bar = Area();
  if (thickness <= 0) return bar;
  // Refers into `bar`: the shift that centres it needs the old size, so `across` is overwritten
  // last.
  float& across = Upright() ? bar.width : bar.height;
  (Upright() ? bar.x : bar.y) += (across - thickness) / 2;
  across = thickness;
  return bar;
}

float Slider::Margin() const { return hasThumb ? std::min(size.x, size.y) / 2 : 0; }

void Slider::Fill(Painter& painter) const {
  auto& skin = Module<Skin>();
  const Rect bar = Bar();
  const float margin = Margin(), length = Upright() ? bar.height : bar.width, amount = Clamp01(fillAmount);
  skin.Draw(painter, sprite, bar, {{1, 1, 1, color.a}, mirrored, grey});

  // 200 long with margin 20: 0.25 ends at 20 + 0.25 * 160 = 60.
  const float end = margin + amount * (length - 2 * margin);  // distance from its start
  if (amount > 0) {
    // At least as long as it is thick, so that both ends are round; ShowPart hides the rest.
    const float shown = std::min(std::max(end, Upright() ? bar.width : bar.height), length);
    Rect full = bar;
    (Upright() ? full.height : full.width) = shown;
    if (Backwards()) (Upright() ? full.y : full.x) += length - shown;
    painter.ShowPart(full, fillMode, end / shown);
    skin.Draw(painter, sprite + ".fill", full, {color, mirrored, grey});
    // Shows everything again, or the thumb would be cut too.
    painter.ShowPart(full, fillMode, 1);
  }
  if (!hasThumb) return;
  const float at = Backwards() ? length - end : end, side = 2 * margin;
  const Rect area = Area();
  const Rect thumb =
      Upright() ? Rect{area.x, area.y + at - margin, side, side} : Rect{area.x + at - margin, area.y, side, side};
  skin.Draw(painter, sprite + ".thumb", thumb, {{1, 1, 1, color.a}, false, grey});
}

// ---- Slider: input events

void Slider::FollowFinger(const Pointer& pointer) {
  const Vec2 point = FromScreen(Node(), pointer.position);
  const Rect area = Area();
  const float margin = Margin(), length = (Upright() ? area.height : area.width) - 2 * margin;
  // A square widget with a thumb leaves no way to move and would divide by 0.
  if (length <= 0) return;
  const float part = ((Upright() ? point.y - area.y : point.x - area.x) - margin) / length;
  // `part` may lie outside 0 … 1 when the finger does; SetValue clamps it.
  SetValue(Backwards() ? 1 - part : part);
}

void Slider::OnClick(const Pointer& pointer) {
  if (!hasThumb) return;
  FollowFinger(pointer);
  // A tap counts as a whole drag, so listeners hear of its end too.
  onDragFinished();
}

// Other drags go to a list around it, which may scroll in the other direction.
bool Slider::TakesDrag(Vec2 way) const { return hasThumb && (std::abs(way.y) > std::abs(way.x)) == Upright(); }

}  // namespace engine
