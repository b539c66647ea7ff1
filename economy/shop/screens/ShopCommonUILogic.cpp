/*
 * Lists the goods of one shop under filter tabs and keeps them current. ShowUI settles the shop
 * and the filter, listens to whatever can change the goods, and fills tabs and list. Later events
 * end in ShowGoods, which collects the offers, sorts them and then restores the order the player
 * has already seen. That order lives in mOrder and is dropped when new goods appear or the
 * position is reset.
 */
#include "economy/shop/screens/ShopCommonUILogic.h"

#include "base/Format.h"
#include "base/KeepOrder.h"
#include "core/util/TimeText.h"
#include "economy/shop/screens/CommonItem.h"
#include "economy/shop/screens/ShopFilters.h"
#include "state/economy/CurrencyMessages.h"
#include "state/economy/giftbags/CardDatas.h"
#include "state/economy/shop/ShopLocks.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/people/OtherRoles.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"

#include <algorithm>
#include <utility>

using ShopUI::CommonItem;
using ShopUI::FilterItem;

// A tab that filters the goods.
class ShopUI::FilterItem : public ChoiceCell<std::int32_t> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(std::int32_t filter, bool chosen) {
    mTData = filter;
    UpdateLabel(RootObj->Get<engine::Button>(), ShopFilters::TextOf(filter));
    ShowChosen(chosen);
  }
};

void ShopCommonUILogic::LoadResource() {
  // Set before the grid is bound, so that tabs get their handler when they are made.
  mFilterItems.OnNew([this](FilterItem& tab) { tab.OnSelect = {this, &ShopCommonUILogic::OnClickFilterButton}; });
  need("FilterTypeGrid", mFilterItems);
  need("GoodsView", mItems);
}

void ShopCommonUILogic::ShowUI(const Param& shop) {
  // Without a number in the parameter, the shop stays the one shown last.
  const auto id = std::uint32_t(shop.Int().value_or(mShopID));
  // Whoever returns from another screen, such as the sale of gold, continues where they were.
  const bool returns = std::exchange(mShopID, id) == id && GetRootOwner()->IsCovered();
  // Filter 0 keeps all goods, which suits a shop without tabs.
  if (!returns) mEFilter = Filters() ? Filters()->filter1 : 0;
  Listen(ShopGoodsEvents::Ins().OnReceiveShopItemUpdate, &ShopCommonUILogic::OnReceiveShopItemUpdate);
  Listen(CurrencyEvents::Ins().OnReceiveCurrencyupdate, &ShopCommonUILogic::OnCurrency);
  Listen(ItemPackEvents::Ins().changed, &ShopCommonUILogic::ReloadDatas);  // the goods say how many the player has
  Listen(CardDatas::Ins().changed, &ShopCommonUILogic::ReloadDatas);       // some goods are only for their owners
  Listen(LegionDataMod::Ins().changed, &ShopCommonUILogic::ReloadDatas);   // others need a guild's level
  Listen(OtherRoles::Ins().changed, &ShopCommonUILogic::OnPerson);         // or a ladder grade
  Screen::ShowUI(shop);
  // Needs the final mEFilter, since it marks the chosen tab.
  CreateFilterItems();
  ShowGoods(returns ? kKeepPlace : WrapReload());
}

const StdShopCommon* ShopCommonUILogic::Filters() const { return GetMetaData<StdShopCommon>(mShopID); }

// The first filter always exists.
void ShopCommonUILogic::CreateFilterItems() {
  const StdShopCommon* row = Filters();
  // If isfilter is 0 the tabs are hidden, but filter1 still applies to the goods.
  UpdateActive("FilterTypeGrid", row && row->isfilter != 0);
  if (!row) return;
  std::vector<std::int32_t> filters = {row->filter1};
  for (const std::int32_t more : {row->filter2, row->filter3, row->filter4, row->filter5, row->filter6, row->filter7}) {
    // The first number below 1 ends the list: with 11, 0 and 13 in filter2 to filter4, the 13 gets
    // no tab.
    if (more < 1) break;
    filters.push_back(more);
  }
  mFilterItems.Show(std::move(filters),
                    [this](FilterItem& tab, std::int32_t filter) { tab.Show(filter, filter == mEFilter); });
}

void ShopCommonUILogic::OnClickFilterButton(std::int32_t filter) {
  // A tap on the chosen tab changes nothing, so the list keeps its place.
  if (std::exchange(mEFilter, filter) == filter) return;
  CreateFilterItems();
  ShowGoods({});
}

void ShopCommonUILogic::OnReceiveShopItemUpdate(std::uint32_t shop) {
  // Updates name the shop they are for; those of other shops don't touch this list.
  if (shop == mShopID) ReloadDatas();
}
void ShopCommonUILogic::OnPerson(const std::string& role) {
  if (GlobalDatas::Datas().IsSelf(role)) ReloadDatas();
}

std::vector<ShopUI::GoodsOffer> ShopCommonUILogic::Offers() const {
  std::vector<ShopUI::GoodsOffer> offers;
  for (const ShopGoods::Goods& goods : ShopGoods::Ins().GetShopCommonItems(mShopID)) {
    const StdShopCommonItem* row = GetMetaData<StdShopCommonItem>(goods.id);
    const StdItem* item = row ? GetMetaData<StdItem>(row->itemID) : nullptr;
    // Goods whose row or item isn't in the tables are left out, so OrderOf and the cells can use
    // both pointers without a test.
    if (item && ShopFilters::Keeps(mEFilter, *row, *item)) offers.push_back({goods, row, item});
  }
  return offers;
}

// Goods that are marked as hot or new come first, then those that the player's vehicles need, then the rest; those that
// are still locked last.
ShopCommonUILogic::Order ShopCommonUILogic::OrderOf(const CommonItem::Offer& offer) const {
  const bool needed = VehicleDatas::Ins().CheckAllBattleVehicleIsneedItem(std::uint32_t(offer.item->id));
  // Arrays compare number by number, so the lock outweighs everything after it. The sign is
  // negated to put larger ones first: unlocked goods that no vehicle needs, with sign 2 and sort
  // 5, give {0, 0, -2, 5} and come before {0, 0, -1, 1}.
  return {!ShopLocks::Of(*offer.row).empty(),
          needed                ? 1
          : offer.row->sign > 0 ? 0
                                : 2,
          -offer.row->sign, offer.row->sort};
}

void ShopCommonUILogic::ShowGoods(const WrapReload& options) {
  std::vector<CommonItem::Offer> offers = Offers();
  // Stable, so that goods with equal numbers stay in the order in which Offers returned them.
  std::ranges::stable_sort(offers, {}, [this](const CommonItem::Offer& one) { return OrderOf(one); });
  const auto id = [](const CommonItem::Offer& one) { return one.goods.id; };
  // Also true for all goods while mOrder is empty, as on the first showing.
  const auto isNew = [this](std::uint32_t goods) { return std::ranges::find(mOrder, goods) == mOrder.end(); };
  // Other goods: the player has let the shop be refreshed.
  if (options.isResetPosition || std::ranges::any_of(offers, isNew, id)) mOrder.clear();
  // A purchase can change a lock or a need and with it the sorted place; this keeps goods from
  // jumping under the player's finger. After a clear, the sorted order stands.
  KeepOrder(offers, mOrder, id);
  UpdateActive("NoGoods", offers.empty());
  mItems.Show(std::move(offers), &CommonItem::ReloadDatas, options);
}

void ShopCommonUILogic::EverySecond() {
  // Updates only the remaining times, without sorting or filling the list again.
  mItems.Each([](CommonItem& cell, int) { cell.ShowResetTime(); });
}
