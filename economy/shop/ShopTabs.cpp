/*
 * Turns the rows of StdShopRank into the tabs that are open at this moment. TabOf decides for a
 * single row: it drops locked shops, then takes the recorded tab that fits best, or else builds
 * one with the common panel. OpenShopTabs and PlaceOfShop both rely on it, so a list and a jump
 * agree on what is open. Nothing is cached, so a later call can give other tabs and currencies.
 */
#include "economy/shop/ShopTab.h"
#include "economy/shop/screens/ShopCommonUILogic.h"
#include "engine/engine.h"
#include "engine/ui/layout.h"
#include "rules/economy/OfferRules.h"
#include "rules/economy/ShopKinds.h"
#include "state/crew/command_room/CommandRoomManager.h"
#include "state/economy/shop/ShopGoods.h"
#include "state/economy/shop/ShopLocks.h"
#include "state/economy/shop/ShopLotteries.h"
#include "state/economy/shop/ShopOffers.h"
#include "state/economy/shop/ShopSurplus.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/row_names.h"
#include "tables/rows_lottery.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/Screen.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

// The currencies of the goods. Gold and silver come last, where players look for them.
std::vector<std::int32_t> CurrenciesOf(std::span<const ShopGoods::Goods> all, std::vector<std::int32_t> currencies) {
  // The list may start with the currency of the refresh, and a currency shared by several goods is
  // added once. If there is neither, the tab's default of silver and gold is used.
  for (const ShopGoods::Goods& goods : all)
    if (!std::ranges::count(currencies, std::int32_t(goods.currency_type)))
      currencies.push_back(std::int32_t(goods.currency_type));
  std::ranges::sort(currencies, std::greater());
  return currencies.empty() ? ShopTab().currencies : currencies;
}

// The panels for surplus goods and for offers suit every shop of their kind.
bool Shows(const ShopTab& tab, std::uint32_t shop) {
  // A tab recorded for 3001 thus also serves another shop of the refresh kind; a shop of other
  // kinds needs its own number to match.
  const ShopKind kind = KindOfShop(shop);
  return tab.shop == shop ||
         (KindOfShop(tab.shop) == kind && (kind == ShopKind::Refresh || kind == ShopKind::Recommend));
}

// The shop's own tab, if it has one, and that of the subtype. Only the tabs of materials have any.
std::optional<ShopTab> RecordedTab(std::uint32_t shop, std::int32_t subtype) {
  // Pairs compare the shop first and the subtype second. For a row with subtype 4, a tab of this
  // shop for subtype 4 beats its general one, and that beats a tab borrowed from another shop.
  const auto fit = [shop](const ShopTab& tab) { return std::pair(tab.shop == shop, tab.subtype); };
  std::optional<ShopTab> found;
  for (ShopTabRecord* const record : AllShopTabs())
    if (ShopTab tab = record(); Shows(tab, shop) && (!tab.subtype || tab.subtype == subtype))
      if (!found || fit(tab) > fit(*found)) found = std::move(tab);
  // A borrowed tab still has the number of the shop it was recorded for; the dots and the panel's
  // parameter need the real one.
  if (found) found->shop = shop;
  return found;
}

std::optional<ShopTab> TabOf(const StdShopRank& row) {
  const auto shop = std::uint32_t(row.id);
  if (shop == OfferRules::kBagShop) return std::nullopt;  // the store sells these
  if (!FunctionUnlockManager::QueryFunctionUnlockState(row.FunctionOpen) || !ShopLocks::Of(shop).empty())
    return std::nullopt;
  if (auto tab = RecordedTab(shop, row.Subtypes)) {
    if (tab->open && !tab->open(shop)) return std::nullopt;
    // Once the surplus goods are known, their currencies replace those of the record, with that of
    // the shop itself included.
    if (const ShopSurplus::Shop* surplus = ShopSurplus::Ins().Of(shop))
      tab->currencies = CurrenciesOf(surplus->items_list, {std::int32_t(surplus->currency_type)});
    tab->row = &row;
    return tab;
  }
  // Without a recorded tab, the shop must have a row in the table of its kind; a number that
  // neither table knows gives no tab.
  const ShopKind kind = KindOfShop(shop);
  const bool exists = kind == ShopKind::Vip ? GetMetaData<StdShopVIP>(shop) != nullptr
                                            : kind == ShopKind::Common && GetMetaData<StdShopCommon>(shop);
  if (!exists) return std::nullopt;
  return ShopTab{.shop = shop,
                 .panel = ShopTab::Of<ShopCommonUILogic>(),
                 .currencies = CurrenciesOf(ShopGoods::Ins().GetShopCommonItems(shop), {}),
                 .row = &row};
}

}  // namespace

Ref<UIBase> ShopTab::Panel::MakeIn(const Ref<UIBase>& owner, const Ref<engine::Node>& place) const {
  const Ref<UIBase> panel = owner->AddSubUI(create());
  NamedUI::BindPanel(owner, *panel, engine::Module<engine::Layouts>().Make(layout, place));
  return panel;
}

// Needs `row`, so it suits tabs that came from OpenShopTabs. Before the guide is finished there
// are no dots. A full command room only silences the free draw, not rewards or surplus goods.
bool ShopTab::IsRed() const {
  constexpr std::int32_t kTickets = 4;  // this subtype of a shop has no free draws
  const bool hasRoom = shop != DrawShopId::CommandRoom || !CommandRoomManager::Ins().IsFull();
  return GuideDatas::IsFinished() && (ShopSurplus::Ins().IsRed(shop) || ShopOffers::Ins().RewardsIn(shop) > 0 ||
                                      (ShopLotteries::Ins().HasFree(shop) && row->Subtypes != kTickets && hasRoom));
}

std::vector<ShopTab> OpenShopTabs(EShopShowType place) {
  std::vector<ShopTab> tabs;
  for (const StdShopRank& row : GetMetaDataMap<StdShopRank>())
    if (row.location == std::int32_t(place))
      if (auto tab = TabOf(row)) tabs.push_back(std::move(*tab));
  // Stable, so rows with equal sequence keep the order of the table: 2, 1, 2 becomes 1 and then
  // both 2s as they were.
  std::ranges::stable_sort(tabs, {}, [](const ShopTab& tab) { return tab.row->sequence; });
  return tabs;
}

// If several rows list the shop, the first one whose tab is open decides.
std::optional<EShopShowType> PlaceOfShop(std::uint32_t shop) {
  for (const StdShopRank& row : GetMetaDataMap<StdShopRank>())
    if (std::uint32_t(row.id) == shop && TabOf(row)) return EShopShowType(row.location);
  return std::nullopt;
}

// Each item is listed once, however many draws take it, and the subtype must match exactly. Gold
// is added last, so the bar is never empty.
std::vector<std::int32_t> TicketsAndGold(std::uint32_t shop, std::int32_t subtype) {
  std::vector<std::int32_t> bar;
  for (const StdShopLotteryDrop& row : GetMetaDataMap<StdShopLotteryDrop>())
    if (std::uint32_t(row.shopID) == shop && row.Subtypes == subtype && row.ItemId &&
        !std::ranges::count(bar, row.ItemId))
      bar.push_back(row.ItemId);
  bar.push_back(PROTO_ITEMPACK::CurrencyType_Gold);
  return bar;
}
