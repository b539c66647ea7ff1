#pragma once

#include "social/people/PersonCell.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/rewards/RewardBar.h"

#include <string>

// Somebody whom the player leads, or who asks them to.
class InviteItem : public PersonCell {
public:
  using PersonCell::PersonCell;
  void ReloadDatas(std::string role) override;
};

// The veteran's side of the comrades' screen: their code, their newcomers and who asks them, and the boxes that they
// fill.
class SolderInviteNewUI : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

  Callback<void(PersonCell& card)> OnTap;
  Callback<void(const std::string& newcomer)> OnAwards;  // they want to see what this one has brought

private:
  void OnCopy();
  void OnShare();
  CellList<InviteItem> mInvited;
  RewardBar mBoxes;
};
