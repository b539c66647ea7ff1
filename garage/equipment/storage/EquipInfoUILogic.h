#pragma once

#include "garage/equipment/screens/EquipPanel.h"
#include "garage/equipment/storage/BreakChoice.h"

// A weapon from the storage. It can be upgraded like a mounted one, and broken down.
class EquipInfoUILogic : public EquipPanel {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnGone();

  std::shared_ptr<BreakChoice> mBreak;
};
