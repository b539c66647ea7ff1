#pragma once

#include "garage/bonuses/VehicleRewardUILogic.h"
#include "garage/research/ResearchTree.h"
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

// A default weapon; a tap explains it.
class FirstWeaponCell : public LooseCell<const StdEquipSlot*> {
public:
  using LooseCell<const StdEquipSlot*>::LooseCell;
  void LoadUI() override;
  void Show(const StdEquipSlot* slot);
};

// The vehicle that the player has chosen on the research screen: how it looks, what it can do, what it leads to, and
// what its research takes.
class VehicleRDShow : public Cell<> {
public:
  using Cell<>::Cell;
  TFunctionCallback<const VehicleDatas::Vehicle&> OnSelect;  // of its family
  void LoadUI() override;
  void Init(const ResearchTree::Entry& entry);
  void Clear();  // when its screen goes

private:
  void ShowPrice(const AVehicle& vehicle);
  void ShowFamily(const VehicleDatas::Vehicle& vehicle);

  PreviewController mPreview;
  CellList<RelativeCell> mFamily;
  CellList<FirstWeaponCell> mWeapons;
  std::shared_ptr<VehicleRewardUILogic> mVehicleRewardUI;
};
