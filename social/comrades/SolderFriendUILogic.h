#pragma once

#include "ui/Screen.h"
#include "ui/tabs/TabItem.h"

#include <memory>
#include <string>

class PersonCell;
class PlayerOperateBox;
class SolderAwardUILogic;
class SolderBindingOldTaskUI;
class SolderInviteNewUI;

// Veterans and the newcomers whom they lead. Players who can be both have a tab for each; the others see their own
// side.
class SolderFriendUILogic final : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  enum Side : int { Nothing, Invites, IsLed };
  void Switch(Side side);
  void OnTab(int side);
  void OnHelp();
  void OpenOperateBox(PersonCell& card);

  std::shared_ptr<WrapTabItem> mInvitesTab, mIsLedTab;
  Ref<SolderInviteNewUI> mInviteNewUI;
  Ref<SolderBindingOldTaskUI> mBindingOldUI;
  Ref<SolderAwardUILogic> mSolderAwardUI;
  std::shared_ptr<PlayerOperateBox> mOperateBox;
  Side mChosen = IsLed, mShown = Nothing;
  std::string mVeteran;  // the veteran whom the screen has shown
};
