#pragma once

#include "rules/garage/EquipForging.h"
#include "widgets/attributes/AttributeView.h"

// All attributes that can be forged onto a weapon.
class EquipForgeAttributeViewUILogic : public AttributeView {
public:
  void ShowUI(const Param& param) override {  // EquipForging::Equip
    AttributeView::ShowUI(param);
    if (const auto equip = param.As<EquipForging::Equip>()) ShowKinds(EquipForging::Library(*equip), {});
  }
};
