#pragma once

#include "state/garage/equipment/VehicleEquipParam.h"
#include "tables/rows_equip.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

// A property that the recommended equipment improves.
class EquipRecommendPropItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void Show(const StdPropShow* property);
};

// A recommendation for a type of equipment, and the reason.
class EquipRecommendProfile : public LooseCell<const StdEquipRecom*> {
public:
  using LooseCell<const StdEquipRecom*>::LooseCell;
  TFunctionCallback<int> OnLook;  // StdEquipRecom::GruopType

  void LoadUI() override;
  void Show(const StdEquipRecom* row, int index);

private:
  CellList<EquipRecommendPropItem> mListPropItem;
};

// Recommendations for the selected slot, beside the panel of the mounted weapon.
class VehicleEquipRecommendUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // VehicleEquipParam; without a parameter the last one is kept
  void ReloadDatas() override { ShowList({}); }
  bool IsHidePreUI() const override { return false; }

private:
  void ShowList(const WrapReload& options);
  void OnChange() { ShowList(kKeepPlace); }  // another weapon may be mounted, or its next version
  void PopupEquipRecommBuyUI(int group);

  VehicleEquipParam mShown;
  CellList<EquipRecommendProfile> mReplaceEquipItemList;
};
