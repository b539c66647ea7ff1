#pragma once

#include "activities/centre/ActivityPageSet.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <memory>
#include <utility>
#include <vector>

// The activity centre: on the left the list of daily or limited events, on the right the page of the selected one. It
// can be opened with an event's id.
class ActivityMainUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }

protected:
  void EverySecond() override;

private:
  class ActivityItem;
  using Activity = ActivityDatas::Activity;
  void Choose(std::uint32_t activity);
  void Turn(std::uint32_t page);
  void Close();
  void ShowPage();

  ActivityPageSet mPages;
  CellList<ActivityItem> mList;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  std::uint32_t mPage = 0, mChosen = 0;  // selected list (EPAGE_TYPE); ID of the selected event
  std::uint32_t mOpen = 0;               // ID of the event whose page is open
  std::pair<std::size_t, int> mCounts;   // events and red dots of both lists
  bool mAnotherList = true;              // it scrolls to the selected event; otherwise it stays where it is
};
