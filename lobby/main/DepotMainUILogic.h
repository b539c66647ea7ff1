#pragma once

#include "lobby/main/ActivityPageUILogic.h"
#include "lobby/main/EntranceButton.h"
#include "lobby/main/PlayButton.h"
#include "ui/Screen.h"
#include "ui/motion/Effects.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <map>

// The lobby's main screen: the player's name and balance, and the buttons of all features. It knows no feature; they
// add their buttons and panels themselves (MainEntrances.h).
class DepotMainUILogic : public Screen {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  bool IsBaseUI() const override { return true; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  void RefreshUI() override;
  void EnterGuide(const StdFunctionGuideStep* step, bool showMask) override;

  void Refresh(bool greets = false);                  // everything; it happens several times a second by itself
  Ref<engine::Node> ButtonOf(FunctionType function);  // that leads to it, in sight; none when it has no button

protected:
  void OnUpdate(float delta) override;
  void EverySecond() override;

private:
  void MakeButtons();
  void MakePanels();
  void FitEvents();
  void ShowRedEvents();
  void ScrollTo(std::vector<Ref<engine::Node>> events);
  void OnClickShowHideVehicle();
  void ShowPlayer();
  void ShowMoney();
  void ShineOnMoney();

  std::vector<std::shared_ptr<EntranceButton>> mButtons;
  struct Panel {
    Ref<UIBase> ui;
    Ref<engine::Node> root;
    bool shown;
  };
  std::vector<Panel> mPanels;
  Ref<ActivityPageUILogic> mPages;
  std::shared_ptr<PlayButton> mPlay;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  bool mMoneyShown = false;  // from now on the balances count to new ones
  std::map<std::int32_t, std::unique_ptr<UIParticleAnimator>> mShines;
  std::vector<Ref<engine::Node>> mRedEvents;  // buttons in the row of events that have a red dot
  std::vector<Ref<engine::Node>> mAway;       // while the player only looks at their vehicle
  float mSinceRefresh = 0;                    // seconds
};
