#pragma once

#include "state/garage/items/ItemData.h"
#include "ui/Screen.h"

class CompoundToCompSubLogic;
class CompoundToSellSubLogic;

// Everything that a material can be converted to: other items, or money.
class CompoundUILogic : public Dialog<ItemData> {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  bool IsOutdated() const override;

private:
  void CompStuffUIButton() { Select(false); }
  void SellStuffUIButton() { Select(true); }
  void Select(bool sell);

  bool mSells = false;  // the chosen tab
  Ref<engine::Button> mCompButton, mSellButton;
  Ref<CompoundToCompSubLogic> mCompoundToCompSubLogic;
  Ref<CompoundToSellSubLogic> mCompoundToSellSubLogic;
};
