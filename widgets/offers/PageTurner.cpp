/*
 * Keeps a page number within a count and changes it by arrow buttons or by swiping, with a slide
 * in between. `Turn` lets the old page slide out; the callback then has the owner fill the new
 * page through `OnPage` and slides it in. `Show` sets the page directly, without a slide.
 */
#include "widgets/offers/PageTurner.h"

#include "base/Clock.h"
#include "engine/ui/tween_kinds.h"
#include "ui/Refreshing.h"
#include "ui/controls/UIEventListener.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>
#include <cmath>

namespace {

// The old page slides away, and the new one follows it from the other side. The layout adds the rest, such as fading.
void AddSlides(engine::Node& page) {
  constexpr float kWay = 60, kTime = 0.12f;  // units, s
  // Group 1 leaves to the left, 2 enters from the right and 3 enters from the left. Leaving to the
  // right is group 2 played backwards, so it needs no group of its own.
  constexpr struct {
    int group;
    float from, to;
  } kSlides[] = {{1, 0, -kWay}, {2, kWay, 0}, {3, -kWay, 0}};
  for (const auto& slide : kSlides) {
    const auto tween = page.Add<engine::TweenPosition>();
    tween->space = engine::TweenPosition::Space::Place;
    tween->group = slide.group;
    tween->from.x = slide.from;
    tween->to.x = slide.to;
    tween->duration = kTime;
    tween->SetEnabled(false);
  }
}

}  // namespace

void PageTurner::LoadUI() {
  for (const auto& [button, by] : {std::pair("LeftPageButton", -1), {"RightPageButton", 1}})
    AddWidgetClickCallback(Part<engine::Node>(button),
                           {*this, [this, by = by](const Ref<engine::Node>&) { Turn(by); }});
  mMoves = Part<engine::Node>("TweenPage");
  if (mMoves) AddSlides(*mMoves);
  if (const auto touch = UIEventListener::Get(mMoves)) {
    touch->onDragStart += {*this, [this](const Ref<engine::Node>&) { mDragged = 0; }};
    touch->onDrag += {*this, [this](const Ref<engine::Node>&, engine::Vec2 way) { mDragged += way.x; }};
    touch->onDragEnd += {*this, [this](const Ref<engine::Node>&) {
                           constexpr float kTurns = 40;  // units
                           // Moves of 30, 25 and -10 add up to 45, which is enough and turns one
                           // page back; exactly 40 isn't.
                           if (std::abs(mDragged) <= kTurns) return;
                           Refreshing::Ins().returned = false;  // as after a tap: the next page's lists begin again
                           Turn(mDragged > 0 ? -1 : 1);
                         }};
  }
  if (const auto dots = Part<engine::Node>("Dots")) mDots.Take(dots);
}

void PageTurner::Show(int count, int page) {
  mCount = count;
  // A negative `page` keeps the current one: page 4 becomes 2 when only 3 pages are left. The
  // inner `max` gives an empty list the range 0 to 0, as `std::clamp` needs a lower bound that
  // isn't above the upper.
  mPage = std::clamp(page < 0 ? mPage : page, 0, std::max(0, count - 1));
  Mark();
  if (count > 0) OnPage(mPage);
}

void PageTurner::Turn(int by) {
  constexpr double kTurns = 0.4;  // s in which further taps are ignored
  // Adding `mCount` keeps the remainder from being negative: from page 0 of 5, one step back gives
  // (0 - 1 + 5) % 5 = 4. Without a ring the -1 is turned down below.
  const int page = isRing && mCount ? (mPage + by + mCount) % mCount : mPage + by;
  if (page < 0 || page >= mCount || page == mPage || Clock::Now() < mTurned + kTurns) return;
  mTurned = Clock::Now();
  mPage = page;
  Mark();
  const bool next = by > 0;
  const VoidFunctionCallback come = {*this, [this, next] {
                                       // `Show` may have lowered the count while the old page was
                                       // sliding out.
                                       if (mPage < mCount) OnPage(mPage);
                                       if (mMoves) UIHelper::PlayTweenWithGroup(mMoves, next ? 2 : 3);
                                     }};
  if (!mMoves) return come();
  UIHelper::PlayTweenWithGroup(mMoves, next ? 1 : 2, come, next);
}

void PageTurner::Mark() {
  // A ring has both arrows on every page, but only if there is a second page to go to.
  UpdateActive("LeftPageButton", mPage > 0 || (isRing && mCount > 1));
  UpdateActive("RightPageButton", mPage + 1 < mCount || (isRing && mCount > 1));
  if (!Part<engine::Node>("Dots")) return;
  // A single page gets no dots. The values are mere fillers, since only the index decides which
  // dot is chosen.
  std::vector<int> dots(std::size_t(mCount > 1 ? mCount : 0));
  mDots.Show(std::move(dots), [this](Cell<>& dot, int, int index) { dot.UpdateActive("Chosen", index == mPage); });
}
