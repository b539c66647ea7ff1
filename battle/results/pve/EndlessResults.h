/*
 * Declares the endless mode's result: a frame with two panels, a reward screen, and the list cell
 * that this screen holds three times. The frame answers the base class's questions about tabs and
 * report; the cell takes one reward message and has a grid for items and a label for the reason
 * why there are none.
 */
#pragma once

#include "battle/results/PlayerRow.h"
#include "battle/results/ResultFrame.h"
#include "widgets/items/PublicRewardItem.h"

// The time that the player survived in endless mode, and the rewards.
class PVEInterminableBattleResultMainUILogic final : public ResultFrame {
public:
  void LoadResource() override;

protected:
  Ref<UIBase> PanelOf(std::size_t tab) const override;
  ReportPanel::Shown Report() const override;
  bool HasReport() const override;
  bool IsMission() const override { return true; }
  void Forget() override;

private:
  Ref<UIBase> mAwards, mPlayers;
};

// Rewards of one kind, and for which waves.
class PVEIntermainableRewardList : public Cell<PROTO_ARENA_LOGIC::TEndlessReward> {
public:
  using Reward = PROTO_ARENA_LOGIC::TEndlessReward;
  using Cell<Reward>::Cell;
  void LoadUI() override { need("ItemGrid", mItems); }
  void ReloadDatas(Reward reward) override;
  // Writes only the label and leaves mItems as it is.
  void ShowReasonForNoReward(std::string why) { UpdateLabel("NoRewardLabel", std::move(why)); }

private:
  CellList<PublicRewardItem> mItems;
};

class PVEIntermainableResultAwardUILogic final : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  std::shared_ptr<PlayerRow> mVehicle;
  std::shared_ptr<PVEIntermainableRewardList> mFirstObj, mChallengeObj, mExtraObj;
};
