#pragma once

#include "ui/Screen.h"

// What the four classes of vehicles are good at, side by side. The guide leads new players through it.
class VehicleInfoUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override { ClosesWith("CloseButton"); }
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
};
