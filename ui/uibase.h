#pragma once

#include "base/Callback.h"
#include "base/Param.h"
#include "engine/node.h"
#include "ui/binding.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace engine {
class Panel;
class UIPlayTween;
}  // namespace engine
struct MaskData;
struct StdFunctionGuideStep;

// How a screen was last hidden.
enum class HideUIType : std::int32_t {
  None = 0,     // never, by a stack
  Forward = 1,  // another screen was pushed over it
  Back = 2,     // it was popped
};

// Base of every screen, and of every panel that a screen shows inside itself. It belongs to one root node, made from
// its `.ui` file. A screen follows this pattern:
//
//   void EmailUILogic::LoadResource() {
//     need("Title", mTitle).text("ID_Email");
//     need("CloseButton", mCloseBut).click(this, &EmailUILogic::OnClickCloseBut);
//     OnCloseUI = {this, &EmailUILogic::OnClickCloseBut};  // the Back key
//   }
//   void EmailUILogic::ReloadDatas() { UpdateLabel(mTitle, …); }
//
// A screen that follows changes while it is shown, or takes a parameter, adds:
//
//   void EmailUILogic::ShowUI(const Param& param) {
//     UIBase::ShowUI(param);
//     Listen(EmailDatas().OnChange, &EmailUILogic::ReloadDatas);
//   }
//
// What a screen changes outside of itself, such as the vehicle in the hall or the camera, it restores in `HideUI`, not
// only in its close button: HideUI is called however the screen goes, be it by a new login, a battle or a change of
// scene. Screens that only another one covers can tell by IsCovered.
//
// Order of the hooks: on show PreShowUI, ShowUI, PostShowUI, BeginShowAnimation; on hide BeginHideAnimation, and when
// that is over PreHideUI, HideUI, PostHideUI.
//
// A destroyed screen gets no more callbacks: every callback that was created with `this` or `*this` is skipped.
class UIBase : public Tracked, public UIBinding {
public:
  using OnDelegateCloseUI = Callback<void(Ref<engine::Node>)>;  // gets the clicked object, or none from the Back key

  UIBase();
  ~UIBase() override;

  // ---- what screens override
  virtual void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI);
  virtual void OnApplicationFocus(bool focus);
  virtual void OnApplicationPause(bool) {}
  virtual bool IsHidePreUI() const { return true; }  // hides the screens below it
  virtual void PreShowUI(const Param& param);
  virtual void ShowUI(const Param& param);  // switches the root on and fills it
  virtual void PostShowUI() {}
  virtual bool EnableGameCamera() const { return true; }  // the 3D scene stays visible behind it
  virtual void HideUI();
  virtual void PostHideUI() {}
  virtual bool CanReflesh() const { return true; }
  virtual void BeginShowAnimation(const VoidFunctionCallback& OnFinish = {});
  virtual void BeginHideAnimation(const VoidFunctionCallback& OnFinish = {});
  virtual bool AnimationFinished() const { return animationFinished_; }  // of the hide animation
  virtual bool IsNeedChangeUIPanelDepth() const { return true; }
  virtual void ChangeUIPanelDepth(int AddtionDepth);  // lifts it over another screen
  virtual void RestoreUIPanelDepth();
  virtual bool IsVisible() const;
  virtual void PlayShowAnimation(const VoidFunctionCallback& OnFinish);
  virtual void PlayHideAnimation(const VoidFunctionCallback& OnFinish);
  virtual void LoadResource() {}  // finds and binds the widgets; InitUI calls it
  virtual bool IsBaseUI() const { return false; }
  virtual void ReloadDatas() {}                      // copies the data into the widgets
  virtual void RefreshUI() {}                        // it stayed visible under a screen that was popped
  virtual bool IsOutdated() const { return false; }  // what it shows is over: it closes at once, or is skipped
  // For screens outside the stack: the screen that contains it has closed.
  virtual void OnOwnerUIClose() {}
  virtual void PrePopAllUI() {}  // everything is about to be closed at once

  // ---- root and relatives
  void ActiveRoot(bool Active);
  void InitUI();  // binds the widgets, once
  bool IsInitUI() const { return initUI_; }
  std::string GetUIID() const;  // the full name of its class
  Ref<engine::Node> GetGameObject() const { return mRoot; }
  Ref<UIBase> GetOwner() const { return mOwner; }
  Ref<UIBase> GetRootOwner();  // itself, when it has no owner
  Ref<UIBase> GetSubTopUI() const { return panels_.empty() ? nullptr : panels_.back(); }
  HideUIType CurHideUIType = HideUIType::None;
  // In HideUI: another screen is being opened over it. In ShowUI: the player returns from that one.
  bool IsCovered() const { return CurHideUIType == HideUIType::Forward; }
  Param LastParam;              // that a stack showed it with
  OnDelegateCloseUI OnCloseUI;  // asks it to close

  // ---- steps of the stacks and of the frame
  void Update(float DeltaTime);
  void PreHideUI(HideUIType hideUIType);
  void SetCloseAction(VoidFunctionCallback action) { onCloseAction_ = std::move(action); }  // runs at every hide
  void Reflesh();
  void SyncServerFunctionSwitchState();
  std::vector<Ref<engine::Panel>> GetCachedUIPanels() const;  // all below the root, hidden ones too
  int GetUIPanelMaxDepth() const;
  void Destory();

  // ---- screens inside this one; it owns them
  void PushUIBase(const Ref<UIBase>& TopUI, const Param& param = {});
  void PopUIBase();
  void PopAllUI();
  template <class T> Ref<T> AddSubUI(std::unique_ptr<T> SubUI) {
    T* const added = SubUI.get();
    if (added) AddOwned(std::move(SubUI));
    return added;
  }
  template <class T> Ref<T> GetSubUI() const { return RefCast<T>(FindSubUI(typeid(T))); }  // the first of that class

  // The function guide leads the player to this screen (lobby/guide/uibase_guide.cpp).
  void SetFunctionGuide(int guideId, bool bSkipAdapter, bool bNeedGuideManageProcess);

  // ---- Nothing in the game calls what follows.
  Ref<engine::UIPlayTween> GetTween() const { return tween_; }

protected:
  // ---- what few screens override
  virtual void EnterGuide(const StdFunctionGuideStep* GStep, bool bShowMask);
  virtual MaskData GuideMaskData(const StdFunctionGuideStep* GStep);
  virtual void QuitGuide(const StdFunctionGuideStep*) {}
  virtual bool EnabelFunctionGuide() const { return true; }
  virtual void OnUpdate(float) {}
  virtual void EverySecond() {}  // while visible, with each new second of the server's time: countdowns
  virtual void OnPreHideUI(HideUIType) {}
  virtual bool IsNeedSyncServerFunctionSwitch() const { return false; }
  virtual void OnSyncFunctionSwitchState() {}
  virtual void AnimationPlayComplete(bool) {}  // true: of the show, false: of the hide
  virtual void OnDestory() {}

  Ref<engine::Node> BindingRoot() const override { return mRoot; }  // `need` and `find` look below it

  // Its "ProbabilityPromptBtn" explains the odds. The title is a text id, the description a text.
  void LoadProbabilityPrompt(const std::string& tempDes, const std::string& tempTitle);

  // ---- callbacks that end with the screen
  // Subscribes to a callback until the screen is hidden. Doing so again changes nothing.
  template <class C, class... A, class B> void Listen(C& callback, void (B::*method)(A...)) {
    const C target{shown_, static_cast<B*>(this), method};
    callback -= target;
    callback += target;
  }
  void After(double seconds, std::function<void()> step);

  bool Destroyed() const { return destroyed_; }

  Ref<engine::Node> mRoot;
  Ref<UIBase> mOwner;
  Param mDataHolder;
  const StdFunctionGuideStep* LastGuideStep = nullptr;

private:
  Ref<UIBase> FindSubUI(const std::type_info& type) const;
  void AddOwned(std::unique_ptr<UIBase> SubUI);
  Ref<engine::UIPlayTween> FindTween();
  void RefleshAllUI();
  void End();  // of this one and of all inside it

  void OnClickProbabilityPromptBtn(Ref<engine::Node>);

  std::string probabilityPromptDes_, probabilityPromptTitle_;
  VoidFunctionCallback onCloseAction_;
  LifeSpan shown_;  // what `Listen` lasts for
  std::int64_t second_ = 0;
  bool destroyed_ = false, initUI_ = false, animationFinished_ = true;
  Ref<engine::UIPlayTween> tween_;
  std::vector<Ref<UIBase>> panels_;                   // stack of those shown inside it
  std::vector<std::unique_ptr<UIBase>> childrenUIs_;  // one of each class
  std::vector<std::unique_ptr<UIBase>> otherUIs_;     // further ones: they get no frame steps and aren't refreshed
};
