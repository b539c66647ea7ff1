#pragma once

#include "widgets/attributes/AttributeView.h"

// All attributes that an advance part can get.
class VehicleAdPartAttributeViewUILogic : public AttributeView {
public:
  void ShowUI(const Param& param) override;  // AdvanceParts::Part
};
