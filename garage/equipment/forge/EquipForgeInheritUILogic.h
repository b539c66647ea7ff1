#pragma once

#include "garage/equipment/forge/ForgeAttributeItem.h"
#include "state/garage/equipment/EquipPlaceParam.h"
#include "widgets/growth/CostView.h"

class EquipCard;
struct EquipChoice;

// Transfers all forged attributes from one weapon to another of the same kind.
class EquipForgeInheritUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // EquipPlaceParam: the weapon that receives the attributes
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  struct Side {
    std::shared_ptr<EquipCard> card;
    CellList<ForgeAttributeItem> slots;
    void Show(const EquipForging::Equip& equip, int places);  // only the first places
  };
  void OnClickAddEquip();
  void SelectEquip(const EquipChoice& choice);
  void OnclickInheritBtn();
  void ForgeInheritSuccess();

  // equip_: the target. selectEquipData_: the source, empty until the player has chosen it
  EquipPlaceParam equip_, selectEquipData_;
  Side left_, right_;
  std::shared_ptr<CostView> cost_;
};
