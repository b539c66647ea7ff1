/*
 * Holds the items sold for play money and answers what a tag sells now, at which price, and
 * whether the player has bought it. Receive merges the server's items and sets their prices; if
 * local prices are enabled it also asks the platform's store, whose answers arrive through
 * UpdateLocalPriceTChargeItem. GetCardChargeItem chooses between items that share a tag, and
 * PriceText and IsNewCard build on its choice. Item pointers lead into chargeItemList_, so they
 * don't survive the next Receive.
 */
#include "state/economy/recharge/ChargeDatas.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/Services.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/TodayKey.h"
#include "core/state/GlobalConfig.h"
#include "core/state/GlobalDatas.h"
#include "core/state/ServerSwitches.h"
#include "core/util/Text.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "state/activities/ActivityDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <utility>

void ChargeDatas::Receive(const PROTO_CHARGE::TSM_CHARGE_ITEM& message) {
  // Must be read before the loop fills the list. The first list isn't announced through
  // onChargeListUpdate.
  const bool first = chargeItemList_.empty();
  for (Item item : message.Items) {
    // The server's price stands in until the platform's store has answered. This also overwrites a
    // local price from an earlier answer, which is why Receive asks again below.
    item.ClientLocalPriceType = item.PriceType;
    item.ClientLocalPrice = item.Price;
    // Removing the old item first keeps each ItemID unique, and of duplicates within one message
    // the last one stays.
    std::erase_if(chargeItemList_, [&item](const Item& old) { return old.ItemID == item.ItemID; });
    chargeItemList_.push_back(std::move(item));
  }
  std::ranges::stable_sort(chargeItemList_, {}, &Item::Sort);
  // A message without PlayMoney makes the money unlimited again, whereas one without an Offer
  // leaves the earlier offer in force.
  wallet_ = message.PlayMoney ? std::optional(*message.PlayMoney) : std::nullopt;
  if (message.Offer) offer_ = FunctionType(message.Offer->Function);
  if (GlobalConfig::Ins().EnableUpdateLocalPrice) AskLocalPrices(message.Items);
  if (!first) ChargeEvents::Ins().onChargeListUpdate();
}

void ChargeDatas::AskLocalPrices(const std::vector<Item>& items) {
  std::vector<std::string> ids;
  for (const Item& item : items) ids.push_back(item.ItemID);
  Services::Ins().AskLocalPrices(ids);
}

std::vector<ChargeDatas::Item> ChargeDatas::Listed(std::uint32_t page) const {
  std::vector<Item> items;
  std::ranges::copy_if(chargeItemList_, std::back_inserter(items),
                       [page](const Item& item) { return !item.hide && item.ShowType == page; });
  // Sorts by the server's price, not the local one. Items with equal prices keep the order by Sort
  // that Receive gave them.
  std::ranges::stable_sort(items, {}, &Item::Price);
  return items;
}

std::vector<ChargeDatas::Item> ChargeDatas::GetChargeBlackGoldItemList() const {
  // Other publishers' funds, boards and bags may take it, without any shop.
  const bool hasShop = std::ranges::any_of(GetMetaDataMap<StdShopCommonItem>(), [](const StdShopCommonItem& goods) {
    return goods.currencyType == PROTO_ITEMPACK::CurrencyType_BlackGold;
  });
  // The page waits for the trade shop only if some goods cost black gold. Without such goods it is
  // shown at once.
  if (hasShop && !FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::TradeShop))) return {};
  return Listed(1);
}

// ---- offers by tag

namespace {

// The offer of the first payment is found by its number in the tables instead.
constexpr std::string_view kFirstPayment = "shouchong";
const StdOther* FirstPayment(std::string_view tag) {
  return tag == kFirstPayment ? GetMetaData<StdOther>(OtherRow::FirstPayment) : nullptr;
}

}  // namespace

const ChargeDatas::Item* ChargeDatas::GetChargeItemByInsidID(std::uint32_t id) const {
  const auto item = std::ranges::find(chargeItemList_, id, &Item::InsideID);
  return item == chargeItemList_.end() ? nullptr : &*item;
}

// Collects the items with the tag, picks the regular one, then lets an item with an open switch
// replace it. Take a regular item at 499 and one at 299 whose switch is open until 2000: at time
// 1000 the offer is the second, a discount with end 2000 and originalPrice 499.
ChargeDatas::Offer ChargeDatas::GetCardChargeItem(std::string_view tag) const {
  Offer offer;
  if (tag.empty()) return offer;
  if (const auto* row = FirstPayment(tag)) return {GetChargeItemByInsidID(std::uint32_t(row->type_int))};
  std::vector<const Item*> items;
  for (const Item& item : chargeItemList_)
    if (item.activity_tag == tag) items.push_back(&item);
  // A single item is sold even if it has a switch, which isn't asked in this case.
  if (items.size() == 1) return {.item = items[0], .originalPrice = items[0]->ClientLocalPrice};
  for (const Item* item : items)  // the first one, unless the server prefers another
    if (!item->SwitchID && (item->ActivityTagFirst || !offer.item)) offer.item = item;
  for (const Item* item : items) {
    if (!item->SwitchID) continue;
    const auto stage = ServerSwitches::Ins().Get(item->SwitchID);
    // A dueTime of 0 means that the switch has no end. Otherwise the discount is over as soon as
    // the server's time reaches it.
    if (!stage.open || (stage.dueTime && std::cmp_less_equal(stage.dueTime, GlobalDatas::Datas().CurServerTime())))
      continue;
    offer = {item, true, stage.dueTime};
  }
  for (const Item* item : items)
    if (item != offer.item) offer.originalPrice = item->ClientLocalPrice;
  return offer;
}

// Goes through the items of page 2 from the cheapest up, and the first one that names an open
// event of the switch type decides the time.
std::int64_t ChargeDatas::FirstPaymentResetEnds() const {
  for (const Item& item : GetChargeItemList()) {
    const auto* event = item.FirstActiviteID ? ActivityDatas::Ins().Find(item.FirstActiviteID) : nullptr;
    if (event && event->activity_type == PROTO_ACTIVITY::EACTIVITY_SWITCH && ActivityDatas::ActivityIsOpen(*event))
      return event->end_time;
  }
  return 0;
}

// A card can have a second, cheaper item: whoever has bought one of them knows the card.
bool ChargeDatas::HasBought(std::string_view tag) const {
  // `First` stays set on an item until it has been bought, so one cleared flag under the tag is
  // enough.
  return std::ranges::any_of(chargeItemList_,
                             [tag](const Item& item) { return item.activity_tag == tag && !item.First; });
}

bool ChargeDatas::IsNewCard(FunctionType card) const {
  using enum FunctionType;
  constexpr std::pair<FunctionType, std::string_view> kTags[] = {
      {MonthCard, "yueka"}, {LifeLongCard68, "68zhongshengka"}, {LifeLongCard98, "98zhongshengka"}};
  const auto tag = std::ranges::find(kTags, card, &std::pair<FunctionType, std::string_view>::first);
  return tag != std::end(kTags) && GetCardChargeItem(tag->second) && !HasBought(tag->second);
}

bool ChargeDatas::OffersWelcome() { return GamePrefs::GetIntValue(TodayKey("PrefsType_PopWelfare")) != 1; }

bool ChargeDatas::ReceivePayment(const std::string& order) {
  // A payment without an order ID can't be told from another, so it always counts as new.
  if (!order.empty() && std::ranges::count(paid_, order)) return false;
  paid_.push_back(order);
  return true;
}

// ---- prices

std::string ChargeDatas::PriceText(std::string_view tag, std::string_view amount) const {
  const Offer offer = GetCardChargeItem(tag);
  return offer ? Format("{0}{1}", L(Format("ID_{0}", offer.item->ClientLocalPriceType)), amount) : "";
}

std::string ChargeDatas::GetChargePrice(const Item& item) {
  return GetChargePrice(item.ClientLocalPrice, item.ClientLocalPriceType);
}

// Prices in USD and CNY are in hundredths, others in whole units. So 499 gives 4.99 in USD but
// 499.00 in another currency, and 500 in USD gives a plain 5 without decimals.
std::string ChargeDatas::GetChargePrice(std::uint32_t price, std::string_view currency) {
  const std::string sign = L(Format("ID_{0}", currency));
  const bool cents = currency == "USD" || currency == "CNY";
  if (cents && price % 100 == 0) return Format("{0}{1}", sign, price / 100);
  return sign + GameUtil::Localized(Format("{0:0.00}", cents ? price / 100.0 : double(price)));
}

std::string ChargeDatas::Amount(std::uint32_t cents) const {
  // Uses PriceType, which stays the server's currency when the store sets a local one. Before the
  // first list arrives, USD is assumed.
  return GetChargePrice(cents, chargeItemList_.empty() ? "USD" : std::string_view(chargeItemList_[0].PriceType));
}

void ChargeDatas::UpdateLocalPriceTChargeItem(std::string_view id, std::string_view currency, std::uint32_t price) {
  const auto item = std::ranges::find_if(chargeItemList_, [id](const Item& one) { return one.ItemID == id; });
  if (item == chargeItemList_.end()) return;
  item->ClientLocalPriceType = currency;
  item->ClientLocalPrice = price;
}

// ---- play money

std::string ChargeDatas::WithNextMoney(const char* text, std::uint32_t cents) const {
  // Reads wallet_ without a check, so callers must have made sure that it is set.
  if (!cents) return {};
  const std::int64_t left = std::int64_t(wallet_->NextTime) - GlobalDatas::Datas().CurServerTime();
  // Rounds up to whole days, and shows at least 1 even when the time has come. With a day of
  // 86,400 seconds, 90,000 left give 176,399 / 86,400, which is 2.
  return Format(L(text), Amount(cents), std::max<std::int64_t>(1, (left + Clock::kDay - 1) / Clock::kDay));
}

std::string ChargeDatas::WalletNextText() const {
  if (!wallet_) return {};
  // Money that would be missed goes before the normal announcement, which appears only when Missed
  // is 0.
  return wallet_->Missed ? WithNextMoney("ID_WalletFull", wallet_->Missed)
                         : WithNextMoney("ID_WalletNext", wallet_->Next);
}

std::string ChargeDatas::WalletText() const {
  if (!wallet_) return {};
  const std::string next = WithNextMoney("ID_WalletNext", wallet_->Next);
  const std::string left = Format(L("ID_WalletLeft"), Amount(wallet_->Left));
  return next.empty() ? left : left + " " + next;
}
