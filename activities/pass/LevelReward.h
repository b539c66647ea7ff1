#pragma once

#include "state/activities/pass/BattlePassManager.h"
#include "ui/LooseCell.h"
#include "widgets/items/PublicRewardItem.h"

#include <memory>

// The reward of a level, on the free or the honour track: the first item, and the count of the second.
class PassReward : public LooseCell<const StdBattlepassAward*> {
public:
  using LooseCell::LooseCell;
  void LoadUI() override;
  void Show(const BattlePassManager& pass, const StdBattlepassAward* reward);  // null: no reward

  Callback<void(const StdBattlepassAward&)> OnSelect;

private:
  std::shared_ptr<PublicRewardItem> mItem;
};

// One level of a pass, with its rewards on both tracks.
class LevelReward : public LooseCell<const StdBattlepassAward*> {
public:
  using LooseCell::LooseCell;
  void LoadUI() override;
  void Show(const BattlePassManager& pass, const StdBattlepassAward& normal);

  Callback<void(const StdBattlepassAward&)> OnSelect;

private:
  void PlayUnlock(const BattlePassManager& pass, int level);
  std::shared_ptr<PassReward> mNormal, mHonour;
};
