#pragma once

#include "garage/bonuses/VehicleRewardUILogic.h"
#include "garage/research/ResearchTree.h"
#include "garage/vehicles/screens/RDEquipItem.h"
#include "lobby/showroom/PreviewController.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

// Another vehicle of the family.
class RelativeCell : public LooseCell<VehicleDatas::Vehicle> {
public:
  using LooseCell<VehicleDatas::Vehicle>::LooseCell;
  TFunctionCallback<const VehicleDatas::Vehicle&> OnSelect;
  void LoadUI() override;
  void Show(const VehicleDatas::Vehicle& vehicle, bool shown);
};

// A slot of the vehicle: the rank of what is mounted there, or the rank that unlocks the slot. While it is held, it is
// explained.
class EquipProfile : public RDEquipItem {
public:
  using RDEquipItem::RDEquipItem;
  void LoadUI() override { ExplainWhileHeld(); }
  void Show(const AVehicle& vehicle, const PROTO_VEHICLE::stEquip& equip);
};

// The selected vehicle of the research screen: its model, its values, its family, and the price of its research.
class VehicleRDShow : public Cell<> {
public:
  using Cell<>::Cell;
  TFunctionCallback<const VehicleDatas::Vehicle&> OnSelect;  // another vehicle of the family
  void LoadUI() override;
  void Init(const ResearchTree::Entry& entry);
  void Clear();  // call it when the screen closes

private:
  void ShowPrice(const AVehicle& vehicle);
  void ShowFamily(const VehicleDatas::Vehicle& vehicle);

  PreviewController mPreview;
  CellList<RelativeCell> mFamily;
  CellList<EquipProfile> mSlots;
  std::shared_ptr<VehicleRewardUILogic> mVehicleRewardUI;
};
