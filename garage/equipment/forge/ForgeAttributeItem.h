#pragma once

#include "rules/garage/EquipForging.h"
#include "widgets/attributes/AttributeItem.h"

// One slot for a forged attribute: a `ForgeAttributeItem` in the layout. While it is held, it explains a forged skill.
// An effect plays when the slot has been unlocked, or its attribute or value has changed, and when the player sees it
// for the first time.
class ForgeAttributeItem : public AttributeItem {
public:
  using AttributeItem::AttributeItem;
  TFunctionCallback<std::uint32_t> OnSelect;  // with the slot's number, from 1

  void LoadUI() override;
  void Show(const EquipForging::Equip& equip, std::uint32_t number, bool chosen);

private:
  std::uint32_t mNumber = 0;
  std::string mWeapon;
  AttributeData mForged;
};

// Converts a slot for the cells and screens of widgets/attributes/.
AttributeData ForgedAttribute(const EquipForging::Place* place);           // null: the slot is locked
std::vector<std::uint32_t> ForgePlaces(const EquipForging::Equip& equip);  // the numbers of the slots
