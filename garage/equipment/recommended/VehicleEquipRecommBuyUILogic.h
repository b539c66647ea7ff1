#pragma once

#include "garage/equipment/screens/VehicleEquipReplaceListUILogic.h"

struct StdEquipGroup;

// A group of equipment (StdEquipGroup::GroupID), and the mounted weapon that it is compared with.
struct EquipGroupParam {
  VehicleEquipParam mounted;
  int group = 0;

  std::vector<const StdEquipGroup*> Better() const;  // others that fit, with as many stars or more, best first
};

// One weapon of the group, with a button to buy it.
class EquipRecommBuyItemUI : public ReplaceEquipItemUI {
public:
  using ReplaceEquipItemUI::ReplaceEquipItemUI;
  void LoadUI() override;
  void Show(const StdEquipGroup* row, const VehicleEquipParam& mounted);

private:
  void OnBuyEquip();
  const StdEquipGroup* mStdEquipGroupdata = nullptr;
};

// All weapons that match a recommendation and fit the selected slot, the best first. It replaces the list of
// recommendations until it closes.
class VehicleEquipRecommBuyUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // EquipGroupParam
  void ReloadDatas() override { ShowList({}); }

private:
  void ShowList(const WrapReload& options);
  void OnChange();
  void OnShop(std::uint32_t) { OnChange(); }  // something may be sold out

  EquipGroupParam mShown;
  CellList<EquipRecommBuyItemUI> mReplaceEquipItemList;
};
