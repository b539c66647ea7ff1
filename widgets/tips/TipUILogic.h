#pragma once

#include "widgets/items/PublicItemUI.h"
#include "widgets/tips/HeldTip.h"

#include <memory>

// What an item is, what it does, and where it comes from.
class TipUILogic : public HeldTip {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // TipData

private:
  Ref<engine::Label> mNameLebal, mDescLabel, mSourceLabel;
  std::shared_ptr<PublicItemUI> mPublicItem;
};
