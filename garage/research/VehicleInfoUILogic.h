#pragma once

#include "ui/Screen.h"

// The strengths of the four vehicle types, side by side. The guide uses it for new players.
class VehicleInfoUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override { ClosesWith("CloseButton"); }
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
};
