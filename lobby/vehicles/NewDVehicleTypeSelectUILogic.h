#pragma once

#include "state/garage/vehicles/AVehicleHelper.h"
#include "ui/ChoiceCell.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

// The type filter that the player chose last, shared by all lists of vehicles.
struct VehicleKind : LoginDatas<VehicleKind> {
  DepotVehicleSelectType chosen = DepotVehicleSelectType::ID_ALL;
  VoidFunctionCallback OnChange;
};

// The button that changes the type filter, beside a VehicleSelectionUILogic. It offers the types that the player owns,
// and is hidden if all vehicles are visible at once.
class NewDVehicleTypeSelectUILogic : public Screen {
public:
  void SelectType(DepotVehicleSelectType kind);

  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class DVTypeItem : public ChoiceCell<DepotVehicleSelectType> {
  public:
    using ChoiceCell::ChoiceCell;
    void ReloadDatas(DepotVehicleSelectType kind) override;
  };
  void OnStarSelect();
  void OnVehicle(std::uint32_t) { ReloadDatas(); }

  CellList<DVTypeItem> mDownItems;
  Ref<engine::Node> mTSScrollView;
};
