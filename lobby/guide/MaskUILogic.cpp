/*
 * Builds the mask from four dark pieces around a hole that follows the target. Take is where data
 * is replaced, so that the tap listener and the effect change along with the target. OnUpdate then
 * steps aside for other screens, looks for a target still missing, moves the hole and counts how
 * long the target can't be tapped.
 */
#include "lobby/guide/MaskUILogic.h"

#include "engine/ui/touch.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "tables/rows_guide.h"
#include "ui/WidgetHelper.h"

#include <algorithm>

using engine::Node;
using engine::Vec2;

namespace {
constexpr const char* kPieces[] = {"Above", "Below", "Left", "Right"};
}

void MaskUILogic::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI CloseUI) {
  Screen::Init(std::move(Owner), std::move(UIObj), std::move(CloseUI));
  ActiveRoot(false);
}

void MaskUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  const auto data = param.As<MaskData>();
  // A Param of another type counts as empty data: everything is covered, without a hole.
  Take(data ? *data : MaskData{});
}
void MaskUILogic::HideUI() {
  // Detaches the listener and ends the effect, so a later tap on the old target doesn't call
  // Follow.
  Take({});
  Screen::HideUI();
}

void MaskUILogic::Take(MaskData data) {
  // Must run while mData still holds the old target. mPoints was set with a target present, so the
  // second test is for one that has gone since.
  if (mPoints && mData.Target) UIEventListener::Get(mData.Target)->onClick -= {this, &MaskUILogic::OnTapped};
  mData = std::move(data);
  mInVain = 0;
  // Steps that continue by themselves don't listen for taps.
  mPoints = mData.Step && mData.Target && !mData.Step->autoNextStep;
  if (mPoints) UIEventListener::Get(mData.Target)->onClick += {this, &MaskUILogic::OnTapped};
  for (const char* piece : kPieces) UpdateAlpha(Find<engine::Widget>(piece), float(mData.Alpha) / 255);
  Cover(true);
  mEffect.reset();
  if (mData.Target && !mData.EffectResName.empty())
    mEffect = UIHelper::PointAt(mData.Target, mData.EffectResName, Find<Node>("Mask"));
  Surround();
}

void MaskUILogic::Cover(bool covers) {
  mCovers = covers;
  UIHelper::EnableComponent(mRoot->Get<engine::TouchArea>(), covers);
  for (const char* piece : kPieces) UpdateActive(piece, covers);
  UpdateActive("Mask", covers && mData.Target);
}

void MaskUILogic::OnTapped(Ref<Node>) { FunctionGuideSubsystem::Follow(*mData.Step); }

void MaskUILogic::OnUpdate(float DeltaTime) {
  if (const bool covers = !FunctionGuideSubsystem::IsDisturbed(); covers != mCovers) Cover(covers);
  // While something else is in front, mInVain stands still, so that time doesn't use up the
  // patience.
  if (!mData.Step || !mCovers) return;
  if (!mData.Target) FindTarget();
  Surround();
  constexpr float kPatience = 10;
  const auto area = mData.Target ? mData.Target->GetBelow<engine::TouchArea>() : nullptr;
  const bool canBeTapped = area && area->Enabled() && UIEventListener::CanTriggerEvent();
  const bool points = !mData.Step->autoNextStep && FunctionGuideSubsystem::CanUseCompoentCheck(mData.Step);
  // Counts only an unbroken stretch: after 9 s in vain, a single frame in which the target can be
  // tapped starts it at 0 again.
  mInVain = !points || canBeTapped ? 0 : mInVain + DeltaTime;
  if (mInVain > kPatience) FunctionGuideSubsystem::GiveUpLesson(mData.Step->id);
}

// Another screen may have covered it in the moment in which its step began.
void MaskUILogic::FindTarget() {
  const Ref<Node> target = FunctionGuideSubsystem::TargetOf(*mData.Step);
  if (!target) return;
  MaskData found = mData;
  found.Target = target;
  // Take also attaches the listener and the effect to the new target, and restarts mInVain.
  Take(std::move(found));
}

// Without a target the hole has no size.
void MaskUILogic::Surround() {
  constexpr float kRim = 5;
  Vec2 low, high;
  if (const auto widget = mData.Target ? mData.Target->Get<engine::Widget>() : nullptr) {
    const engine::Rect area = widget->Area();
    // Converts by way of the screen, from the target's coordinates to the mask's; the rim is added
    // afterwards, so the target's scale doesn't affect it.
    const auto here = [&](Vec2 point) { return engine::FromScreen(*mRoot, engine::ToScreen(*mData.Target, point)); };
    low = here({area.x, area.y}) - Vec2{kRim, kRim};
    high = here({area.x + area.width, area.y + area.height}) + Vec2{kRim, kRim};
  }
  mRoot->Get<engine::TouchArea>()->hole = {low.x, low.y, high.x - low.x, high.y - low.y};
  Put("Mask", low, high);
  const Vec2 half = mRoot->Get<engine::Widget>()->size * 0.5f;
  // For a root of 1000 x 600 and a hole from (100, 50) to (200, 90), Above spans y 90 to 300 and
  // Below -300 to 50, both at full width. Left spans x -500 to 100 and Right 200 to 500, both only
  // between y 50 and 90, so no pieces overlap.
  Put("Above", {-half.x, high.y}, half);
  Put("Below", half * -1, {half.x, low.y});
  Put("Left", {-half.x, low.y}, {low.x, high.y});
  Put("Right", {high.x, low.y}, {half.x, high.y});
}

void MaskUILogic::Put(std::string_view name, Vec2 low, Vec2 high) {
  const Ref<engine::Widget> piece = Find<engine::Widget>(name);
  piece->Node().SetLocalPosition({(low.x + high.x) / 2, (low.y + high.y) / 2, 0});
  // A hole that reaches past the edge would give a negative size: with its top at 320 and the
  // root's at 300, Above would be -20 high, and becomes 0.
  piece->size = {std::max(0.f, high.x - low.x), std::max(0.f, high.y - low.y)};
}
