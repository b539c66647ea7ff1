/*
 * Runs a dialog with two tabs for one material, one to convert it and one to sell it. ShowUI gives
 * both panels the same item, and Select then shows one of them and hides the other.
 */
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

// Players who come back from where they get more of the material find what they had picked.
void CompoundUILogic::ShowUI(const Param& param) {
  // Asked before the base class runs, so that it tells how the screen was on entry.
  const bool returns = IsCovered();
  RecordDialog::ShowUI(param);
  if (!mData) return OnCloseWindow({});
  // Back from a covering screen, the panels get an empty parameter instead of the item.
  const Param shown = returns ? Param() : Param(mData);
  mCompoundToCompSubLogic->ShowUI(shown);
  mCompoundToSellSubLogic->ShowUI(shown);
  Select(returns && mSells);
}

void CompoundUILogic::HideUI() {
  // A covered dialog leaves its panels as they are, ready for the return.
  if (!IsCovered()) {
    mCompoundToCompSubLogic->HideUI();
    mCompoundToSellSubLogic->HideUI();
  }
  RecordDialog::HideUI();
}

bool CompoundUILogic::IsOutdated() const { return mData && IsUsedUp(*mData); }

void CompoundUILogic::Select(bool sell) {
  mSells = sell;
  // The button of the chosen tab is disabled, the other can be clicked.
  UpdateEnabled(mCompButton, sell);
  UpdateEnabled(mSellButton, !sell);
  mCompoundToCompSubLogic->ActiveRoot(!sell);  // each keeps what was picked on it
  mCompoundToSellSubLogic->ActiveRoot(sell);
}
