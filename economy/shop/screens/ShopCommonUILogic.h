#pragma once

#include "state/economy/shop/ShopGoods.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <array>
#include <cstdint>
#include <string>
#include <vector>

struct StdShopCommon;

namespace ShopUI {
class CommonItem;
struct GoodsOffer;
class FilterItem;
}  // namespace ShopUI

// The goods of a shop: a panel for any screen. It is shown with the shop's row of StdShopCommon, which also names the
// tabs that filter them. Its layout is a `ShopCommonUILogic`, which derived classes can extend.
class ShopCommonUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& shop) override;
  void ReloadDatas() override { ShowGoods(kKeepPlace); }

protected:
  virtual std::vector<ShopUI::GoodsOffer> Offers() const;  // unsorted
  virtual const StdShopCommon* Filters() const;            // the row that names the tabs; null: there are none
  // The goods with the smallest numbers come first.
  using Order = std::array<std::int32_t, 4>;
  virtual Order OrderOf(const ShopUI::GoodsOffer& offer) const;
  std::uint32_t Shop() const { return mShopID; }
  void EverySecond() override;

private:
  void CreateFilterItems();
  void OnClickFilterButton(std::int32_t filter);
  void OnReceiveShopItemUpdate(std::uint32_t shop);
  void OnCurrency() { ReloadDatas(); }
  void OnPerson(const std::string& role);
  void ShowGoods(const WrapReload& options);

  std::uint32_t mShopID = 0;
  std::int32_t mEFilter = 0;          // a row of ShopFilters.h
  std::vector<std::uint32_t> mOrder;  // of the goods, while the player looks at them
  CellList<ShopUI::CommonItem> mItems;
  CellList<ShopUI::FilterItem> mFilterItems;
};
