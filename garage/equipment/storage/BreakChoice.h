#pragma once

#include "state/garage/equipment/storage/StoredEquip.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicItemUI.h"

#include <optional>

// The player chooses what they get for breaking down equipment from the storage: materials or parts.
class BreakChoice : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override;
  void Show(StoredEquip broken);
  TFunctionCallback<std::uint32_t> OnBreak;  // called after the confirmation, with the plan: 1 materials, 2 parts

private:
  void Choose(int plan);
  void AskToBreak();

  std::optional<StoredEquip> mBroken;
  int mPlan = 1;
  CellList<PublicItemUI> mReturns;
};
