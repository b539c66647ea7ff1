/*
 * Flies copies of one hidden template between two world positions. The static calls fetch the
 * screen through UISubsystem and hand each flight to Play, which takes an idle copy or makes one,
 * aims its tweens and sets how long it stays in use. OnUpdate counts that time down and hides the
 * copy at zero, which makes it available to Play again.
 */
#include "widgets/currency/TrailingUILogic.h"

#include "engine/ui/tween_kinds.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "ui/UISubsystem.h"
#include "ui/motion/Effects.h"

#include <algorithm>
#include <utility>

using engine::Vec3;

namespace {

constexpr std::int32_t kNoCurrency = 0;  // the neutral trail
// The names are those of nodes inside the template. Play looks them up in each copy and switches
// on the one whose currency matches.
constexpr struct {
  std::int32_t currency;
  std::string_view name;
} kTrails[] = {
    {kNoCurrency, "razi_ui_TaskFrame_tuowei1"},
    {PROTO_ITEMPACK::CurrencyType_Silver, "razi_ui_TaskFrame_huobituowei_chaopiao"},
    {PROTO_ITEMPACK::CurrencyType_Medals, "razi_ui_TaskFrame_huobituowei_jungongzhang"},
    {PROTO_ITEMPACK::CurrencyType_Gold, "razi_ui_TaskFrame_huobituowei_jintiao"},
};

}  // namespace

// ---- starting and stopping trails

void TrailingUILogic::PlayTrailingAnimation(const Object& from, const Object& to, std::int32_t currency, int index,
                                            float apart) {
  if (from && to) PlayTrailingAnimation(from->Position(), to->Position(), currency, index, apart);
}
void TrailingUILogic::PlayTrailingAnimation(Vec3 from, Vec3 to, std::int32_t currency, int index, float apart) {
  IsPlay = true;
  UISubsystem::GetUIPlugin<TrailingUILogic>([=](const Ref<TrailingUILogic>& ui) {
    if (!ui) return;
    ui->ShowUI({});
    // With 0.1 s apart, index 0 starts at once and index 3 waits 0.3 s.
    ui->Play(from, to, currency, float(index) * apart);
  });
}
void TrailingUILogic::PlayTrailingSpecialAnimation(const Object& from, const Object& to, int index) {
  PlayTrailingAnimation(from, to, kNoCurrency, index);
}
void TrailingUILogic::StopTrailingAnimation() {
  // Clears the flag and leaves early if nothing has started since the last stop, so that the
  // screen isn't requested for nothing.
  if (!std::exchange(IsPlay, false)) return;
  UISubsystem::GetUIPlugin<TrailingUILogic>([](const Ref<TrailingUILogic>& ui) {
    if (ui) std::ranges::for_each(ui->mTweenItem, &TweenItem::Stop);
  });
}

// ---- the screen on which the trails fly

void TrailingUILogic::Init(Ref<UIBase> Owner, Object UIObj, OnDelegateCloseUI CloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), std::move(CloseUI));
  ActiveRoot(false);
}
void TrailingUILogic::LoadResource() {
  need("Tween", mTweenTmp);
  UpdateActive(mTweenTmp, false);
}
void TrailingUILogic::Play(Vec3 from, Vec3 to, std::int32_t currency, float delay) {
  if (!mTweenTmp) return;
  // A copy is free once its time has run out. If none is, the list grows, and insert returns the
  // new element's iterator because the old one may no longer be valid.
  auto item = std::ranges::find_if(mTweenItem, [](const TweenItem& one) { return one.left <= 0; });
  if (item == mTweenItem.end()) item = mTweenItem.insert(item, {NewUIObjectInstance(mTweenTmp)});
  UpdateActive(item->object, true);
  constexpr float kAfterwards = 0.2f;  // seconds after the last tween
  // Set before the loop, so that a copy without tweens is also given back, after 0.2 s.
  item->left = kAfterwards;
  for (const Ref<engine::Tween>& tween : engine::TweensBelow(item->object, engine::Include::All)) {
    if (const auto way = RefCast<engine::TweenPosition>(tween)) {
      way->space = engine::TweenPosition::Space::World;
      way->from = from;
      way->to = to;
    }
    tween->delay = delay;
    tween->Play();
    tween->ResetToBeginning();
    // The copy stays in use until its longest tween is over: if the latest ends at 1.3 s, left
    // becomes 1.5. The delay must be set before EndTime is read.
    item->left = std::max(item->left, tween->EndTime() + kAfterwards);
  }
  // Goes through the whole table, since a copy that is used again may still have the trail of its
  // last flight switched on.
  for (const auto& trail : kTrails)
    UIHelper::PlayParitcle(GetUIGameObject(item->object, trail.name), trail.currency == currency);
}

void TrailingUILogic::OnUpdate(float DeltaTime) {
  for (TweenItem& item : mTweenItem)
    if (item.left > 0 && (item.left -= DeltaTime) <= 0) item.Stop();
}

void TrailingUILogic::TweenItem::Stop() {
  left = 0;
  UpdateActive(object, false);
}
