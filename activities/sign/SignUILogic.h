#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"

struct StdSignTotle;

// One day of the month: its reward, and whether the player has claimed it.
class SignItem : public PublicItemUI {
public:
  using PublicItemUI::PublicItemUI;
  void ReloadData(int day);

protected:
  void OnClickItem(Ref<engine::Node>) override;
  void OnPressCallbackItem(Ref<engine::Node>, bool pressed) override;

private:
  enum class Day { Signed, Missed, Today, Comes };
  void OpenSureCheck() const;

  int mDay = 0;
  Day mState = Day::Comes;
};

// The reward for a number of days.
class SignGrandTotalAward : public Cell<const StdSignTotle*> {
public:
  using Cell<const StdSignTotle*>::Cell;
  void LoadUI() override;
  void ReloadDatas(const StdSignTotle* award) override;

private:
  CellList<PublicRewardItem> mItems;
};

// The calendar of daily rewards. A missed day can be made up for.
class SignUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  bool IsOutdated() const override;  // the tables don't go as far as the server's calendar: there is nothing to claim
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  CellList<SignItem> mDays;
  CellList<SignGrandTotalAward> mAwards;
};
