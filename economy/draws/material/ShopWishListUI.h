#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <cstdint>
#include <vector>

// Where the player chooses what certain draws bring after a while. It is shown with the shop and up to two of its
// offers: std::vector<std::uint32_t>{2002, 6, 11}.
class ShopWishListUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class WishItem;
  std::vector<std::uint32_t> mShopLotteryDropIDs;
  CellList<WishItem> mWishItem;
};
