/*
 * Offers the store's timed gift bags as a page with tabs. TimedBags both fills the panel and
 * answers `sells`, so a tab is there just when it has goods to show. NewestBegan gives the time by
 * which the page counts as new.
 */
#include "economy/giftbags/BagView.h"
#include "economy/store/NewStoreBagPage.h"
#include "economy/store/StorePage.h"
#include "tables/rows_shop.h"

#include <algorithm>

namespace NewStoreNamespace {
namespace {

std::vector<Offer> TimedBags(std::int32_t tab) {  // 0: the page has no tabs
  std::vector<Offer> bags;
  // The purchase callback keeps a copy of the id, because it runs after this loop, when `bag` no
  // longer exists.
  for (const TimedBag& bag : TimedBagDatas::Ins().Of(BagPlace::Store))
    if (!tab || bag.row->ShopSortLabelNumber == tab)
      bags.push_back(
          {.id = bag.Id(),
           .goods = GoodsOf(bag),
           .buy = [id = bag.Id()](PriceButton& button) { button.Send(PROTO_FLASHSALEGIFT::TCM_GET{.ID = id}); },
           .icon = BagIcon(bag.row->Showicon, bag.row->IsShowicon)});
  return bags;
}

// The latest start counts, so one added bag makes the page new again: with bags begun at 100 and
// 250, a player who has seen 100 gets the mark. Without bags it is 0.
std::int64_t NewestBegan() {
  std::int64_t newest = 0;
  for (const TimedBag& bag : TimedBagDatas::Ins().Of(BagPlace::Store))
    newest = std::max(newest, std::int64_t(bag.info.BeginTime));
  return newest;
}

}  // namespace

// Gift bags that are offered for a limited time.
class NewStoreFlashBagUILogic : public NewStoreBagPage {
public:
  NewStoreFlashBagUILogic() : NewStoreBagPage("ID_XianShi", &TimedBags) {}
};

}  // namespace NewStoreNamespace

StorePage TimedStorePage() {
  // The layout is named explicitly, since this class uses that of its base instead of one called
  // like itself.
  return {.type = ENewStoreType::XianShi,
          .name = "ID_XianShi",
          .panel = {"NewStoreBagPage", ShopTab::Of<NewStoreNamespace::NewStoreFlashBagUILogic>().create},
          .open = [] { return !TimedBagDatas::Ins().Of(BagPlace::Store).empty(); },
          .began = &NewStoreNamespace::NewestBegan,
          .sells = [](std::int32_t tab) { return !NewStoreNamespace::TimedBags(tab).empty(); }};
}
