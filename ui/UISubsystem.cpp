/*
 * Creates screens on demand, keeps them in loaded_ and leaves their order to stack_. A request
 * goes through GetUIPlugin, which answers at once for a loaded screen; otherwise it queues the
 * callback in creating_ and starts a load, after which Create binds the screen and Deliver runs
 * the callbacks. Each frame LateUpdate updates the screens first and the stack second, so what a
 * screen requests in its update is already queued when the stack runs. Tips don't use the stack:
 * they are shown and hidden directly.
 */
#include "ui/UISubsystem.h"

#include "base/Guard.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/log/LogSubsystem.h"
#include "engine/engine.h"
#include "engine/log.h"
#include "engine/ui/controls/toggle.h"
#include "engine/ui/layout.h"
#include "engine/ui/widget.h"
#include "resources/ResourceSubsystem.h"
#include "scene/GameActor.h"
#include "ui/Refreshing.h"
#include "ui/ScreenTable.h"
#include "ui/UISoundPlayer.h"
#include "ui/controls/TipReading.h"
#include "ui/controls/UIEventListener.h"

#include <set>

using engine::Node;

// Declarations are enough here, because these classes are reached through kScreenType and used as
// UIBase.
class OtherTipUILogic;
class TipUILogic;
class ToastUILogic;
class TrailingUILogic;

UISubsystem* UISubsystem::Ins() { return GameManager::GetSubsystem<UISubsystem>(); }

// `call` may create or destroy screens.
template <class F> void UISubsystem::Each(F&& call) {
  UISubsystem* const all = Ins();
  // Goes by index and reads the size again each round, because a call that creates a screen can
  // reallocate loaded_. The object stays valid even if the call destroys it, since Destroy leaves
  // the memory to a posted task.
  for (std::size_t i = 0; all && i < all->loaded_.size(); ++i)
    if (UIBase* const ui = all->loaded_[i].ui.get()) Guard(all->loaded_[i].type->name, [&] { call(*ui); });
}

// ---- frame

void UISubsystem::Init() {
  engine::OnToggleTapped() += {*this, [](const Ref<engine::UIToggle>& toggle) {
                                 const auto listener = toggle->Node().Get<UIEventListener>();
                                 if (listener && (listener->onClick || listener->onPress)) return;  // it clicks itself
                                 UISoundPlayer::PlayClickSound(&toggle->Node());
                               }};
  if (LogSubsystem::Debug()) {
    auto& layouts = engine::Module<engine::Layouts>();
    layouts.Watch();
    layouts.onChange += {this, &UISubsystem::Rebuild};
  }
  auto* console = GameManager::GetSubsystem<ConsoleSubSystem>();
  // Without a console Init ends here, so setup that doesn't need one belongs above.
  if (!console) return;
  console->RegisterCommand("OpenUI", "opens the screen of a class",
                           [](const std::string& name) { PushUIPlugin(name, Param()); });
}
void UISubsystem::Update() { Services::Ins().UpdateLoading(); }

void UISubsystem::LateUpdate() {
  const float delta = engine::Time().smoothDelta;
  Each([delta](UIBase& ui) { ui.Update(delta); });
  stack_.Update();
}
void UISubsystem::OnApplicationPause(bool pause) {
  Each([pause](UIBase& ui) { ui.OnApplicationPause(pause); });
}
void UISubsystem::OnApplicationFocus(bool focus) {
  Each([focus](UIBase& ui) { ui.OnApplicationFocus(focus); });
}
void UISubsystem::Reflesh() {
  // Raised for the whole pass, so that code running inside a screen's Reflesh can read it.
  Refreshing::Ins().now = true;
  Each([](UIBase& ui) {
    if (ui.IsVisible()) ui.Reflesh();
  });
  Refreshing::Ins().now = false;
}
void UISubsystem::SyncServerFunctionSwitchState() { Each(std::mem_fn(&UIBase::SyncServerFunctionSwitchState)); }

// ---- creating screens

Ref<UIBase> UISubsystem::GetUI(const ScreenType& type) {
  // Passes over emptied slots and goes on searching: a class that was destroyed and created again
  // has an empty slot in front of its live one.
  if (const UISubsystem* all = Ins())
    for (const Loaded& one : all->loaded_)
      if (one.type == &type && one.ui) return one.ui.get();
  return {};
}

void UISubsystem::GetUIPlugin(const ScreenType& type, Arrived<UIBase> callback) {
  UISubsystem* const all = Ins();
  if (!all) return;
  // A loaded screen is delivered before this method returns, so callers must be ready for the
  // callback to run inside their own call.
  if (const Ref<UIBase> ui = GetUI(type)) return callback(ui);
  const ScreenTable::Entry* entry = ScreenTable::Ins().Find(type);
  if (!entry) {
    engine::LogError("{0} isn't written yet", type.name);
    return callback(nullptr);
  }
  // The first request for a class starts the load and later ones join its list: three requests
  // during one load give one instance and three callbacks, in the order of asking.
  const auto [waiting, isFirst] = all->creating_.try_emplace(&type);
  waiting->second.push_back(std::move(callback));
  if (!isFirst) return;
  ResourceSubsystem::LoadResourceInstanceAsyn(
      0, "GUI/" + entry->path, {*all, [all, row = entry->row](Ref<Node> root) { all->Create(row, root); }});
}

void UISubsystem::Create(const ScreenRow& row, const Ref<Node>& root) {
  // Failure must go through Deliver too. Otherwise the entry would stay in creating_, and later
  // requests for the class would join it without starting a load.
  if (!root || !GameActor::GetCachedUICamera()) {
    engine::DestroyNow(root);
    return Deliver(*row.type, nullptr);
  }
  // The screen is in loaded_ before the callbacks run, so GetUI finds it from inside them. The
  // reference is to the screen and not to its slot, so it survives growth of the vector.
  UIBase& ui = *loaded_.emplace_back(row.type, Bind(row, root)).ui;
  Deliver(*row.type, &ui);
}

std::unique_ptr<UIBase> UISubsystem::Bind(const ScreenRow& row, const Ref<Node>& root) {
  root->SetParent(&GameActor::GetCachedUICamera()->Node(), engine::Keep::Local);
  auto ui = row.create();
  Guard(row.type->name, [&] {
    ui->Init({}, root, {});
    root->SetActive(true);  // not by ActiveRoot, which plays the screen's sound: it isn't visible yet
    ui->InitUI();
  });
  // Hidden again whatever InitUI switched on; showing it is left to the caller.
  ui->ActiveRoot(false);
  return ui;
}

// For developers: recreates the open screens when their layout files have changed.
void UISubsystem::Rebuild() {
  auto& layouts = engine::Module<engine::Layouts>();
  // By index, since showing a screen may add others to loaded_.
  for (std::size_t i = 0; i < loaded_.size(); ++i) {
    const ScreenTable::Entry* entry = ScreenTable::Ins().Find(*loaded_[i].type);
    if (!loaded_[i].ui || !entry) continue;
    const std::shared_ptr<UIBase> old = std::move(loaded_[i].ui);
    // Drops the first folder of the path: "a/b/c" becomes "b/c". Without a slash find returns
    // npos, npos + 1 wraps to 0, and the whole path is kept.
    loaded_[i].ui = Bind(entry->row, layouts.Make(entry->path.substr(entry->path.find('/') + 1), {}));
    UIBase& ui = *loaded_[i].ui;
    // The stack must refer to the new screen before the old one is destroyed below. A visible
    // screen is then shown again with its last parameter.
    stack_.Replace(old.get(), &ui);
    if (old->IsVisible()) Guard(entry->row.type->name, [&] { ui.ShowUI(ui.LastParam = old->LastParam); });
    old->Destory();
    // The empty task does nothing but hold a reference, which keeps the old object alive until the
    // task is gone.
    engine::MainThread::Post([old] {});
  }
}

void UISubsystem::Deliver(const ScreenType& type, const Ref<UIBase>& ui) {
  // Taken out of the map before the callbacks run, so that one asking for the same class again
  // can't change the list being walked. There must be an entry for the type, since an empty node
  // handle has no mapped().
  const auto waiting = creating_.extract(&type);
  for (const auto& callback : waiting.mapped()) Guard(type.name, [&] { callback(ui); });
}

// Frees the memory in the next frame, since a click on the screen may have called this.
void UISubsystem::Destroy(const ScreenType& type) {
  UISubsystem* const all = Ins();
  if (!all) return;
  for (Loaded& one : all->loaded_) {
    if (one.type != &type || !one.ui) continue;
    // The slot is emptied first, so GetUI no longer finds the screen while Destory runs. The slot
    // itself stays, which keeps the indexes of loops over loaded_ valid.
    const std::shared_ptr<UIBase> ui = std::move(one.ui);
    Guard("DestoryClearUp", [&] { ui->Destory(); });
    engine::MainThread::Post([ui] {});
  }
}

void UISubsystem::ClearAllUI() {
  UISubsystem* const all = Ins();
  if (!all) return;
  // The stack lets go of the screens while they still exist. The slots are dropped last, since
  // Destroy finds its screens through them.
  all->stack_.Clear();
  for (std::size_t i = 0; i < all->loaded_.size(); ++i) Destroy(*all->loaded_[i].type);
  all->loaded_.clear();
  Services::Ins().ScreensCleared();
}

// ---- the stack of screens

void UISubsystem::PushUIPlugin(const ScreenType& type, Arrived<UIBase> callback, Param param) {
  ResourceSubsystem::UpdateCanTriggerEvent(false);  // blocks touches on the screen that is about to be covered
  GetUIPlugin(type, [callback, param = std::move(param)](const Ref<UIBase>& ui) {
    // No screen will come, so the block set above has to be lifted here.
    if (!ui) return ResourceSubsystem::UpdateCanTriggerEvent(true);
    // Queued before the caller hears of it, so whatever the callback pushes comes later in the
    // queue.
    Ins()->stack_.Push(ui, param);
    callback(ui);
  });
}

void UISubsystem::PushUIPlugin(std::string_view name, Param param) {
  if (const ScreenTable::Entry* entry = ScreenTable::Ins().FindByName(name))
    PushUIPlugin(*entry->row.type, {}, std::move(param));
  else
    engine::LogError("there is no screen \"{0}\"", name);
}

void UISubsystem::PopUIPlugin(bool HideHelpers) {
  if (HideHelpers) HideHelp();
  if (UISubsystem* const all = Ins()) all->stack_.Pop();
}
void UISubsystem::CloseUI(const Ref<UIBase>& UI) {
  UISubsystem* const all = Ins();
  if (!all || !UI) return;
  // A screen outside the stack is hidden without touching the toasts or the other tip.
  if (!all->stack_.Holds(UI)) return UI->HideUI();
  HideHelp();
  all->stack_.Close(UI);
}
void UISubsystem::HideHelp() {
  // GetUI never loads anything, so helpers that were not created yet are skipped.
  for (const ScreenType* type : {&kScreenType<ToastUILogic>, &kScreenType<TrailingUILogic>})
    if (const Ref<UIBase> ui = GetUI(*type)) ui->OnOwnerUIClose();
  HideotherTip();
}
void UISubsystem::PopAllUI() {
  if (UISubsystem* const all = Ins()) all->stack_.PopAll();
}

Ref<UIBase> UISubsystem::GetTopUI() { return Ins() ? Ins()->stack_.Top() : nullptr; }
bool UISubsystem::IsExistUI(const Ref<UIBase>& UI) { return Ins() && Ins()->stack_.Contains(UI); }
bool UISubsystem::IsClosing(const Ref<UIBase>& UI) { return Ins() && Ins()->stack_.Closing(UI); }
bool UISubsystem::IsAnimationUI() { return Ins() && Ins()->stack_.Waiting(); }

// ---- tips

namespace {

// The tips that should be showing now. ShowOver adds a type, HideOver removes it, and a finished
// load looks here before it shows anything.
struct WantedTips : RunDatas<WantedTips> {
  std::set<const ScreenType*> types;
};

// The tip may still be loading when the player lifts the finger.
void ShowOver(const ScreenType& type, Param param) {
  // Entered before the request, because a loaded tip is delivered at once and the callback checks
  // this set. If HideTip comes while the tip loads, the type is gone by then and the tip stays
  // hidden.
  WantedTips::Ins().types.insert(&type);
  TipReading::Ins().Begin();
  UISubsystem::GetUIPlugin(type, [&type, param = std::move(param)](const Ref<UIBase>& ui) {
    if (ui && WantedTips::Ins().types.contains(&type)) ui->ShowUI(param);
  });
}
void HideOver(const ScreenType& type) {
  // Does nothing for a tip that wasn't wanted, so HideHelp can call this at any time and End isn't
  // reached without a Begin.
  if (!WantedTips::Ins().types.erase(&type)) return;
  TipReading::Ins().End();
  if (const Ref<UIBase> tip = UISubsystem::GetUI(type)) tip->HideUI();
}

}  // namespace

void UISubsystem::ShowTip(Param TipData) { ShowOver(kScreenType<TipUILogic>, std::move(TipData)); }
void UISubsystem::ShowOtherTip(Param OtherTipData) { ShowOver(kScreenType<OtherTipUILogic>, std::move(OtherTipData)); }
void UISubsystem::HideTip() { HideOver(kScreenType<TipUILogic>); }
void UISubsystem::HideotherTip() { HideOver(kScreenType<OtherTipUILogic>); }
