#pragma once

#include "economy/shop/Offer.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace NewStoreNamespace {

// Returns the bags of a tab, in display order.
using BagList = std::vector<Offer> (*)(std::int32_t tab);

// After the bags' end: new ones follow at once from the server, or nothing does.
enum class BagsFollow : bool { No, Yes };

// A panel of the store with several bags side by side. A tap opens a bag (NewStoreGiftBuyDisplayUILogic).
//
//   struct NewStoreDailyBagUILogic : NewStoreBagPage {
//     NewStoreDailyBagUILogic() : NewStoreBagPage("ID_RiChang", &DailyBags, BagsFollow::Yes) {}
//   };
class NewStoreBagPage : public Screen {
public:
  // `name` is the text id of the page's name, which also stands over an open bag.
  explicit NewStoreBagPage(std::string_view name, BagList bags, BagsFollow follow = BagsFollow::No)
      : mName(name), mList(bags), mFollow(follow) {}
  void LoadResource() override;
  void ShowUI(const Param& tab) override;
  void ReloadDatas() override;

private:
  class Tile;
  const std::string_view mName;
  const BagList mList;
  const BagsFollow mFollow;
  std::int32_t mTab = 0;
  std::vector<std::uint32_t> mOrder;  // of the bags, while the player looks at them
  CellList<Tile> mBags;
};

}  // namespace NewStoreNamespace
