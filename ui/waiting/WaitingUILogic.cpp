/*
 * Implements two overlays that are switched off right after Init and lifted above the top screen
 * when they are shown. WaitingUILogic turns its root on at once but hides Parent until its frame
 * steps have used up the delay, and those steps also drive WaitingManager. WaitingExUILogic
 * switches Parent together with the screen.
 */
#include "ui/waiting/WaitingUILogic.h"

#include "engine/engine.h"
#include "net/wait/WaitingManager.h"
#include "ui/UISubsystem.h"
#include "ui/waiting/WaitingUIAnimation.h"

#include <utility>

using engine::Node;

namespace {

void Animate(const Ref<Node>& ring) {
  if (ring) ring->GetOrAdd<WaitingUIAnimation>();
}

// Without a top screen, or when the overlay itself is on top, its depth stays as it is.
void RaiseAboveScreens(UIBase& overlay) {
  if (const Ref<UIBase> top = UISubsystem::GetTopUI(); top && top.get() != &overlay)
    overlay.ChangeUIPanelDepth(top->GetUIPanelMaxDepth());
}

}  // namespace

void WaitingUILogic::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI CloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), std::move(CloseUI));
  ActiveRoot(false);
}
void WaitingUILogic::LoadResource() {
  need("Parent", parentObj_);
  Animate(GetUIGameObject(mRoot, "Spinner"));
}

void WaitingUILogic::DelayShow(float delay) {
  timer_ = delay;
  isNew_ = true;
  RaiseAboveScreens(*this);
  UpdateActive(parentObj_, false);
  ShowUI({});
}

void WaitingUILogic::OnUpdate(float) {
  if (std::exchange(isNew_, false)) RaiseAboveScreens(*this);  // a screen that asks while it opens is the top one now
  // With a timer_ of 0.5 and frames of 0.2, Parent appears in the third one. From then on the
  // first test fails, so this happens once per DelayShow.
  if (timer_ > 0 && (timer_ -= engine::Time().delta) <= 0) UpdateActive(parentObj_, true);
  WaitingManager::Update();
}
void WaitingUILogic::OnDestory() { WaitingManager::Reset(); }

// ---- WaitingExUILogic: the overlay while the game reconnects

void WaitingExUILogic::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI CloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), std::move(CloseUI));
  ActiveRoot(false);
}
void WaitingExUILogic::LoadResource() {
  need("Parent", parentObj_);
  need("DescLabel").text("ID_BrokenLinkAndReconnect");
  Animate(GetUIGameObject(mRoot, "Spinner"));
}
void WaitingExUILogic::ShowUI(const Param& param) {
  RaiseAboveScreens(*this);
  UIBase::ShowUI(param);
  UpdateActive(parentObj_, true);
}
void WaitingExUILogic::HideUI() {
  UpdateActive(parentObj_, false);
  UIBase::HideUI();
}
