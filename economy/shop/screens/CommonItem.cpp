/*
 * Shows goods in a cell and sells them. A tap leads to OfferToBuy, which stops at goods that are
 * sold out, awaiting an answer, locked or owned, and otherwise opens the question that QuestionOf
 * builds. The player's answer returns through EnterCallBack, which sends the purchase to the
 * server. Cell and question take price, stock and balance from the same helpers, so they agree.
 * GoodsPurchase holds the waits by goods ID, and so blocks a second purchase until the first is
 * answered.
 */
#include "economy/shop/screens/CommonItem.h"

#include "base/Format.h"
#include "core/util/TimeText.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/AnswerWait.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "rules/economy/GoodsPrice.h"
#include "rules/economy/ItemKind.h"
#include "rules/economy/ShopKinds.h"
#include "state/economy/shop/ShopLocks.h"
#include "state/economy/shop/ShopSurplus.h"
#include "state/garage/advance/AdvencePartManager.h"
#include "state/garage/equipment/EquipManager.h"
#include "state/garage/items/ItemManager.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/items/BuyConfirmParam.h"

#include <algorithm>
#include <limits>
#include <map>

namespace ShopUI {
namespace {

// Used as a count for goods without a limit and for goods that cost nothing, so that the question
// still has an upper bound.
constexpr std::uint32_t kNoLimit = 999;

// Purchases. Until the answer, stock and bag look as before, and the player might buy the same once more.
struct GoodsPurchase : LoginDatas<GoodsPurchase> {
  std::map<std::uint32_t, AnswerWait> answers;  // by goods
  // The lookup adds an entry for goods that had none.
  static bool Awaits(std::uint32_t goods) { return Ins().answers[goods].Waits(); }
};

std::int64_t PriceOf(const GoodsOffer& offer) { return GoodsPrice(offer.goods.price, offer.goods.discount); }
// Some balances are only known to the server, which then decides.
std::uint32_t Balance(const GoodsOffer& offer) {
  // The largest value, so that an unknown balance doesn't mark the price as too high or forbid the
  // purchase.
  constexpr auto kUnknown = std::numeric_limits<std::uint32_t>::max();
  return ItemManager::BalanceOf(std::int32_t(offer.goods.currency_type)).value_or(kUnknown);
}

// What is off the full price, in per cent. Some servers send the reduced price itself: the full one is in the row then.
int SavedPercent(const GoodsOffer& offer) {
  const auto& [goods, row, item] = offer;
  // The two prices are compared only if the server names no discount, the row has one, and both
  // are in the same currency. A price of 80 against 100 in the row gives PercentOff four fifths of
  // kWholeShare, the share that is still to be paid.
  const bool isReduced = !goods.discount && PercentOff(row->discount) > 0 && std::cmp_less(goods.price, row->price) &&
                         std::cmp_equal(goods.currency_type, row->currencyType);
  return PercentOff(isReduced ? std::int64_t(goods.price) * kWholeShare / row->price : goods.discount);
}

// How many the player may still buy.
std::uint32_t Left(const ShopGoods::Goods& goods) {
  // A sum_count of 0 means no limit. The minimum keeps the unsigned subtraction from wrapping: 7
  // bought of 5 gives 0 left, not a huge number.
  return goods.sum_count == 0 ? kNoLimit : goods.sum_count - std::min(goods.buy_count, goods.sum_count);
}

std::string LeftText(const GoodsOffer& offer) {
  // Goods without a limit get no line, so kNoLimit never appears as their stock.
  if (!offer.goods.sum_count) return {};
  const std::uint32_t left = Left(offer.goods);
  // In seconds, as Clock::kDay. A day and a week have sentences of their own; another period is
  // added as a note, and 0 or less means that only the count is shown.
  const std::int64_t period = offer.row->ResetBuyTime;
  if (period == Clock::kDay) return Format(L("ID_Shop_ResidueBuyNum"), left);
  if (period == kWeekOfStock * Clock::kDay) return Format(L("ID_Shop_LeftThisWeek"), left);
  const std::string text = Format(L("ID_ShopID_BuyCount"), left);
  return period <= 0 ? text
                     : Format(L("ID_NameAndNote"), text,
                              Format(L("ID_Shop_ResetCycle"), GameUtil::FormatTimerToString(period)));
}

// A line for how many are left, and one for how many the player has.
std::string StockText(const GoodsOffer& offer) {
  const std::string left = LeftText(offer);
  const std::uint32_t has = OwnCount(*offer.item);
  if (!has) return left;
  // The line break is added only if there is a line about the stock above.
  return (left.empty() ? "" : left + "\n") + Format(L("ID_Shop_Own"), has);
}

}  // namespace

// Weapons and advance parts are counted whether they are mounted or in the storage.
std::uint32_t OwnCount(const StdItem& item) {
  if (ItemData::ShowOwnTip(&item)) return 1;
  // Items that turn into equipment are counted by the equipment's ID, which item_to_param2 holds.
  // Two matches among the equipment and one among the advance parts give 3.
  if (!TurnsInto(&item, PROTO_ITEMPACK::ItemType_Equip)) return ItemManager::HowMany(std::uint32_t(item.id));
  const auto kind = std::uint32_t(item.item_to_param2);
  return std::uint32_t(
      std::ranges::count(EquipManager::Ins().mEquipList, kind, &EquipManager::Equip::EquipStdID) +
      std::ranges::count(AdvencePartManager::Ins().mAdPartList, kind, &AdvencePartManager::AdPart::AdvencePartStdID));
}

bool IsGone(const GoodsOffer& offer) { return Left(offer.goods) == 0 || ItemData::ShowOwnTip(offer.item); }

void CommonItem::LoadUI() {
  // The tile takes no input of its own; the cell as a whole handles the tap.
  need("Tile", mItem, ItemInput{.click = false, .press = false});
  // mTData is read at the tap, so a cell that has been filled again offers what it shows now.
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OfferToBuy(mTData); }});
}

void CommonItem::ReloadDatas(Offer offer) {
  // Stored first, since the references below and ShowResetTime read mTData.
  mTData = std::move(offer);
  const auto& [goods, row, item] = mTData;
  const std::string locked = ShopLocks::Of(*row);
  // A count below 1 in the row is treated as a single piece.
  mItem->Init(ItemData::CreatItemData(std::uint32_t(item->id), std::uint32_t(std::max(1, row->count))));
  UpdateLabel("ItemName", L(item->item_name));
  UpdateActive("SignSprite", row->sign == 1 || row->sign == 2);
  UpdateLabel("SignLabel", L(row->sign == 1 ? "ID_Shop_Hot" : "ID_Shop_New"));
  UpdateActive("DiscountPanel", SavedPercent(mTData) > 0);
  UpdateLabel("DiscountLabel", Format("-{0}%", SavedPercent(mTData)));
  const bool owned = ItemData::ShowOwnTip(item), soldOut = Left(goods) == 0;
  if (owned) UpdateActive("OwnParent", false);  // the line below says it, and leaves the picture free
  // Being owned outranks a lock, and a lock outranks the stock.
  UpdateLabel("BuyCount", owned ? L("ID_Shop_Owned") : !locked.empty() ? locked : StockText(mTData));
  UpdateColor(Find<engine::Label>("BuyCount"), UICommonUtil::Ink(owned ? "good" : !locked.empty() ? "accent" : "dim"));
  UpdateSprite("Currency", UICommonUtil::GetCurrencySpriteName(int(goods.currency_type), false));
  // The colour compares the balance with the price of a single purchase.
  UIBase::UpdateLabel(Find<engine::Label>("Price"), std::to_string(PriceOf(mTData)),
                      UICommonUtil::Ink(PriceOf(mTData) > std::int64_t(Balance(mTData)) ? "bad" : "text"));
  for (const char* part : {"Currency", "Price"}) UpdateActive(part, !owned);
  UpdateActive("SellOut", soldOut);
  // Goods that are both sold out and locked show only the first, so the two signs don't overlap.
  UpdateActive("Locked", !locked.empty() && !soldOut);
  ShowResetTime();
}

void CommonItem::ShowResetTime() {
  // The time matters only while nothing is left. The row is null in a cell that hasn't been filled
  // yet.
  if (!mTData.row || Left(mTData.goods) > 0) return;
  const std::int64_t left = std::int64_t(mTData.goods.recover_time) - GlobalDatas::Datas().CurServerTime();
  // With recover_time 1000 and server time 940, 60 seconds are shown. Once the time has passed,
  // the text is cleared.
  UpdateLabel("ResetTime", left > 0 ? Format(L("ID_Shop_Reset"), GameUtil::FormatTimerToStringEx(left)) : "");
}

// What the server has sent about them since: a guild's members share its stock, and surplus is replaced. Goods of two
// shops can have the same id, since surplus has its own table.
static ShopGoods::Goods Latest(std::uint32_t shop, ShopGoods::Goods goods) {
  const ShopSurplus::Shop* surplus = ShopSurplus::Ins().Of(shop);
  const std::span<const ShopGoods::Goods> sold =
      surplus ? surplus->items_list : ShopGoods::Ins().GetShopCommonItems(shop);
  if (const auto found = std::ranges::find(sold, goods.id, &ShopGoods::Goods::id); found != sold.end()) return *found;
  // Surplus goods that are no longer listed have been replaced. With the whole limit counted as
  // bought, such as 5 of 5, Left gives 0 and the question shows them as sold out. Goods of other
  // shops keep their last known state.
  if (surplus) goods.buy_count = goods.sum_count;
  return goods;
}

static BuyConfirmParam QuestionOf(const GoodsOffer& offer) {
  const auto& [goods, row, item] = offer;
  // A balance of 250 at a price of 100 pays for 2. The test for a price above 0 also prevents a
  // division by zero.
  const std::int64_t price = PriceOf(offer), payable = price > 0 ? Balance(offer) / price : kNoLimit;
  const std::uint32_t left = Left(goods);  // 0: sold out while the player decides
  // The lower bound of 1 keeps a piece on show even if the player can't pay; IsCanBuy then forbids
  // the purchase. The upper bound must not fall below it, hence 1 for sold out goods. With 2
  // payable and 5 left the most is 2; with 1 left it is 1.
  const auto most = std::uint32_t(std::clamp<std::int64_t>(payable, 1, IsHadOnce(*item) || !left ? 1 : left));
  // A copy, so that the functions below can use it after the offer is gone.
  const std::uint32_t shop = std::uint32_t(row->shopID);
  return {
      .BuyItemData = ItemData::CreatItemData(std::uint32_t(item->id), most),
      .BuyID = goods.id,
      .Price = std::uint32_t(price),
      .Pack = std::uint32_t(std::max(1, row->count)),
      .Left = LeftText(offer),
      .CurrencyIcon = UICommonUtil::GetCurrencySpriteName(int(goods.currency_type), false),
      .IsCanBuy = left && payable > 0,
      .IsGone = !left,
      .CantBuyTip =
          left ? Format(L("ID_NotEnough"), UICommonUtil::GetMoneyName(int(goods.currency_type))) : L("ID_Shop_SellOut"),
      .Currency = left ? std::int32_t(goods.currency_type) : 0,
      // With a copy of the row, since that of surplus goods doesn't last.
      .Again = [shop, goods = goods, row = *row, item = item] { return QuestionOf({Latest(shop, goods), &row, item}); },
      .EnterCallBack =
          [shop](std::uint32_t, std::uint32_t id, std::uint32_t count) {
            // Sending inside Around ties the request to the wait that Awaits checks for these
            // goods.
            GoodsPurchase::Ins().answers[id].Around([&] {
              // Shops of this kind have their own purchase message.
              if (KindOfShop(shop) == ShopKind::Refresh)
                NetSubsystem::Send(PROTO_SHOP::TCM_SHOP_REFRESH_BUY{.shop_id = shop, .item_id = id, .count = count});
              else
                DepotStageEvent::SendToServerShopCommonBuy(shop, id, count);
            });
          }};
}

void OfferToBuy(const GoodsOffer& offer) {
  // Returns without a message: the cell already shows that goods are sold out, and a pending
  // purchase will be answered.
  if (Left(offer.goods) == 0 || GoodsPurchase::Awaits(offer.goods.id)) return;
  // The lock is tested before ownership, so a locked item that is also owned shows the reason for
  // the lock.
  if (const std::string locked = ShopLocks::Sentence(ShopLocks::Of(*offer.row)); !locked.empty())
    return UIHelper::ShowToast({locked});
  if (ItemData::ShowOwnTip(offer.item)) return UIHelper::ShowToast({L("ID_Shop_Owned")});
  UIHelper::ShowBuyConfirm(QuestionOf(offer));
}

// Several goods of a shop can hold the same item; the first that is neither sold out nor locked is
// offered. True means that such goods were found, not that the question has opened, since the call
// below can still stop at a pending purchase or an owned item.
bool OfferToBuy(std::uint32_t shop, std::uint32_t item) {
  for (const ShopGoods::Goods& goods : ShopGoods::Ins().GetShopCommonItems(shop)) {
    const auto* row = GetMetaData<StdShopCommonItem>(goods.id);
    const StdItem* sold = row && std::cmp_equal(row->itemID, item) ? GetMetaData<StdItem>(item) : nullptr;
    if (!sold || Left(goods) == 0 || !ShopLocks::Of(*row).empty()) continue;
    OfferToBuy({goods, row, sold});
    return true;
  }
  return false;
}

}  // namespace ShopUI
