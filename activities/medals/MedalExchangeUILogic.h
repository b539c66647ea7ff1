#pragma once

#include "state/activities/medals/MedalExchangeDataManager.h"
#include "ui/Screen.h"
#include "ui/tabs/CommonTabUILogic.h"
#include "ui/tabs/TabItem.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <array>
#include <memory>

// The medal event: exchange, tasks, and gifts between friends.
class MedalExchangeUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }

private:
  enum Tab : std::uint8_t { E_Exchange, E_RewardTask, E_Give, kTabs };
  struct TabAndPanel {
    std::shared_ptr<WrapTabItem> item;
    Ref<UIBase> panel;
    MedalExchangeDataManager::Events (*events)() = nullptr;  // null: the panel needs none
    std::uint32_t event = 0;                                 // the one that it shows; 0: none
  };
  void SwitchSubUI(int tab);
  void ListEvents();
  void OnEvents();
  void OnEvent(std::shared_ptr<CommonTabData> entry);
  void Follow();

  std::array<TabAndPanel, kTabs> mTabs;
  int mTab = kTabs;  // the visible tab; kTabs before the first one
  CommonTabUILogic mEvents;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
};
