#pragma once

#include "activities/centre/ActivityPage.h"
#include "widgets/offers/ClaimButton.h"
#include "widgets/offers/GoodsView.h"
#include "widgets/tasks/TaskSubUI.h"

// Pages of the activity centre: tasks, exchange, free fuel, gift codes. Other features have theirs in their own
// folders.

// Tasks, and the box that they unlock.
class ActivityTaskLogic : public ActivityPage {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  TaskSubUI mTasks;
};

// Goods for money, or for items that were earned.
class ActivityExchangeLogic : public ActivityPage {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnBuy(const ActivityLines::Trade& trade);
  void Send(const ActivityLines::Trade& trade, int count);
  class Row;
  CellList<Row> mRows;
  AnswerWait mWait;
};

// Free fuel, which can be claimed at noon and in the evening.
class ActivityGetEnergyLogic : public ActivityPage {
public:
  void LoadResource() override;
  void ShowUI(const Param& activity) override;
  void ReloadDatas() override;
  bool IsBusy() const override { return mFlies; }

protected:
  void EverySecond() override;  // the time to claim fuel may be over

private:
  void Take();
  std::shared_ptr<ClaimButton> mClaim;
  std::shared_ptr<Countdown> mNext;
  bool mTaken = false, mFlies = false;
};

class ActivityNoticeLogic : public ActivityPage {
public:
  void ReloadDatas() override;
};

// Redeems gift codes.
class ActivityRedeemCodeLogic : public ActivityPage {
public:
  void LoadResource() override;
  void ShowUI(const Param& activity) override;

private:
  void Clear();
  void OnTaken();
  void Redeem();
  Ref<engine::InputField> mInput;
};
