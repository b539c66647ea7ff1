#pragma once

#include "state/garage/vehicles/VehicleDatas.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/growth/ReadingTime.h"
#include "widgets/items/PublicItemUI.h"

// Resets the study of a vehicle. The player sees what comes back, and has time to read it.
class VehicleStudyDestoryUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& vehicle) override;  // AVehicle
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnBreak();

  VehicleDatas::Vehicle mVehicle;
  ReadingTime mReadingTime;
  CellList<PublicItemUI> mListItemUI;
};
