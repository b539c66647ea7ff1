#pragma once

#include "garage/equipment/storage/EquipItem.h"
#include "garage/items/screens/StoragePage.h"
#include "widgets/items/SelectBtn.h"

#include <array>
#include <set>

// Weapons and parts in the storage, by class of vehicle and by kind. Several can be selected and broken at once.
class EquipSubUI : public StoragePage<EquipItem, StoredEquip> {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class TypeButton;
  std::vector<StoredEquip> Filtered(int vehicleType) const;
  void OnNewTile(EquipItem& tile) override;
  void OnClickItem(const StoredEquip& equip) override;
  void ChooseType(int type);
  void ShowTypes(bool shown);

  void SetPicking(bool picks);
  void PickStars(int stars, bool picked);  // 0: all
  void OnDecompose();
  void Changed() { ReloadDatas(); }

  int mType = 0;  // index of the selected type in the table of EquipSubUI.cpp
  bool mPicks = false;
  std::set<std::string> mPicked;  // IDs of the selected equipment
  CellList<TypeButton> mTypes;
  std::vector<std::pair<int, std::shared_ptr<SelectBtn>>> mStars;
};
