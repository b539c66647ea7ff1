#pragma once

#include "core/app/ISubsystem.h"
#include "ui/ScreenType.h"
#include "ui/UIStack.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct GoodsSourceParam;

// Owns the game's screens, at most one of each class, and opens and closes them:
//
//   UISubsystem::PushUIPlugin<EmailUILogic>();
//   UISubsystem::PushUIPlugin<DialogInputUILogic>(nullptr, question);   // `question` reaches its ShowUI
//   UISubsystem::PopUIPlugin();
//
// A screen is created on first use, a frame or more later, and is kept until the scene changes. Callbacks get it bound
// and hidden, or null if there is no such screen. With a callback the class must be complete, else a declaration is
// enough. Without a UISubsystem nothing happens.
class UISubsystem final : public ISubsystem {
public:
  template <class T> using Arrived = std::type_identity_t<Callback<void(Ref<T>)>>;

  // ---- the stack. Changes happen at the end of a frame, one at a time, each after the hide animation that it needs.
  template <class T> static void PushUIPlugin(std::nullptr_t = nullptr, Param param = {}) {
    PushUIPlugin(kScreenType<T>, {}, std::move(param));
  }
  template <class T> static void PushUIPlugin(Arrived<T> callback, Param param = {}) {
    PushUIPlugin(kScreenType<T>, Untyped<T>(std::move(callback)), std::move(param));
  }
  static void PushUIPlugin(const ScreenType& type, Arrived<UIBase> callback, Param param);
  static void PushUIPlugin(std::string_view name, Param param);  // of a class that only tables or people name
  static void PopUIPlugin(bool HideHelpers = true);  // HideHelpers: waiting toasts and the other tip go at once
  // Wherever it is in the stack by then, or at once outside the stack.
  static void CloseUI(const Ref<UIBase>& UI);
  static void PopAllUI();  // at once
  static Ref<UIBase> GetTopUI();
  template <class T> static bool IsTop() { return GetTopUI() && GetTopUI() == GetUI(kScreenType<T>); }
  static bool IsExistUI(const Ref<UIBase>& UI);  // on the stack
  static bool IsClosing(const Ref<UIBase>& UI);  // it will leave the stack
  static bool IsAnimationUI();                   // a change waits for an animation

  // ---- loaded screens
  template <class T> static void GetUIPlugin(Arrived<T> callback) {
    GetUIPlugin(kScreenType<T>, Untyped<T>(std::move(callback)));
  }
  static void GetUIPlugin(const ScreenType& type, Arrived<UIBase> callback);
  template <class T> static Ref<T> GetUI() { return RefCast<T>(GetUI(kScreenType<T>)); }
  template <class T> static bool IsVisible() { return IsVisible(GetUI(kScreenType<T>)); }
  static Ref<UIBase> GetUI(const ScreenType& type);
  static void Reflesh();                        // the visible ones copy their data again
  static void SyncServerFunctionSwitchState();  // GlobalConfig has changed
  static void ClearAllUI();                     // closes and destroys all
  template <class T> static void DestoryClearUp() { Destroy(kScreenType<T>); }

  // ---- the Back key (lobby/main/BackKey.cpp)
  enum class E_BACK_UI_STATE : std::int32_t { Succeed, NotBackUI, Animationing };
  static void BackUIFrame();
  static E_BACK_UI_STATE BackUI(bool NotUICloseIsQuit = true);

  // ---- tips lie over all screens, beside the widget that their record names
  static void ShowTip(Param TipData);
  static void ShowOtherTip(Param OtherTipData);
  static void HideTip();
  static void HideotherTip();

  // ---- where items come from (economy/shop/GoodsSourceUILogic.cpp)
  static void ShowGoodsSource(GoodsSourceParam param);
  VoidFunctionCallback OnShowGoodsSource;  // screens that pick items finish that before

  void Init() override;
  void Update() override;
  void LateUpdate() override;
  void OnApplicationPause(bool pause) override;
  void OnApplicationFocus(bool focus) override;

  // ---- Nothing in the game calls what follows.
  template <class T> static bool IsContainsUI() { return bool(GetUI(kScreenType<T>)); }

private:
  struct Loaded {
    const ScreenType* type;
    std::unique_ptr<UIBase> ui;  // null once it was destroyed alone
  };
  template <class T> static Arrived<UIBase> Untyped(Callback<void(Ref<T>)> callback) {
    return [callback](const Ref<UIBase>& ui) { callback(RefCast<T>(ui)); };
  }
  static UISubsystem* Ins();
  static bool IsVisible(const Ref<UIBase>& ui) { return ui && ui->IsVisible(); }
  static void Destroy(const ScreenType& type);
  static void HideHelp();
  template <class F> static void Each(F&& call);
  void Create(const ScreenRow& row, const Ref<engine::Node>& root);
  static std::unique_ptr<UIBase> Bind(const ScreenRow& row, const Ref<engine::Node>& root);
  void Rebuild();  // after layout files changed
  void Deliver(const ScreenType& type, const Ref<UIBase>& ui);

  std::vector<Loaded> loaded_;                                          // in the order of their making
  std::map<const ScreenType*, std::vector<Arrived<UIBase>>> creating_;  // callbacks waiting for them
  UIStack stack_;
};
