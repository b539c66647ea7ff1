#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/people/PersonCell.h"
#include "widgets/rewards/RewardBar.h"

#include <string>

// A newcomer of the player, or a request by one.
class InviteItem : public PersonCell {
public:
  using PersonCell::PersonCell;
  void ReloadDatas(std::string role) override;
};

// The veteran's side of the comrades' screen: their code, their newcomers and requests, and the reward boxes that they
// fill.
class SolderInviteNewUI : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

  Callback<void(PersonCell& card)> OnTap;
  Callback<void(const std::string& newcomer)> OnAwards;  // opens the rewards of this newcomer

private:
  void OnCopy();
  void OnShare();
  CellList<InviteItem> mInvited;
  RewardBar mBoxes;
};
