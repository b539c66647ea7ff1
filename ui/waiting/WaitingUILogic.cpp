#include "ui/waiting/WaitingUILogic.h"

#include "engine/engine.h"
#include "net/wait/WaitingManager.h"
#include "ui/waiting/WaitingUIAnimation.h"

using engine::Node;

namespace {

void Animate(const Ref<Node>& ring) {
  if (ring) ring->GetOrAdd<WaitingUIAnimation>();
}

}  // namespace

void WaitingUILogic::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI CloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), std::move(CloseUI));
  ActiveRoot(false);
}
void WaitingUILogic::LoadResource() {
  if (bInitUI()) return;
  need("Parent", ParentObj);
  Animate(GetUIGameObject(mRoot, "Spinner"));
  bInitUI(true);
}

void WaitingUILogic::DelayShow(float delay) {
  Timer = delay;
  UpdateActive(ParentObj, false);
  ShowUI({});
}
void WaitingUILogic::ShowUI(const Param&) {
  ActiveRoot(true);
  LoadResource();
}
void WaitingUILogic::HideUI() {
  ActiveRoot(false);
  UIBase::HideUI();
}

void WaitingUILogic::OnUpdate(float) {
  if (Timer > 0 && (Timer -= engine::Time().delta) <= 0) UpdateActive(ParentObj, true);
  WaitingManager::Update();
}
void WaitingUILogic::OnDestory() { WaitingManager::Clear(); }

// ---- a new connection

void WaitingExUILogic::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI CloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), std::move(CloseUI));
  ActiveRoot(false);
}
void WaitingExUILogic::LoadResource() {
  if (bInitUI()) return;
  need("Parent", ParentObj);
  need("DescLabel").text("ID_BrokenLinkAndReconnect");
  Animate(GetUIGameObject(mRoot, "Spinner"));
  bInitUI(true);
}
void WaitingExUILogic::ShowUI(const Param&) {
  ActiveRoot(true);
  LoadResource();
  UpdateActive(ParentObj, true);
}
void WaitingExUILogic::HideUI() {
  UpdateActive(ParentObj, false);
  ActiveRoot(false);
  UIBase::HideUI();
}
