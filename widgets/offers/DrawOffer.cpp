/*
 * Prices a draw and shows it on a pay button with its note, discount and next free time.
 * `ShowOffer` combines the shop's offer with its table row into `DrawTerms`, which `Show` hands to
 * the widgets; events call `Show` with terms of their own. A payment goes to `OnDraw` if that is
 * set, otherwise to the shop as a request for the offer stored last. When the countdown ends, that
 * stored offer is shown again.
 */
#include "widgets/offers/DrawOffer.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "state/economy/shop/ShopLocks.h"
#include "tables/row_names.h"
#include "tables/rows_item.h"
#include "tables/rows_lottery.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

void DrawOffer::LoadUI() {
  need("Button", mButton);
  need("NextFree", mNextFree);
  mButton->OnPay = {this, &DrawOffer::Pay};
  mNextFree->OnEnd = {this, &DrawOffer::OnFree};
}

void DrawOffer::Show(DrawTerms terms) {
  mButton->Show({.items = std::move(terms.price),
                 .before = terms.before,
                 .caption = std::move(terms.caption),
                 .blocked = std::move(terms.blocked)});
  UpdateLabel("Note", std::move(terms.note));
  UpdateActive("Discounted", !terms.discounted.empty());
  UpdateLabel("Discounted", std::move(terms.discounted));
  // 0, the default, hides the countdown.
  mNextFree->Until(terms.nextFree, "ID_Draw_NextFree");
}

// The server's price counts, and its discount. The table has the price before it without losses from rounding, unless
// the server sells at its own.
static std::int64_t PriceBefore(const ShopLotteries::Offer& offer, const StdShopLotteryDrop& row) {
  // When the row's price doesn't lead to the server's, the old price is worked back: 95 at nine
  // tenths of the whole gives 105, with the fraction cut off. The discount must not be 0 here.
  return Share(row.price, offer.discount) == offer.price ? row.price
                                                         : std::int64_t(offer.price) * kWholeShare / offer.discount;
}

bool DrawOffer::ShowOffer(std::uint32_t shop, std::uint32_t id, std::string caption) {
  const auto* offer = ShopLotteries::Ins().GetShopLottery(shop, id);
  const auto* row = GetMetaData<StdShopLotteryDrop>(id);
  UpdateActive(RootObj, offer && row);
  // Returns before anything is stored, so the ids and the caption of the last offer that could be
  // shown stay in place.
  if (!offer || !row) return false;
  mShop = shop;
  mOffer = id;
  mCaption = std::move(caption);
  const ItemCount tickets = ShopLotteries::TicketsFor(*offer);
  // A ticket id of 0 means that no ticket applies, and only then can the draw count as free.
  const bool free = !tickets.id && ShopLotteries::IsFree(*offer);
  DrawTerms terms{.caption =
                      mCaption.empty() ? Format(L("ID_PaintLottery_Count"), std::max(1, row->lotteryType)) : mCaption};
  if (free) {
    // `terms.price` stays empty in this branch, which is how the terms say that a draw is free.
    terms.caption = L("ID_Shop_Free");
    if (offer->free_count > 1) terms.caption = Format("{0} × {1}", terms.caption, offer->free_count);
  } else if (tickets.id) {
    terms.price = {tickets};
  } else {
    terms.price = {{MoneyItem(std::uint32_t(row->currencyType)), offer->price}};
    // A discount of 0 or of the whole share lowers nothing, so no earlier price is shown. The
    // first test also keeps `PriceBefore` from dividing by 0.
    if (offer->discount && offer->discount < std::uint32_t(kWholeShare)) terms.before = PriceBefore(*offer, *row);
  }
  // Servers needn't say how many free draws there are in all.
  if (!free && offer->recovry_time > GlobalDatas::Datas().CurServerTime()) terms.nextFree = offer->recovry_time;
  // Other servers needn't count all draws, so these are refused only by the server.
  const bool counted =
      !tickets.id && (shop == DrawShopId::Materials || (shop == DrawShopId::Supplies && row->lotteryType <= 1));
  // Counted offers show what is left even at 0; for the others a 0 says nothing.
  if (counted || offer->last_count) terms.note = Format(L("ID_Shop_ResidueBuyNum"), offer->last_count);
  if (offer->vip_count)
    terms.discounted = Format(L("ID_Shop_LotteryDiscountTime"), offer->vip_count);
  else if (offer->discount_itemid && offer->price && !free)
    terms.discounted = L("ID_ShopDiscountbFlag");
  terms.blocked = ShopLocks::Sentence(ShopLocks::Of(shop));
  // Comes after the shop's lock and replaces its sentence, so a used-up limit is the reason that
  // the player reads.
  if (counted && !offer->last_count) terms.blocked = L("ID_Shop_LotteryErrorTip");
  Show(std::move(terms));
  return true;
}

// Tells only the first guaranteed item. The text is empty if there is none or if the item has no
// row.
std::string DrawOffer::TextOfGuarantee(const ShopLotteries::Offer& offer) {
  if (offer.must_get_info.empty()) return {};
  const auto& sure = offer.must_get_info.front();
  const auto* item = GetMetaData<StdItem>(sure.item_id);
  if (!item) return {};
  // Of weapons and pieces, any with that many stars may come.
  return Guaranteed(int(sure.left_count), item->item_star ? Format(L("ID_X_Star"), item->item_star)
                                          : sure.item_count > 1
                                              ? Format("{0} × {1}", L(item->item_name), sure.item_count)
                                              : L(item->item_name));
}
std::string DrawOffer::Guaranteed(int draws, const std::string& prize) {
  return draws == 1 ? Format(L("ID_Draw_Next"), prize) : Format(L("ID_Draw_Within"), draws, prize);
}

void DrawOffer::OnFree() {
  // `mOffer` is 0 until `ShowOffer` has succeeded, so terms that came through `Show` alone aren't
  // reloaded here.
  if (mOffer) ShowOffer(mShop, mOffer, mCaption);
}

void DrawOffer::Pay() {
  if (OnDraw)
    OnDraw();
  else
    DrawInShop();
}

void DrawOffer::DrawInShop() {
  // While an earlier request is still waiting for its answer, another tap sends nothing.
  if (!Waits()) mButton->wait.Around([&] { ShopLotteries::SendToServerShopLotteryRequest(mShop, mOffer); });
}
