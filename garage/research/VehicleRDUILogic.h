#pragma once

#include "garage/handbook/HandBookUILogic.h"
#include "garage/research/RDVehicleTypeProfile.h"
#include "garage/research/VehicleRDShow.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <optional>

// The tree of vehicles, one class at a time, with a section for each way to get vehicles. From the selected vehicle the
// player opens its garage screen, where it is researched, or a test drive.
//
//   UISubsystem::PushUIPlugin<VehicleRDUILogic>(nullptr, int(DepotVehicleSelectType::ID_Vavova));
//
// Without a class it shows the last one.
class VehicleRDUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void OnSelectType(DepotVehicleSelectType type);
  void FilterRDVehicleData(RDVehicleSelectType which);
  void OnSelect(VehicleDatas::Vehicle vehicle);
  void OnVehicle(std::uint32_t) { ReloadDatas(); }
  void OnGetSource();
  void OnBluePrints();
  void OnTryDriver();
  void OnViewVehicle();
  void OnCompare();
  void OnHandBook();
  void Close();  // closes the handbook if it is open, else the screen
  void OnClickVehicleInfo();
  void ShowImprovement(const char* button, Improvement improvement);  // the arrow on a button

  DepotVehicleSelectType mVehicleStype = DepotVehicleSelectType::ID_Razi;
  RDVehicleSelectType mCurRDsType = RDVehicleSelectType::ID_ALL;
  std::optional<ResearchTree::Entry> mCurSelect;
  CellList<RDVehicleTypeProfile> mTableGrid;
  std::shared_ptr<VehicleRDShow> mVehicleRDShow;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  Ref<HandBookUILogic> mHandBook;
};
