#include "widgets/tips/HeldTip.h"

#include "base/Clock.h"
#include "engine/engine.h"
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

void HeldTip::Open(const Ref<Node>& owner, TipsType place) {
  constexpr double kHold = 0.1;  // seconds of holding until the tip appears
  mHeld = owner;
  mPlace = place;
  mShowTime = Clock::Now() + kHold;
  UpdateActive(mTipRoot, false);
  ActiveRoot(true);
}

void HeldTip::OnUpdate(float) {
  if (!mTipRoot || mTipRoot->ActiveSelf() || Clock::Now() <= mShowTime) return;
  mTipRoot->SetActive(true);
  ResetTipPosition();
  UICommonUtil::PlayTweenByTarget(mTipRoot, UICommonUtil::kAllGroups, true, {}, false, true);
}

namespace {

// The direction from the owner to the tip, by TipsType: x to the right, y up.
constexpr Vec2 kWays[] = {{-1, 0}, {-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}};

// Tip_Auto: towards the middle of the screen.
Vec2 WayFor(TipsType place, Vec2 owner) {
  if (place != TipsType::Tip_Auto) return kWays[std::size_t(place)];
  return {owner.x >= 0 ? -1.f : 1.f, owner.y >= 0 ? -1.f : 1.f};
}

float KeepInside(float value, float size, float low, float high) {
  return std::clamp(value, low + size / 2, std::max(high - size / 2, low + size / 2));
}

}  // namespace

void HeldTip::ResetTipPosition() {
  constexpr float kGap = 1.05f, kRim = 10;
  const Ref<Node> parent = mTipRoot->Parent();
  const Ref<engine::Widget> tip = mTipRoot->Get<engine::Widget>(), screen = parent->Get<engine::Widget>();
  const Ref<engine::TouchArea> area = mHeld ? mHeld->GetBelow<engine::TouchArea>() : nullptr;
  if (!area) return;
  engine::Arrange(*mTipRoot);  // new texts change the tip's size

  const engine::Rect box = area->Area();
  const auto here = [&](Vec2 point) { return engine::FromScreen(*parent, engine::ToScreen(area->Node(), point)); };
  const Vec2 low = here({box.x, box.y}), high = here({box.x + box.width, box.y + box.height});
  const Vec2 owner = (low + high) * 0.5f, size = high - low, way = WayFor(mPlace, owner);
  const float aside = way.y == 0 ? size.x : 0;  // above and below, the tip may cover the owner's width
  const Vec2 place = owner + Vec2{way.x * (tip->size.x + aside), way.y * (tip->size.y + size.y) * kGap} * 0.5f;

  const auto& safe = engine::Module<engine::SafeArea>();
  const Vec2 edge = screen->size * 0.5f - Vec2{kRim, kRim};
  mTipRoot->SetLocalPosition({KeepInside(place.x, tip->size.x, safe.left - edge.x, edge.x - safe.right),
                              KeepInside(place.y, tip->size.y, safe.bottom - edge.y, edge.y - safe.top), 0});
}
