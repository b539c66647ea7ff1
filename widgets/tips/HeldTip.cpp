#include "widgets/tips/HeldTip.h"

#include "base/Clock.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/ui/arrange.h"
#include "engine/ui/touch.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

using engine::Node;
using engine::Vec2;

void HeldTip::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI CloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), std::move(CloseUI));
  ActiveRoot(false);
}
void HeldTip::HideUI() {
  UpdateActive(mTipRoot, false);
  UIBase::HideUI();
}

void HeldTip::Open(const Ref<Node>& owner, TipsType place, double hold) {
  mHeld = owner;
  mPlace = place;
  mShowTime = Clock::Now() + hold;
  UpdateActive(mTipRoot, false);
  ActiveRoot(true);
}

void HeldTip::OnUpdate(float) {
  if (!mHeld || !mHeld->Active()) return HideUI();  // its screen was closed or covered
  if (!mTipRoot || mTipRoot->ActiveSelf() || Clock::Now() <= mShowTime) return;
  mTipRoot->SetActive(true);
  Place(mTipRoot, mHeld, mPlace);
  UICommonUtil::PlayTweenByTarget(mTipRoot, UICommonUtil::kAllGroups);
}

namespace {

// The direction from the owner to the tip, by TipsType: x to the right, y up.
constexpr Vec2 kWays[] = {{-1, 0}, {-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}};

// Tip_Auto: towards the middle of the screen. A hand would cover what is below its finger.
Vec2 WayFor(TipsType place, Vec2 owner, bool fingerHasRoomAside) {
  if (place != TipsType::Tip_Auto) return kWays[std::size_t(place)];
  return {owner.x >= 0 ? -1.f : 1.f, owner.y < 0 ? 1.f : fingerHasRoomAside ? 0.f : -1.f};
}

float KeepInside(float value, float size, float low, float high) {
  return std::clamp(value, low + size / 2, std::max(high - size / 2, low + size / 2));
}

}  // namespace

void HeldTip::Place(const Ref<Node>& tip, const Ref<Node>& owner, TipsType place) {
  constexpr float kGap = 1.05f, kRim = 10, kFingertip = 170;
  const Ref<Node> parent = tip->Parent();  // as large as the screen
  const Ref<engine::TouchArea> area = owner ? owner->GetBelow<engine::TouchArea>() : nullptr;
  if (!area) return;
  engine::Arrange(*tip);  // new texts change the tip's size

  const engine::Rect box = area->Area();
  const auto here = [&](Vec2 point) { return engine::FromScreen(*parent, engine::ToScreen(area->Node(), point)); };
  const Vec2 low = here({box.x, box.y}), high = here({box.x + box.width, box.y + box.height});
  const Vec2 middle = (low + high) * 0.5f, own = tip->Get<engine::Widget>()->size;
  const bool finger = engine::Module<engine::Input>().LastByFinger();
  const float covered = finger ? kFingertip : 0;
  const Vec2 size{std::max(high.x - low.x, covered), std::max(high.y - low.y, covered)};

  const auto& safe = engine::Module<engine::SafeArea>();
  const Vec2 edge = engine::Canvas::Of(*parent)->Size() * 0.5f - Vec2{kRim, kRim};
  const float left = safe.left - edge.x, right = edge.x - safe.right;
  const float free = (middle.x >= 0 ? middle.x - left : right - middle.x) - size.x / 2;
  const Vec2 way = WayFor(place, middle, finger && free >= own.x);
  const float aside = way.y == 0 ? size.x : 0;  // above and below, the tip may cover the owner's width
  const Vec2 at = middle + Vec2{way.x * (own.x + aside), way.y * (own.y + size.y) * kGap} * 0.5f;
  tip->SetLocalPosition(
      {KeepInside(at.x, own.x, left, right), KeepInside(at.y, own.y, safe.bottom - edge.y, edge.y - safe.top), 0});
}
