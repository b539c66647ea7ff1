#pragma once

#include "garage/equipment/EquipCard.h"
#include "ui/lists/CellList.h"

// One of the selectable weapons, and what it would transfer: the skill in one of its slots, or all its forged
// attributes.
struct EquipChoice {
  PROTO_VEHICLE::stEquip equip;
  std::uint32_t place = 0;
  std::string what{};
};
struct EquipChoices {
  std::vector<EquipChoice> all;
  TFunctionCallback<const EquipChoice&> OnChoose;
};

class SelectEquipItem : public EquipCard {
public:
  using EquipCard::EquipCard;
  TFunctionCallback<const EquipChoice&> OnSelect;

  void LoadUI() override;
  void Init(const EquipChoice& choice);

private:
  EquipChoice mChoice;
};

// The player selects the weapon whose skill or attributes are transferred; the caller receives the selection.
class EquipSelectListUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // EquipChoices
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnSelectEquip(const EquipChoice& choice);

  EquipChoices mChoices;
  CellList<SelectEquipItem> mReplaceEquipItemList;
};
