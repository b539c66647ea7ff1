#pragma once

#include "social/guild/GuildPages.h"
#include "social/guild/war/LegionWarDoorUI.h"
#include "ui/Screen.h"
#include "ui/tabs/TabItem.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <memory>
#include <vector>

// The player's guild, with its pages (GuildPages.h). Its parameter can be a LegionTabType.
class LegionMainUILogic final : public Screen {
public:
  bool EnableGameCamera() const override { return false; }
  bool IsBaseUI() const override { return true; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

protected:
  // The server may close the changing of names and notices while the guild's pages and windows are open.
  bool IsNeedSyncServerFunctionSwitch() const override { return IsVisible(); }
  void OnSyncFunctionSwitchState() override { LegionDataMod::Ins().changed(); }

private:
  struct Tab {
    const GuildPage* row;
    std::shared_ptr<TabItem> item;
    Ref<UIBase> page;
  };
  void Ask();
  void Select(int tab);
  void OnLevel(std::uint32_t);
  void OnClickHelp();
  void Close();

  std::vector<Tab> mTabs;
  Ref<LegionWarDoorUI> mWarDoor;
  std::size_t mCurrent = 0;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
};
