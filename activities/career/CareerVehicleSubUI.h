#pragma once

#include "lobby/showroom/PreviewController.h"
#include "state/activities/career/CareerManager.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

namespace CareerText {
std::string Percent(float share);  // "52.3%"
}

// A season in detail: the vehicle that the player drove most, what they have done in it, and a chart of what that is
// worth. The strip of months leads to the year's other seasons.
class CareerVehicleSubUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

  void LoadDatas(const Seasons& season, HighLadderRankType type);
  void FilterByYear(int year);
  void FilterByType(HighLadderRankType type);
  void FilterByMonth(int month);

private:
  class MonthFilterItem;
  class Statistic;
  const Seasons* Season() const;  // null if no season covers the selected month
  void ShowVehicle(std::uint32_t vehicle);

  int mYear = 0, mMonth = 0;
  bool mJump = false;  // scrolls the months to that one at the next change
  HighLadderRankType mCurrentSelectType = HighLadderRankType::SINGLE;
  CellList<MonthFilterItem> mMonthFilter;
  CellList<Statistic> mStatistics;
  PreviewController mPreview;
};
