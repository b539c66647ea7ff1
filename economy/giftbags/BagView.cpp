/*
 * Turns a timed gift bag into the Goods that a GoodsView draws, and sends the request to buy it.
 * ShowBag stores the id along with the picture it draws, and the buy callback reads that id at the
 * click, so a reused view sells the bag shown last.
 */
#include "economy/giftbags/BagView.h"

#include "base/Format.h"
#include "resources/looks/Items.h"
#include "rules/economy/GoodsPrice.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "ui/language/StringMessageLoc.h"

namespace {

Price PriceOf(const TimedBag& bag) {
  const auto& info = bag.info;
  const std::int64_t price = BagPrice(info.CurrencyCount, info.Discount);
  // A bag without a currency type is sold for real money, under its RMBID. The old price is given
  // only if the discount really lowers it.
  if (!info.CurrencyType) {
    Price paid{.tag = info.RMBID};  // the payment service only knows the reduced price
    if (price < info.CurrencyCount)
      paid.beforeText = ChargeDatas::Ins().PriceText(info.RMBID, Format("{0}", info.CurrencyCount));
    return paid;
  }
  const ItemCount money{MoneyItem(info.CurrencyType), price};
  return {.items = {money},
          .before = price < info.CurrencyCount ? info.CurrencyCount : 0,
          .question = UICommonUtil::BuyQuestion(money, L(bag.Name())),
          .goods = bag.Id()};
}

}  // namespace

Goods GoodsOf(const TimedBag& bag) {
  // Being bought comes before being over, so a bought bag still says so after its time.
  Goods goods{.name = L(bag.Name()),
              .text = L(bag.row->describe2),
              .picture = bag.Picture(),
              .items = bag.items,
              .price = PriceOf(bag),
              .done = bag.bought     ? L("ID_OP_Bought")
                      : bag.IsOver() ? L("ID_TimeOutTips")
                                     : "",
              .until = bag.until};
  for (const std::string* label : {&bag.row->label1, &bag.row->label2, &bag.row->label3})
    if (!label->empty()) goods.tags.push_back(L(*label));
  constexpr int kWhole = 100;  // from here on it isn't what the player saves, but what the bag is worth
  // The rebate goes before the labels: 30 becomes -30%, 250 becomes 250%, and 0 adds no tag.
  if (const int rebate = bag.row->rebate; rebate > 0)
    goods.tags.insert(goods.tags.begin(), Format(rebate < kWhole ? "-{0}%" : "{0}%", rebate));
  return goods;
}

void BagView::LoadUI() {
  GoodsView::LoadUI();
  OnBuy = {*this, [this](GoodsView&) { Buy()->Send(PROTO_FLASHSALEGIFT::TCM_GET{.ID = mId}); }};
}

void BagView::ShowBag(const TimedBag& bag) {
  mId = bag.Id();
  ShowGoods(GoodsOf(bag));
}
