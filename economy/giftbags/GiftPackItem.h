#pragma once

#include "state/economy/giftbags/GiftPackManager.h"
#include "widgets/offers/ClaimButton.h"
#include "widgets/offers/GoodsView.h"

// One pack: its content, its possible extras, and the button that buys and then opens it.
class GiftPackItem : public GoodsView {
public:
  using GoodsView::GoodsView;
  void LoadUI() override;
  void ReloadData(const GiftPackData& data);

private:
  class ExtraObtainItemData;
  void OnClickGetButton();

  std::uint32_t mId = 0;
  CellList<ExtraObtainItemData> mExtraObtainItems;
  std::shared_ptr<ClaimButton> mGetButton;
};
