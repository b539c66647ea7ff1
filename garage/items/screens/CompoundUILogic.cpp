#include "garage/items/screens/CompoundUILogic.h"

#include "garage/items/screens/CompoundToCompSubLogic.h"
#include "garage/items/screens/SellItemUILogic.h"

void CompoundUILogic::LoadResource() {
  ClosesWith("CloseButton", "Beside");
  mCompoundToCompSubLogic = AddSubUI<CompoundToCompSubLogic>("CompPanel");
  mCompoundToSellSubLogic = AddSubUI<CompoundToSellSubLogic>("SellPanel");
  need("CompPageButton", mCompButton).click(this, &CompoundUILogic::CompStuffUIButton);
  need("SellPageButton", mSellButton).click(this, &CompoundUILogic::SellStuffUIButton);
}

void CompoundUILogic::ShowUI(const Param& param) {
  RecordDialog::ShowUI(param);
  if (!mData) return OnCloseWindow({});
  mCompoundToCompSubLogic->ShowUI(mData);
  mCompoundToSellSubLogic->ShowUI(mData);
  Select(false);
}

void CompoundUILogic::HideUI() {
  mCompoundToCompSubLogic->HideUI();
  mCompoundToSellSubLogic->HideUI();
  RecordDialog::HideUI();
}

void CompoundUILogic::Select(bool sell) {
  UpdateEnabled(mCompButton, sell);
  UpdateEnabled(mSellButton, !sell);
  mCompoundToCompSubLogic->ActiveRoot(!sell);  // each keeps what was picked on it
  mCompoundToSellSubLogic->ActiveRoot(sell);
}
