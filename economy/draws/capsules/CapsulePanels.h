#pragma once

#include "tables/rows_lottery.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicItemUI.h"

#include <cstdint>

// Buys tickets for the capsule machine, for play money.
class CapsuleToyUIPay : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  class PayItem;
  CellList<PayItem> mPayItems;
};

// The player's choice for seven stars.
class CapsuleToyUIChoiceItem : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }
  TFunctionCallback<std::uint32_t> OnChosen;  // from 1 on

private:
  class AwardItem;
  void OnConfirm();
  CellList<AwardItem> mAwards;
  std::uint32_t mPitchOnIndex = 0;  // 0: none yet
};
