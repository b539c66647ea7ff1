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
  need("Parent", ParentObj);
  Animate(GetUIGameObject(mRoot, "Spinner"));
}

void WaitingUILogic::DelayShow(float delay) {
  Timer = delay;
  mIsNew = true;
  RaiseAboveScreens(*this);
  UpdateActive(ParentObj, false);
  ShowUI({});
}

void WaitingUILogic::OnUpdate(float) {
  if (std::exchange(mIsNew, false)) RaiseAboveScreens(*this);  // a screen that asks while it opens is the top one now
  if (Timer > 0 && (Timer -= engine::Time().delta) <= 0) UpdateActive(ParentObj, true);
  WaitingManager::Update();
}
void WaitingUILogic::OnDestory() { WaitingManager::Reset(); }

// ---- WaitingExUILogic: the overlay while the game reconnects

void WaitingExUILogic::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI CloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), std::move(CloseUI));
  ActiveRoot(false);
}
void WaitingExUILogic::LoadResource() {
  need("Parent", ParentObj);
  need("DescLabel").text("ID_BrokenLinkAndReconnect");
  Animate(GetUIGameObject(mRoot, "Spinner"));
}
void WaitingExUILogic::ShowUI(const Param& param) {
  RaiseAboveScreens(*this);
  UIBase::ShowUI(param);
  UpdateActive(ParentObj, true);
}
void WaitingExUILogic::HideUI() {
  UpdateActive(ParentObj, false);
  UIBase::HideUI();
}
