/*
 * Declares the friends screen, which holds its tabs in an array indexed by FriendTab and remembers
 * in mTab which one is open.
 */
#pragma once

#include "state/social/people/FriendDataManager.h"
#include "ui/Screen.h"
#include "ui/tabs/TabItem.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <array>
#include <memory>

class AddFriendUILogic;
class PeoplePanel;
class PersonCell;
class PlayerOperateBox;

// The player's friends, suggestions, friend requests, and blocked players.
class FriendMainUILogic final : public Screen {
public:
  bool EnableGameCamera() const override { return false; }
  bool IsBaseUI() const override { return true; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  struct Tab {
    std::shared_ptr<WrapTabItem> item;
    Ref<PeoplePanel> panel;
  };
  // Not for FriendTab::Over: the array has exactly that many slots, so Over would be one past its
  // end. Check mTab before passing it.
  Tab& Of(FriendTab tab) { return mTabs[std::size_t(tab)]; }
  void OnClickTopTab(int tab);
  void Follow();
  void OpenOperateBox(PersonCell& row);

  std::array<Tab, std::size_t(FriendTab::Over)> mTabs;
  // The same panel as in the AddFriend slot of mTabs.
  Ref<AddFriendUILogic> mAddFriend;
  std::shared_ptr<PlayerOperateBox> mOperateBox;
  // A unique_ptr needs the complete type to destroy it, hence the include above instead of a
  // forward declaration.
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  FriendTab mTab = FriendTab::Over;  // which is shown
};
