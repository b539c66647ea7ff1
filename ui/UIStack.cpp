#include "ui/UIStack.h"

#include "base/Format.h"
#include "base/Guard.h"
#include "core/event/EventSubsystem.h"
#include "engine/ui/scroll/follow_end.h"
#include "resources/ResourceSubsystem.h"
#include "scene/GameActor.h"
#include "ui/Refreshing.h"

#include <algorithm>

namespace {

// An exception in one screen doesn't stop the others.
template <class F> void Try(const Ref<UIBase>& screen, F&& steps) {
  if (screen) Guard(Format("[UI Manager] Show UI[{0}] Exception", screen->GetUIID()), std::forward<F>(steps));
}

void HideNow(const Ref<UIBase>& screen, HideUIType reason) {
  Try(screen, [&] {
    screen->PreHideUI(reason);
    screen->HideUI();
    if (reason == HideUIType::Back) screen->RestoreUIPanelDepth();
    screen->PostHideUI();
  });
  // Once more: until now a screen may have used the camera for a picture, and given it back switched off.
  if (screen && !screen->EnableGameCamera()) GameActor::EnableGameCamera(true);
}

// A screen that is opened again begins without the panels of the last time, and at the start of its lists unless it
// chooses another place. Chats stay at their end.
void BeginAnew(const Ref<UIBase>& screen) {
  screen->PopAllUI();
  std::vector<Ref<engine::ScrollView>> views;
  if (const Ref<engine::Node> root = screen->GetGameObject()) root->Collect(views, engine::Include::All);
  for (const Ref<engine::ScrollView>& view : views)
    if (!view->Node().Get<engine::FollowEnd>()) view->ResetPosition();
}

// Shows the screen, in front of the depth `above` if that is given.
void Show(const Ref<UIBase>& screen, const Param& param, std::optional<int> above = {}) {
  Try(screen, [&] {
    Refreshing::Ins().returned = screen->IsCovered();
    if (!screen->IsCovered()) BeginAnew(screen);
    if (param) screen->LastParam = param;
    screen->PreShowUI(param);
    if (above) screen->ChangeUIPanelDepth(*above);
    screen->ShowUI(param);
    screen->PostShowUI();
  });
  if (screen) screen->CurHideUIType = HideUIType::None;  // panels that the player opens in it begin at their start
  Try(screen, [&] { screen->BeginShowAnimation(); });
}

void Notify(MsgCommand command, const Ref<UIBase>& screen) {
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_UI, command, screen));
}

}  // namespace

Ref<UIBase> UIStack::Top() const { return screens_.empty() ? nullptr : screens_.back(); }
bool UIStack::Contains(const Ref<UIBase>& screen) const {
  return screen && std::ranges::find(screens_, screen) != screens_.end();
}
bool UIStack::Waits(Request::Kind kind, const Ref<UIBase>& screen) const {
  return std::ranges::any_of(requests_,
                             [&](const Request& request) { return request.kind == kind && request.screen == screen; });
}
bool UIStack::Holds(const Ref<UIBase>& screen) const {
  return screen && (Contains(screen) || screen == coming_ || Waits(Request::kPush, screen));
}
bool UIStack::Closing(const Ref<UIBase>& screen) const {
  return screen && (screen == closing_ || Waits(Request::kClose, screen));
}
void UIStack::ForgetDestroyed() { std::erase_if(screens_, std::logical_not()); }

// ---- requests

void UIStack::Push(const Ref<UIBase>& screen, Param param) {
  if (screen != Top()) TakeOut(screen);
  requests_.push_back({Request::kPush, screen, std::move(param)});
}
void UIStack::Pop() { requests_.push_back({Request::kPop, {}, {}}); }
void UIStack::Close(const Ref<UIBase>& screen) { requests_.push_back({Request::kClose, screen, {}}); }

// The new top screen may have been in front of the removed one, so its depth is set again.
void UIStack::TakeOut(const Ref<UIBase>& screen) {
  if (!std::erase(screens_, screen) || screens_.empty()) return;
  Top()->RestoreUIPanelDepth();
  if (screens_.size() > 1) Top()->ChangeUIPanelDepth(screens_[screens_.size() - 2]->GetUIPanelMaxDepth());
}

void UIStack::Update() {
  ForgetDestroyed();
  if (!step_ && !requests_.empty()) {
    const Request request = std::move(requests_.front());
    requests_.pop_front();
    Start(request);
  }
  if (!step_ || Waits(*step_)) return;
  const Step step = std::move(*step_);
  step_.reset();
  Guard("UISubsystem.UpdateUIPushPopAction", step.finish);
}

void UIStack::Start(const Request& request) {
  const Ref<UIBase> screen = request.screen, top = Top();
  const auto leave = [this](const Ref<UIBase>& leaving) {
    step_ = {{}, [=, this] { FinishPop(leaving); }};
    closing_ = leaving;
    Hide(leaving);
  };
  switch (request.kind) {
    case Request::kPush:
      if (!screen) return;
      if (screen == top) return ResourceSubsystem::UpdateCanTriggerEvent(true);
      TakeOut(screen);
      coming_ = screen;
      step_ = {{}, [=, this] { FinishPush(screen, request.param); }};
      if (screen->IsHidePreUI()) Hide(Top());
      break;
    case Request::kPop:
      if (top) leave(screens_.size() > 1 ? top : nullptr);
      break;
    case Request::kClose:
      if (Contains(screen)) leave(screen);
      break;
  }
}

void UIStack::Hide(const Ref<UIBase>& screen) {
  if (!screen) return;
  step_->hiding = screen;
  Try(screen, [&] { screen->BeginHideAnimation(); });
  if (!screen->EnableGameCamera()) GameActor::EnableGameCamera(true);
}

// ---- after the hide animation

void UIStack::FinishPush(const Ref<UIBase>& screen, const Param& param) {
  ForgetDestroyed();
  if (!screen) return;
  const Ref<UIBase> covered = Top();
  if (screen->IsHidePreUI()) {
    const std::vector<Ref<UIBase>> below(screens_.rbegin(), screens_.rend());
    for (const Ref<UIBase>& one : below)
      if (one == covered || (one && one->IsVisible())) HideNow(one, HideUIType::Forward);
  }
  screen->CurHideUIType = HideUIType::None;  // opened again, even if it was covered: the player doesn't return to it
  Show(screen, param, covered ? std::optional(covered->GetUIPanelMaxDepth()) : std::nullopt);
  coming_ = nullptr;
  screens_.push_back(screen);
  Notify(MsgCmd_UI_Push_Finisded, screen);
  if (screen->IsOutdated()) Close(screen);  // since it was requested: it has missed the event that would close it
}

// If `leaving` is null, the last screen stays and is shown again.
void UIStack::FinishPop(const Ref<UIBase>& leaving) {
  ForgetDestroyed();
  closing_ = nullptr;
  const bool wasTop = !leaving || leaving == Top();
  if (leaving) {
    std::erase(screens_, leaving);
    HideNow(leaving, HideUIType::Back);  // also if it was covered, and hidden for that
  }
  if (!wasTop) return ShowBelowTop();
  const bool showNext = !leaving || leaving->IsHidePreUI() || (Top() && !Top()->IsVisible());
  if (showNext)
    ShowNext();
  else if (Top())
    Try(Top(), [this] {
      Refreshing::Ins().returned = true;
      Top()->RefreshUI();
    });
  if (const Ref<UIBase> now = Top() ? Top() : leaving) Notify(MsgCmd_UI_Pop_Finisded, now);
}

void UIStack::ShowNext() {
  while (screens_.size() > 1 && Top()->IsOutdated()) {
    const Ref<UIBase> outdated = Top();
    screens_.pop_back();
    HideNow(outdated, HideUIType::Back);
  }
  Show(Top(), {});
  ShowBelowTop();
}

// Shows the screens below the top one, down to the first that hides those below it.
void UIStack::ShowBelowTop() {
  const std::vector<Ref<UIBase>> all(screens_.rbegin(), screens_.rend());
  for (std::size_t i = 1; i < all.size() && all[i - 1] && !all[i - 1]->IsHidePreUI(); ++i)
    if (all[i] && !all[i]->IsVisible()) Show(all[i], {});
}

// ---- removing all screens

void UIStack::PopAll() {
  ForgetDestroyed();
  for (std::size_t count = screens_.size(); count > 0 && !screens_.empty(); --count) {
    const Ref<UIBase> screen = screens_.back();
    screens_.pop_back();
    Try(screen, [&] { screen->PrePopAllUI(); });
    HideNow(screen, HideUIType::Back);
  }
}

void UIStack::Replace(const Ref<UIBase>& old, const Ref<UIBase>& screen) {
  std::ranges::replace(screens_, old, screen);
}

void UIStack::Clear() {
  PopAll();
  requests_.clear();
  step_.reset();
  screens_.clear();
}
