/*
 * Keeps the items that are sold for money, one per ItemID, and answers questions about them.
 * Messages may bring only some of the items: they are merged into the list, which stays ordered by
 * Sort, and the screens are told.
 */
#include "economy/recharge/ChargeDatas.h"

#include "base/Format.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/TodayKey.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <utility>

void ChargeDatas::ReceiveChargeItemList(std::vector<Item> items) {
  // Must be read before the loop fills the list: the first list raises no event.
  const bool first = chargeItemList.empty();
  for (Item& item : items) {
    // Until the platform's store names its own price, the server's price is also the one to
    // display.
    item.ClientLocalPriceType = item.PriceType;
    item.ClientLocalPrice = item.Price;
    std::erase_if(chargeItemList, [&item](const Item& old) { return old.ItemID == item.ItemID; });
    chargeItemList.push_back(std::move(item));
  }
  std::ranges::stable_sort(chargeItemList, {}, &Item::Sort);
  if (!first) ChargeEvents::Ins().onChargeListUpdate();
}

std::vector<ChargeDatas::Item> ChargeDatas::Listed(std::uint32_t page) const {
  std::vector<Item> items;
  std::ranges::copy_if(chargeItemList, std::back_inserter(items),
                       [page](const Item& item) { return !item.hide && item.ShowType == page; });
  // Items with the same price keep their order by Sort, because both the copy and this sort
  // preserve it.
  std::ranges::stable_sort(items, {}, &Item::Price);
  return items;
}

bool ChargeDatas::OffersWelcome() { return GamePrefs::GetIntValue(TodayKey("PrefsType_PopWelfare")) == 0; }

bool ChargeDatas::IsNewCard(FunctionType card) const {
  using enum FunctionType;
  constexpr std::pair<FunctionType, std::string_view> kTags[] = {// by which the shop knows them
                                                                 {MonthCard, "yueka"},
                                                                 {LifeLongCard68, "68zhongshengka"},
                                                                 {LifeLongCard98, "98zhongshengka"}};
  const auto tag = std::ranges::find(kTags, card, &std::pair<FunctionType, std::string_view>::first);
  // Functions outside the table have no tag and are never new; the end check must come before the
  // tag is read.
  return tag != std::end(kTags) && std::ranges::any_of(chargeItemList, [tag](const Item& item) {
           return item.activity_tag == tag->second && item.First;
         });
}

std::string ChargeDatas::GetChargePrice(const Item& item) {
  const std::string currency = L("ID_" + item.ClientLocalPriceType);
  const std::uint32_t price = item.ClientLocalPrice;
  // These two currencies are counted in hundredths: 499 becomes 4.99, and 500 becomes 5 without
  // decimals. Other amounts aren't divided.
  const bool cents = item.ClientLocalPriceType == "USD" || item.ClientLocalPriceType == "CNY";
  if (cents && price % 100 == 0) return Format("{0}{1}", currency, price / 100);
  return Format("{0}{1:0.00}", currency, cents ? price / 100.0 : double(price));
}
