#pragma once

#include "state/activities/carnival/CarnivalDataManager.h"
#include "ui/Screen.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/offers/Countdown.h"
#include "widgets/offers/GoodsView.h"
#include "widgets/rewards/RewardBar.h"
#include "widgets/tasks/TaskSubUI.h"

#include <memory>
#include <string>

std::string PictureOf(const EventPlan::Day& day);  // its own, or its prize's. Crew members have portraits

// An event with tasks for several days or weeks: the days on the left, reward boxes above, and the content of the
// selected day below. Its layout is an EventTasksPage (data/ui/activities). It closes when the event ends.
class EventTasksScreen : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }
  bool IsOutdated() const override { return !Events().Runs(); }

protected:
  virtual EventTasks& Events() const = 0;
  RewardBar mBar;

private:
  class DayItem;
  class TabCell;
  class OfferRow;
  void ShowDay(const EventPlan::Day& day);

  CellList<DayItem> mDays;
  CellList<TabCell> mTabs;
  CellList<OfferRow> mOffers;
  TaskSubUI mTasks;
  AnswerWait mBuying;
  std::shared_ptr<Countdown> mLeft;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  int mDay = 0, mTab = 0;  // ids
};

// The seven-day events. It is shown with a CarnivalUIParam.
class CarnivalUILogic : public EventTasksScreen {
public:
  CarnivalUILogic() { mBar.toScale = true; }
  void ShowUI(const Param& param) override;

protected:
  EventTasks& Events() const override;

private:
  CarnivalShowType mType = CarnivalShowType::E_Trail;
};

// The half-month event.
class HalfMonthUILogic : public EventTasksScreen {
protected:
  EventTasks& Events() const override { return HalfMonthDataManager::Ins().events; }
};

// Welcomes players who return after a long time.
class VeteransUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  // Who comes back from the week has been welcomed already, or it has ended meanwhile.
  bool IsOutdated() const override {
    return mFollowed || !CarnivalDataManager::Ins().OpenCarnival(CarnivalShowType::E_Veteran);
  }

private:
  bool mFollowed = false;
};
