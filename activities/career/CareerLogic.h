#pragma once

#include "activities/career/CareerVehicleSubUI.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <utility>

// The seasons of ranked battles that the player has seen, a year at a time: how good they were, alone or in a team. One
// with enough battles opens for details.
class CareerLogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

protected:
  void EverySecond() override;

private:
  class CareerItem;
  void RefreshData();
  int Year() const;
  int YearBeside(bool later) const;  // the nearest one with seasons; 0: there is none
  void ShowYear(int year);
  void PreviousYear() { ShowYear(YearBeside(false)); }
  void NextYear() { ShowYear(YearBeside(true)); }
  void OnClickType(HighLadderRankType type);
  void OnClicSingleButton() { OnClickType(HighLadderRankType::SINGLE); }
  void OnClicTeamButton() { OnClickType(HighLadderRankType::TEAM); }
  void VehicleSubUICallBack(const Seasons& season);
  void Leave();  // closes the season's details if they are open, else the screen
  void OnBpBtnClick();

  int mChosenYear = 0;                    // 0: the present one, until the player chooses another
  std::pair<int, std::size_t> mListed{};  // year and number of the seasons that the list shows
  std::uint32_t mPresent = 0;             // the season that is marked as the present one
  bool mInside = false;                   // another screen covers the details of a season
  HighLadderRankType mCurrentSelectType = HighLadderRankType::SINGLE;
  CellList<CareerItem> mSeasons;
  Ref<CareerVehicleSubUI> mVehicleSubUI;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
};
