#include "widgets/toast/ToastUILogic.h"

#include "base/Split.h"
#include "engine/engine.h"
#include "engine/ui/label.h"
#include "engine/ui/tween_kinds.h"

#include <algorithm>

using engine::Node;
using engine::Vec3;

namespace {

constexpr Vec3 kFolded{1, 0, 1}, kUnfolded{1, 1, 1};
constexpr Vec3 kLow{0, 50, 0}, kHigh{0, 200, 0};
constexpr float kUnfoldTime = 0.15f, kFadeTime = 0.15f;  // seconds, as all below
constexpr double kHoldTime = 0.2, kLastHolds = 0.5;      // the last toast stays longer, since no other one is waiting
constexpr double kLetterHolds = 0.03;                    // for each letter beyond kAtAGlance
constexpr int kAtAGlance = 12;                           // letters that can be read at a glance

}  // namespace

void ToastUILogic::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI CloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), std::move(CloseUI));
  ActiveRoot(false);
}
void ToastUILogic::LoadResource() {
  need("Toast1", mToast);
  need("Description", mDescLabel);
  ToastFinished();
}

void ToastUILogic::ShowUI(const Param& param) {
  InitUI();
  if (const auto data = param.As<ToastData>()) {
    // Some actions are answered many times, such as accepting all requests: the player reads it once.
    std::erase_if(mToastDatas, [&](const Waiting& one) { return one.data.mDesc == data->mDesc; });
    mToastDatas.push_back({*data, engine::Time().frame});
  }
  ActiveRoot(true);
}

// A message of this frame tells why the screen closes, or what that has done.
void ToastUILogic::OnOwnerUIClose() {
  std::erase_if(mToastDatas, [](const Waiting& one) { return one.frame != engine::Time().frame; });
}

void ToastUILogic::OnUpdate(float) {
  if (!mIsReady || !mToast || mToastDatas.empty()) return;
  const ToastData data = std::move(mToastDatas.front().data);
  mToastDatas.pop_front();
  mIsReady = false;
  InitToast(data, mToastDatas.empty() ? kLastHolds : 0);
}

void ToastUILogic::InitToast(const ToastData& data, double delayTime) {
  const std::string_view text = Trimmed(data.mDesc);
  UpdateLabel(mDescLabel, text.empty() ? "Unknown" : std::string(text), data.mColor);
  if (mDescLabel) delayTime += kLetterHolds * std::max(mDescLabel->CountLetters() - kAtAGlance, 0);
  engine::BeginTween<engine::TweenScale>(mToast, kUnfoldTime, kUnfolded);
  After(delayTime + kHoldTime, [this, lifeTime = data.mTime] { Rise(lifeTime); });
}

void ToastUILogic::Rise(float lifeTime) {
  // It stays readable, and is gone before it mixes with what is written higher up.
  const float fade = std::min(lifeTime, kFadeTime);
  engine::BeginTween<engine::TweenAlpha>(mToast, fade, 0.f, lifeTime - fade);
  const auto way = engine::BeginTween<engine::TweenPosition>(mToast, lifeTime, kHigh);
  if (lifeTime > 0)
    way->onFinished = {this, &ToastUILogic::ToastFinished};
  else
    ToastFinished();
}

void ToastUILogic::ToastFinished() {
  if (!mToast) return;
  const auto fade = mToast->GetOrAdd<engine::TweenAlpha>();
  fade->SetEnabled(false);
  fade->SetValue(1);
  mToast->SetLocalScale(kFolded);
  mToast->SetLocalPosition(kLow);
  mIsReady = true;
}
