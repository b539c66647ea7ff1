/*
 * Carries a screen through its life: Init gives it a root node, the first ShowUI loads its
 * content, later ones only activate and refill it, and End tears it down. A screen can hold others
 * in two ways. Those it owns are updated, refreshed and ended with it, while those on its own
 * stack cover one another and are shown and hidden as they are pushed and popped. Show and hide
 * animations share one tween, and animationFinished_ tells whether a hide animation is still
 * running.
 */
#include "ui/uibase.h"

#include "base/Guard.h"
#include "core/Services.h"
#include "core/event/TimerSubsystem.h"
#include "core/script/ScriptSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "engine/engine.h"
#include "engine/ui/controls/input_field.h"
#include "engine/ui/play_tween.h"
#include "engine/ui/widget.h"
#include "resources/ResourceSubsystem.h"
#include "scene/GameActor.h"
#include "ui/ScreenType.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <utility>

using engine::Node;

namespace {

constexpr engine::Vec3 kSubStep{0, 0, -100};  // offset of a screen on the own stack from the one below it

// The move is relative, so each step on a push needs the opposite one on the pop, or the root
// drifts with every showing.
void MoveRoot(const Ref<UIBase>& ui, engine::Vec3 way) {
  if (const Ref<Node> root = ui->GetGameObject()) root->SetLocalPosition(root->LocalPosition() + way);
}

void ShowInside(const Ref<UIBase>& ui, const Param& param) {
  ui->PreShowUI(param);
  ui->ShowUI(param);
  ui->PostShowUI();
}

// A tap beside a window (data/ui/common/Popup.ui) closes it like the Back key, unless a text may have been typed in it.
void CloseByTapBeside(UIBase& window) {
  const Ref<Node> ground = window.GetGameObject();
  const Ref<engine::Sprite> look = ground ? ground->Get<engine::Sprite>() : nullptr;
  // Only a root with the "dim" sprite and a "PopupHead" below it counts as such a window.
  if (!look || look->sprite != "dim" || !engine::FindBelow(*ground, "PopupHead")) return;
  std::vector<Ref<engine::InputField>> fields;
  ground->Collect(fields, engine::Include::All);
  // Fields for numbers don't count as text, and a window without fields passes too.
  if (!std::ranges::all_of(fields, [](const auto& field) { return field->numbers; })) return;
  UIBinding::AddWidgetClickCallback(ground, {window, [&window](const Ref<Node>& clicked) {
                                               // Tested at the tap, because Init may set another
                                               // callback after this is bound.
                                               if (window.OnCloseUI) window.OnCloseUI(clicked);
                                             }});
}

// Plays the screen's own animation, since that of the surrounding screen is over and won't include it any more.
void Appear(const Ref<UIBase>& ui, const Param& param) {
  ShowInside(ui, param);
  if (const Ref<Node> root = ui->GetGameObject()) root->GetOrAdd<engine::UIPlayTween>()->PlayFromStart();
}

void PopFrom(std::vector<Ref<UIBase>>& stack) {
  if (stack.empty()) return;
  const Ref<UIBase> top = stack.back();
  // Taken off before it is hidden, so code that runs while hiding already finds the stack without
  // it.
  stack.pop_back();
  if (!top) return;
  const bool hidOthers = top->IsHidePreUI();
  top->HideUI();
  MoveRoot(top, -kSubStep);
  // The next screen is shown again only if the top one had hidden it; otherwise it has stayed
  // visible. It gets an empty parameter, not the one it was pushed with.
  if (const Ref<UIBase> next = stack.empty() ? nullptr : stack.back(); next && hidOthers) Appear(next, {});
}

}  // namespace

UIBase::UIBase() = default;
UIBase::~UIBase() = default;

// ---- root and relatives

void UIBase::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI CloseUI) {
  mRoot = std::move(UIObj);
  mOwner = std::move(Owner);
  destroyed_ = false;
  OnCloseUI = std::move(CloseUI);
}

void UIBase::InitUI() {
  if (initUI_) return;
  LoadResource();
  CloseByTapBeside(*this);
  // Set once loading is through, so that InitUI isn't repeated until End clears it.
  initUI_ = true;
  if (ScriptSubsystem::CheckScriptFileIsExist(GetUIID())) ScriptSubsystem::RequireScriptFile(GetUIID());
}

void UIBase::ActiveRoot(bool Active) {
  // Leaving early when nothing changes also keeps the sound from playing again for a screen that
  // is already shown.
  if (!mRoot || mRoot->ActiveSelf() == Active) return;
  mRoot->SetActive(Active);
  if (Active) UISoundPlayer::PlayUIShowSound(mRoot->name);
}

bool UIBase::IsVisible() const { return mRoot && mRoot->Active(); }
std::string UIBase::GetUIID() const { return ClassName(typeid(*this)); }

Ref<UIBase> UIBase::GetRootOwner() {
  Ref<UIBase> root = this;
  while (root->mOwner) root = root->mOwner;
  return root;
}

// ---- frame

void UIBase::Update(float DeltaTime) {
  if (!IsVisible()) return;
  // Counts by index because an update may add a child, and a growing vector would invalidate
  // iterators.
  for (std::size_t i = 0; i < childrenUIs_.size(); ++i) childrenUIs_[i]->Update(DeltaTime);
  OnUpdate(DeltaTime);
  // Runs once when the server's second differs from the last one seen. A jump from 100 to 103
  // gives one call, not three.
  if (const std::int64_t now = GlobalDatas::Datas().CurServerTime(); std::exchange(second_, now) != now) EverySecond();
}

void UIBase::After(double seconds, std::function<void()> step) {
  TimerSubsystem::After(seconds, {*this, std::move(step)});
}

// ---- showing and hiding

void UIBase::OnApplicationFocus(bool focus) {
  if (!focus) UISubsystem::HideTip();
}

void UIBase::PreShowUI(const Param&) {
  UISubsystem::HideTip();
  ResourceSubsystem::UpdateCanTriggerEvent(true);
}

void UIBase::PreHideUI(HideUIType hideUIType) {
  CurHideUIType = hideUIType;
  OnPreHideUI(hideUIType);
}

void UIBase::ShowUI(const Param&) {
  // The root is activated before the content is loaded, and the data is filled in last, when the
  // widgets have been found.
  ActiveRoot(true);
  InitUI();
  ReloadDatas();
}

void UIBase::HideUI() {
  shown_.Restart();
  ActiveRoot(false);
  onCloseAction_();
}

Ref<engine::UIPlayTween> UIBase::FindTween() {
  // Only a tween that was found is kept; a screen without one is searched again at the next call.
  if (!tween_ && mRoot) tween_ = mRoot->Get<engine::UIPlayTween>();
  return tween_;
}

void UIBase::BeginShowAnimation(const VoidFunctionCallback& OnFinish) {
  if (!mRoot) return;
  animationFinished_ = true;  // the end of a hide animation that this one interrupts would never come
  // A screen that leaves others visible doesn't change the camera that those have chosen.
  const auto showCamera = [this] {
    // A screen that turns the camera off does so even if it leaves others visible.
    if (IsHidePreUI() || !EnableGameCamera()) GameActor::EnableGameCamera(EnableGameCamera());
  };
  if (const auto tween = FindTween()) {
    tween->onFinished = {*this, [this, OnFinish, showCamera] {
                           // PlayShowAnimation calls OnFinish only if the screen is still visible
                           // by then. Without a tween, OnFinish runs at once and untested.
                           PlayShowAnimation(OnFinish);
                           showCamera();
                           AnimationPlayComplete(true);
                         }};
    tween->Play(true);
  } else {
    OnFinish();
    showCamera();
  }
}

void UIBase::BeginHideAnimation(const VoidFunctionCallback& OnFinish) {
  // Set before the early returns, so the flag is false only while a hide animation is really
  // playing.
  animationFinished_ = true;
  if (!mRoot) return;
  const auto tween = FindTween();
  // Nothing would be seen of the animation, so the caller goes on at once.
  if (!tween || !IsVisible()) return OnFinish();
  animationFinished_ = false;
  tween->onFinished = {*this, [this, OnFinish] {
                         // Set before the callbacks, so that they already find the animation
                         // finished.
                         animationFinished_ = true;
                         PlayHideAnimation(OnFinish);
                         AnimationPlayComplete(false);
                       }};
  tween->Play(false);
}

void UIBase::PlayShowAnimation(const VoidFunctionCallback& OnFinish) {
  if (IsVisible()) OnFinish();
}
void UIBase::PlayHideAnimation(const VoidFunctionCallback& OnFinish) {
  if (IsVisible()) OnFinish();
}

// ---- the button that explains the odds

void UIBase::LoadProbabilityPrompt(const std::string& tempDes, const std::string& tempTitle) {
  // A title from an earlier call shows that the button is bound. Later calls only replace the
  // texts, which the click reads when it happens.
  const bool bound = !probabilityPromptTitle_.empty();
  probabilityPromptDes_ = tempDes;
  probabilityPromptTitle_ = tempTitle;
  if (!bound)
    need("ProbabilityPromptBtn").text("ID_ProbabilityPrompt").click(this, &UIBase::OnClickProbabilityPromptBtn);
}
void UIBase::OnClickProbabilityPromptBtn(Ref<Node>) {
  // The title is a text's id and is looked up here, while the description is passed on as it is.
  if (!probabilityPromptDes_.empty()) Services::Ins().Explain(L(probabilityPromptTitle_), probabilityPromptDes_);
}

// ---- drawing order

std::vector<Ref<engine::Panel>> UIBase::GetCachedUIPanels() const {
  std::vector<Ref<engine::Panel>> panels;
  // Collects anew at each call, so panels added since the last one are included.
  if (mRoot) mRoot->Collect(panels, engine::Include::All);
  return panels;
}

int UIBase::GetUIPanelMaxDepth() const {
  int depth = 0;
  for (const Ref<engine::Panel>& panel : GetCachedUIPanels()) depth = std::max(depth, panel->ShownDepth());
  return depth;
}

// Depths are relative to the panel above, so raising the root raises all panels. A later call replaces an earlier one.
void UIBase::ChangeUIPanelDepth(int AddtionDepth) {
  if (IsNeedChangeUIPanelDepth() && mRoot) mRoot->GetOrAdd<engine::Panel>()->raise = AddtionDepth;
}
void UIBase::RestoreUIPanelDepth() {
  // Unlike raising, this adds no panel to a root that has none.
  if (const Ref<engine::Panel> panel = mRoot ? mRoot->Get<engine::Panel>() : nullptr) panel->raise = 0;
}

// ---- the screen's own stack

void UIBase::PushUIBase(const Ref<UIBase>& TopUI, const Param& param) {
  if (!TopUI) return;
  const Ref<UIBase> covered = GetSubTopUI();
  // A screen that is already on top is shown with the new parameter. It isn't pushed or moved a
  // second time, so one pop still removes it.
  if (covered == TopUI) return ShowInside(TopUI, param);
  if (covered && TopUI->IsHidePreUI()) {
    // The covered screen goes through the full hiding sequence but stays on the stack, from where
    // PopFrom can show it again.
    covered->PreHideUI(CurHideUIType);
    covered->HideUI();
    covered->PostHideUI();
  }
  Appear(TopUI, param);
  MoveRoot(TopUI, kSubStep);
  panels_.push_back(TopUI);
}

void UIBase::PopUIBase() {
  const Ref<UIBase> top = GetSubTopUI();
  const bool uncovers = panels_.size() == 1 || (top && !top->IsHidePreUI());  // otherwise the next one moves in
  // Has to come before PopFrom, which hides the root. With B over A and B hiding A, this is
  // skipped and A's own animation plays instead.
  if (top && uncovers && top->IsVisible())
    if (const auto tween = top->GetGameObject()->Get<engine::UIPlayTween>()) tween->PlayAway();
  PopFrom(panels_);
}

// A screen that was hidden by the one above it is shown again for a moment before its own turn
// comes.
void UIBase::PopAllUI() {
  while (!panels_.empty()) PopFrom(panels_);
}

// ---- screens inside this one

void UIBase::AddOwned(std::unique_ptr<UIBase> SubUI) {
  const UIBase& added = *SubUI;
  // The first screen of a type becomes a child. Further ones of the same type go to the other
  // list, which End visits but Update, FindSubUI and the refreshes don't.
  auto& list = FindSubUI(typeid(added)) ? otherUIs_ : childrenUIs_;
  list.push_back(std::move(SubUI));
}

Ref<UIBase> UIBase::FindSubUI(const std::type_info& type) const {
  // Compares the exact type, so a class derived from the wanted one isn't found.
  for (const auto& child : childrenUIs_)
    if (UIBase& ui = *child; typeid(ui) == type) return &ui;
  return {};
}

void UIBase::Reflesh() {
  if (!CanReflesh()) return;
  if (initUI_ && IsVisible()) Guard("UIBase.Reflesh", [this] { ReloadDatas(); });
  // The children are refreshed even if this screen is hidden, and each decides for itself whether
  // to reload.
  for (std::size_t i = 0; i < childrenUIs_.size(); ++i) childrenUIs_[i]->RefleshAllUI();
}
void UIBase::RefleshAllUI() {
  // Children come before the screen itself, and they are reached even if CanReflesh then stops it.
  for (std::size_t i = 0; i < childrenUIs_.size(); ++i) childrenUIs_[i]->RefleshAllUI();
  Reflesh();
}

// Reaches the direct children but not theirs.
void UIBase::SyncServerFunctionSwitchState() {
  if (!initUI_) return;
  if (IsNeedSyncServerFunctionSwitch()) OnSyncFunctionSwitchState();
  for (std::size_t i = 0; i < childrenUIs_.size(); ++i)
    if (UIBase& child = *childrenUIs_[i]; child.IsNeedSyncServerFunctionSwitch()) child.OnSyncFunctionSwitchState();
}

// ---- destruction

void UIBase::Destory() {
  // A hide animation that was playing can't be waited for any longer.
  animationFinished_ = true;
  End();
}

// The child screens' memory stays until the owner is freed, since one of them may be in the middle of a call.
void UIBase::End() {
  destroyed_ = true;
  initUI_ = false;
  // Called while the root and the children still exist, so that derived screens can use them for
  // their cleanup.
  Guard("UIBase.OnDestory", [this] { OnDestory(); });
  engine::DestroyNow(mRoot);
  mRoot = nullptr;
  // The stack is emptied without hiding its screens, so none of them appears again on the way.
  panels_.clear();
  // Both lists are ended, since AddOwned may have put screens in either.
  for (auto* list : {&childrenUIs_, &otherUIs_})
    for (std::size_t i = 0; i < list->size(); ++i) (*list)[i]->End();
  shown_.Restart();
  EndLife();
}
