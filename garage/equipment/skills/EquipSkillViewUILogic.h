#pragma once

#include "widgets/attributes/AttributeView.h"

// All skills that a weapon can draw.
class EquipSkillViewUILogic : public AttributeView {
public:
  void ShowUI(const Param& param) override;  // PROTO_VEHICLE::stEquip
};
