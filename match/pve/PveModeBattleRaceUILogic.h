#pragma once

#include "match/FightBar.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicItemScrollViewControl.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct StdPveMode;

// The start screen of a race: its courses, rewards, and the permitted vehicles. Everybody drives alone. Its parameter
// is the mode's number.
class PveModeBattleRaceUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  struct RaceMapdata {
    std::string RaceMapView, RaceMapName;  // a picture and a text
  };
  void TotalRaceMapData(const StdPveMode& mode);
  void Turn(int maps);
  void Close();
  void CurSelectMapInfo();

  std::uint32_t pveModeid_ = 6;
  std::vector<RaceMapdata> listRaceMapdata_;
  int selectIndex_ = 0;
  Ref<FightBar> fight_;
  CellList<LimitVehicleItem> limitVehicleItems_;
  std::unique_ptr<PublicItemScrollViewControl> must_, maybe_;
};
