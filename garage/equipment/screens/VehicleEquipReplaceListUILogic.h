#pragma once

#include "garage/equipment/EquipCard.h"
#include "state/garage/equipment/VehicleEquipParam.h"
#include "ui/lists/CellList.h"
#include "widgets/growth/ValueRow.h"

// A weapon that could be mounted, with the changes that it would bring.
class ReplaceEquipItemUI : public EquipCard {
public:
  using EquipCard::EquipCard;
  TFunctionCallback<const PROTO_VEHICLE::stEquip&> OnEquipItemUIClick;

  void LoadUI() override;
  void Init(const PROTO_VEHICLE::stEquip& equip, const VehicleEquipParam& place, int count = 1);

protected:
  void LoadRows() { need("PropertyGrid", mEquipPropertyItemList); }
  // Compares `equip` with the weapon that is mounted in `place`.
  void Compare(const PROTO_VEHICLE::stEquip& equip, const VehicleEquipParam& place);

private:
  void OnReplaceEquip() { OnEquipItemUIClick(mEquipData); }

  PROTO_VEHICLE::stEquip mEquipData;
  ValueList mEquipPropertyItemList;
};

// Weapons in the storage that fit the selected slot, beside the panel of the mounted one.
class VehicleEquipReplaceListUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // VehicleEquipParam
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void ShowList(const WrapReload& options);
  void OnChange() { ShowList(kKeepPlace); }  // the panel beside the list can upgrade the mounted weapon repeatedly
  void OnReplace(const PROTO_VEHICLE::stEquip& equip);

  VehicleEquipParam mShown;
  CellList<ReplaceEquipItemUI> mReplaceEquipItemList;
};
