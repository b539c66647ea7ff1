#include "engine/ui/scroll/scroll_bar.h"

#include "engine/engine.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/skin.h"

#include <algorithm>

namespace engine {
namespace {

constexpr float kFadeDelay = 0.8f, kFadeTime = 0.4f;  // seconds
constexpr float kRestAlpha = 0.25f;  // share of its alpha while nothing moves, so that long lists can be recognised
constexpr float kWorth = 16;         // units that are hidden; less is only a rim, such as a shadow's
constexpr float kWidth = 3, kInset = 2, kShortest = 36;  // units; it is at the edge, where there is no content

// Darkens an edge behind which there is more content. `inwards` points from the edge into the view.
void DrawEdge(Painter& painter, Rect area, Vec2 inwards, float hidden) {
  constexpr int kSteps = 8;
  constexpr float kWidth = 24, kStep = kWidth / kSteps, kDarkest = 0.5f;
  const float shown = Clamp01(hidden / kWidth);
  if (shown <= 0) return;
  for (int i = 0; i < kSteps; ++i) {
    Rect strip = area;
    const float at = float(i) * kStep;
    if (inwards.x != 0) {
      strip.x = inwards.x > 0 ? area.x + at : area.x + area.width - at - kStep;
      strip.width = kStep;
    }
    if (inwards.y != 0) {
      strip.y = inwards.y > 0 ? area.y + at : area.y + area.height - at - kStep;
      strip.height = kStep;
    }
    const float part = 1 - (float(i) + 0.5f) / kSteps;
    Module<Skin>().Draw(painter, "scroll.edge", strip, {{1, 1, 1, kDarkest * shown * part * part}, false, false});
  }
}

}  // namespace

void ScrollBar::OnUpdate() {
  const Ref<class Node> parent = Node().Parent();
  const Ref<ScrollView> view = parent ? parent->Get<ScrollView>() : nullptr;
  rested_ = view && view->Moving() ? 0 : rested_ + Time().delta;
}

void ScrollBar::Fill(Painter& painter) const {
  const Ref<class Node> parent = Node().Parent();
  const Ref<ScrollView> view = parent ? parent->Get<ScrollView>() : nullptr;
  const Ref<Widget> window = view ? view->View() : nullptr;
  if (!window) return;
  const Vec2 most = view->LargestOffset(), at = view->Offset();
  const Rect area = window->Area();
  const float faded = (rested_ - kFadeDelay) / kFadeTime;
  // Start and length of the thumb on a side of the given length.
  const auto thumb = [&](float length, float more, float offset) {
    const float part = std::max(length * length / (length + more), kShortest);
    const float start = (length - part) * Clamp01(offset / more);
    return std::pair{view->fromEnd ? length - part - start : start, part};
  };
  const auto draw = [&](Rect bar) {
    Module<Skin>().Draw(painter, "scrollbar", bar, {{1, 1, 1, color.a * Lerp(1, kRestAlpha, faded)}, false, false});
  };
  const float back = view->fromEnd ? -1 : 1;
  DrawEdge(painter, area, {0, -back}, std::min(at.y, most.y));
  DrawEdge(painter, area, {0, back}, most.y - at.y);
  DrawEdge(painter, area, {back, 0}, std::min(at.x, most.x));
  DrawEdge(painter, area, {-back, 0}, most.x - at.x);
  if (most.y >= kWorth) {
    const auto [start, length] = thumb(area.height - 2 * kInset, most.y, at.y);
    draw({area.x + area.width - kWidth, area.y + area.height - kInset - start - length, kWidth, length});
  }
  if (most.x >= kWorth) {
    const auto [start, length] = thumb(area.width - 2 * kInset, most.x, at.x);
    draw({area.x + kInset + start, area.y, length, kWidth});
  }
}

}  // namespace engine
