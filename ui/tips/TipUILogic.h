#pragma once

#include "ui/tips/HeldTip.h"

// What an item is, what it does, and where it comes from.
class TipUILogic : public HeldTip {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // TipData

private:
  Ref<engine::Label> mNameLebal, mDescLabel, mSourceLabel;
  Ref<engine::Sprite> mIcon;
};
