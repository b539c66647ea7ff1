#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <cstdint>
#include <vector>

// The player chooses the guaranteed result of some draws. It is opened with the shop and up to two of its offers:
// std::vector<std::uint32_t>{2002, 6, 11}.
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
