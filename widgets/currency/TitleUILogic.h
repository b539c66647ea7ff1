#pragma once

#include "core/state/RunDatas.h"
#include "ui/Screen.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <functional>
#include <string>
#include <vector>

// The top bar of some screens: the back button, a title, and the player's currencies. A layout includes it as "TweenUp
// TitleUILogic", or is based on a `Page`, which contains it:
//
//   mTitle = AddSubUI<TitleUILogic>("TweenUp");
//   mTitle->ShowUI("ID_Bag");  // a text id; without one the layout's title stays
class TitleUILogic : public Screen {
public:
  std::string Titlestr;
  bool CanBack = false;                                             // true: the way back is closed
  std::function<std::vector<std::int32_t>()> OnActUpodateCurrency;  // instead of fuel, silver and gold

  // Runs after every way back, whichever screen it led from.
  struct Events : RunDatas<Events> {
    VoidFunctionCallback OnMainuiquit;
  };

  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  void LoadResource() override;
  void ShowUI(const Param& title) override;
  void ReloadDatas() override;
  void SetActive(bool active) { ActiveRoot(active); }

  Ref<UIEventListener> BackButton() const;  // for the function guide
  void OnBackClick(Ref<engine::Node> button);

private:
  template <class T> bool OwnedBy() const { return mOwner && mOwner->GetUIID() == kScreenType<T>.name; }

  Ref<engine::Label> mTitleLabel;
  Ref<engine::Node> mBtnBack;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
};
