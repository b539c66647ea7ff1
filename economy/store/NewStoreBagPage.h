#pragma once

#include "economy/shop/Offer.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <cstdint>
#include <vector>

namespace NewStoreNamespace {

// Returns the bags of a tab, in display order.
using BagList = std::vector<Offer> (*)(std::int32_t tab);

// A panel of the store with several bags side by side. A tap opens a bag (NewStoreGiftBuyDisplayUILogic).
//
//   struct NewStoreDailyBagUILogic : NewStoreBagPage {
//     NewStoreDailyBagUILogic() : NewStoreBagPage(&DailyBags) {}
//   };
class NewStoreBagPage : public Screen {
public:
  explicit NewStoreBagPage(BagList bags) : mList(bags) {}
  void LoadResource() override;
  void ShowUI(const Param& tab) override;
  void ReloadDatas() override;

private:
  class Tile;
  const BagList mList;
  std::int32_t mTab = 0;
  CellList<Tile> mBags;
};

}  // namespace NewStoreNamespace
