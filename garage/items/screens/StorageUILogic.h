#pragma once

#include "garage/items/StorageTab.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "ui/Screen.h"
#include "widgets/currency/PlayerCurrencyUI.h"

// What the player owns, in tabs (garage/items/StorageTab.h).
class StorageUILogic : public Screen {
public:
  bool EnableGameCamera() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // 0 opens the command room's tab, anything else the first
  void ReloadDatas() override;

private:
  struct Tab {
    StorageTab record;
    Ref<engine::Button> button;
    Ref<UIBase> page;
  };
  void Select(std::size_t tab);
  void ItemGone(const Param& stack);  // without a stack: all of it
  void ItemUsed(const PROTO_ITEMPACK::TSM_ITEMPACK_USE& used);
  void PassRose(std::uint32_t levels);
  void OnClickCloseButton();

  std::vector<Tab> mTabs;
  std::size_t mCurrent = 0;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
};
