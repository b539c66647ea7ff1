#pragma once

#include "state/activities/medals/MedalExchangeDataManager.h"
#include "ui/Screen.h"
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
    std::uint32_t (*event)() = nullptr;
  };
  void SwitchSubUI(int tab);
  void Follow();

  std::array<TabAndPanel, kTabs> mTabs;
  int mTab = kTabs;  // the visible tab; kTabs before the first one
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
};
