#include "lobby/unlock/FunctionUnlockUILogic.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "engine/ui/touch.h"
#include "lobby/main/DepotMainUILogic.h"
#include "lobby/unlock/NewFunctions.h"
#include "resources/GamePathHelper.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_guide.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using engine::Node;

namespace {

// Two seconds for each function: a rank can open several, and the player waits for the next battle.
constexpr float kBeforeFlight = 0.8f, kAfterFlight = 0.3f;  // s before and after the flight
constexpr float kSpeed = 4;                                 // share of the remaining distance per second
constexpr float kArrived = 0.02f;                           // share of the whole distance that counts as arrived
constexpr float kStartScale = 1.5f;                         // scale at the start of the flight

}  // namespace

void FunctionUnlockUILogic::LoadResource() {
  need("Background", mBackground);
  need("HighlightParent", mCentre);
  need("CustomUnlockContent", mContent);
  need("UnlockTitle", mTitle).text("ID_UnlockNewFunction");
  if (mBackground) mBackgroundAlpha = mBackground->color.a;
  ClosesWith("Cover", &FunctionUnlockUILogic::Skip);
}

// Not at once: the player may have tapped to close what was there before.
void FunctionUnlockUILogic::Skip() {
  constexpr double kIgnoreTaps = 0.4;  // s
  if (Clock::Now() > mCame + kIgnoreTaps) UISubsystem::CloseUI(this);
}

void FunctionUnlockUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  mCame = Clock::Now();
  PlayNextAnimation();  // or closes the screen, if another one had covered it and ended the animation early
}

void FunctionUnlockUILogic::PlayUnlockAnimation(std::vector<const StdFunctionOpen*> functions) {
  mFunctions = std::move(functions);
  mPlays = true;
  if (IsVisible()) PlayNextAnimation();
}

void FunctionUnlockUILogic::PlayNextAnimation() {
  if (mFunctions.empty()) {
    constexpr double kLast = 0.1;
    return After(kLast, [this] { UISubsystem::CloseUI(this); });
  }
  const StdFunctionOpen& function = *mFunctions.front();
  const auto type = FunctionType(function.ID);
  mTimer = 0;
  mState = FunctionUnlockAnimationStateType::Preplay;
  MainEntrances::Ins().SetArriving(type, true);
  const Ref<DepotMainUILogic> main = UISubsystem::GetUI<DepotMainUILogic>();
  if (main) main->Refresh();  // makes room for the new button, which stays invisible for now
  mTarget = main ? main->ButtonOf(type) : nullptr;
  if (mTarget && !mTarget->ActiveSelf()) mTarget = nullptr;  // the button appears later, with its event
  // A button that the player knows already stays in place: only the name of the new function behind it flies there.
  const MainEntrance* own = mTarget ? MainEntrances::Ins().Find(mTarget->name) : nullptr;
  const bool named = !own || own->function != type || function.play_type == int(FunctionUnlockAnimationType::Custom);
  UpdateActive(mContent, named);
  if (named) {
    UpdateLabel("ContentLabel", L(Format("ID_SourceName_{0}", function.ID)));
    UpdateAlpha(mContent->Get<engine::Widget>(), 1);
    mFlying = mContent;
    mTargetScale = engine::kOne;
  } else {
    mFlying = engine::Clone(*mTarget, mCentre);
    if (const Ref<engine::TouchArea> area = mFlying->Get<engine::TouchArea>()) area->SetEnabled(false);
    for (const char* badge : {"FunctionState", "Lock", "ItemRedPoint"})
      UpdateActive(GetUIGameObject(mFlying, badge), false);
    mTargetScale = mTarget->LocalScale();
    mTarget->SetLocalScale({});
  }
  mFlying->SetLocalPosition({});
  mFlying->SetLocalScale(mTargetScale * kStartScale);
  UpdateActive(mTitle, true);
  UpdateAlpha(mBackground, mBackgroundAlpha);
  UIHelper::PlayParitcle(Find<Node>("razi_ui_kaiqi_1"), true);
  SoundReplace::PlayUISound("功能解锁飘窗出现");
}

void FunctionUnlockUILogic::OnUpdate(float deltaTime) {
  if (mFunctions.empty()) return;
  mTimer += deltaTime;
  switch (mState) {
    case FunctionUnlockAnimationStateType::Preplay:
      if (mTimer < kBeforeFlight) return;
      UpdateActive(mTitle, false);
      mState = FunctionUnlockAnimationStateType::Playing;
      // Not earlier: new buttons first get their places, and the carousel turns to the new page.
      mDistance = mTarget ? engine::Length(mTarget->Position() - mFlying->Position()) : 0;
      return;
    case FunctionUnlockAnimationStateType::Playing: return Fly(deltaTime);
    case FunctionUnlockAnimationStateType::Complete:
      if (mTimer < kAfterFlight) return;
      End(*mFunctions.front());
      mFunctions.erase(mFunctions.begin());
      PlayNextAnimation();
  }
}

void FunctionUnlockUILogic::Fly(float deltaTime) {
  if (!mFlying || !mTarget || mDistance <= 0) return Land();
  const engine::Vec3 left = mTarget->Position() - mFlying->Position();
  const float step = std::min(deltaTime * kSpeed, 1.0f), share = engine::Length(left) / mDistance * (1 - step);
  mFlying->SetPosition(mFlying->Position() + left * step);
  mFlying->SetLocalScale(mTargetScale * (1 + (kStartScale - 1) * std::min(share, 1.0f)));
  UpdateAlpha(mBackground, mBackgroundAlpha * share);
  if (mFlying == mContent) UpdateAlpha(mContent->Get<engine::Widget>(), std::min(2 * share, 1.0f));
  if (share < kArrived) Land();
}

void FunctionUnlockUILogic::Land() {
  mTimer = 0;
  mState = FunctionUnlockAnimationStateType::Complete;
  if (mTarget && mFlying != mContent) mTarget->SetLocalScale(mTargetScale);
  UpdateActive(mFlying, false);
  const std::string& effect = mFunctions.front()->end_effect_name;
  const Ref<Node> place = Find<Node>("Landed");
  if (!mTarget || !place || effect.empty()) return;
  place->SetPosition(mTarget->Position());
  mLit = std::make_unique<UIParticleAnimator>(GamePathHelper::GetUIParticlesPath(effect), place);
}

void FunctionUnlockUILogic::End(const StdFunctionOpen& function) {
  if (mTarget && mFlying != mContent) mTarget->SetLocalScale(mTargetScale);
  if (mFlying && mFlying != mContent) engine::Destroy(mFlying);
  mFlying = mTarget = nullptr;
  FunctionUnlockManager::SetFunctionUnlockState(function.ID, true);
  MainEntrances::Ins().SetArriving(FunctionType(function.ID), false);
}

// If a tap or a scene switch ends the animation early, all functions are unlocked at once.
void FunctionUnlockUILogic::HideUI() {
  mLit.reset();
  for (const StdFunctionOpen* function : std::exchange(mFunctions, {})) End(*function);
  Screen::HideUI();
  if (std::exchange(mPlays, false)) FunctionUnlockManager::UnlockAnimationComplete();
}
