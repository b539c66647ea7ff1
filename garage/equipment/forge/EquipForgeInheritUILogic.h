#pragma once

#include "garage/equipment/EquipPlaceParam.h"
#include "garage/equipment/forge/ForgeAttributeItem.h"
#include "widgets/growth/CostView.h"

class EquipCard;
struct EquipChoice;

// Passes on all that is forged onto one weapon to another one of its kind.
class EquipForgeInheritUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // EquipPlaceParam: the weapon that gets it
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  struct Side {
    std::shared_ptr<EquipCard> card;
    CellList<ForgeAttributeItem> slots;
    void Show(const EquipForging::Equip& equip);
  };
  void OnClickAddEquip();
  void SelectEquip(const EquipChoice& choice);
  void OnclickInheritBtn();
  void ForgeInheritSuccess();

  EquipPlaceParam mED, SelectEquipData;  // the second one is empty until they have picked it
  Side mLeft, mRight;
  std::shared_ptr<CostView> mCost;
};
