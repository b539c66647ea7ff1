/*
 * Turns one bag of a group, together with its table rows, into an Offer, and shows it in an
 * OfferView. OfferOf fills in texts, picture and price, then what is sold out or blocked, and last
 * the functions that buy it or open its rewards. These hold copies of the IDs, so an Offer doesn't
 * depend on the group it came from. ShowOffer keeps a copy of the offer, and the click handlers
 * from LoadUI read that copy, so they stay valid when another offer is shown.
 */
#include "economy/shop/Offer.h"

#include "base/Format.h"
#include "economy/shop/screens/ShopRecomRwardUILogic.h"
#include "resources/looks/Items.h"
#include "rules/economy/OfferRules.h"
#include "state/garage/items/ItemPicture.h"
#include "tables/rows_item.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

using namespace PROTO_SHOP;

namespace {

// A sum_count of 0 means no limit, so such a bag is never sold out. With a limit of 3 it is after
// the third purchase.
bool IsSoldOut(const TShopItemInfo& item) { return item.sum_count > 0 && item.buy_count >= item.sum_count; }
bool IsInStore(std::uint32_t shop) { return shop == OfferRules::kBagShop || shop == OfferRules::kVehicleShop; }
// The discount is the share still to be paid: 0 and the whole share both mean the full price.
bool IsReduced(const StdShopRecommendItem& row) { return row.discount >= 1 && row.discount < kWholeShare; }

// The shop compares every price with the full one, the store only that of reduced bags.
Price PriceOf(const StdShopRecommendItem& row, const std::string& name, std::uint32_t shop) {
  // Without a currency only the tag is set. `before` then stays 0, and OfferOf relies on this when
  // it adds the percentage.
  if (row.currencyType <= 0) return {.tag = row.Recharge};
  const bool compares = row.OriginalPrice1 > row.Price && (!IsInStore(shop) || IsReduced(row));
  const ItemCount price{MoneyItem(std::uint32_t(row.currencyType)), row.Price};
  return {.items = {price},
          .before = compares ? row.OriginalPrice1 : 0,
          .question = UICommonUtil::BuyQuestion(price, name)};
}

std::string LeftOf(const StdShopRecommendGroup& group, const TShopItemInfo& item) {
  // Repeated bags count the purchases made, others those that are left: a limit of 5 with 2 bought
  // gives 3. A limit of 1 isn't worth a text.
  if (group.CommodityType == eShop_Recommend_Repeat)
    return item.sum_count ? Format(L("ID_ShopRecom_Purchased1"), item.buy_count, item.sum_count)
                          : Format(L("ID_ShopRecom_AppUpNum"), item.buy_count);
  return item.sum_count > 1 && !IsSoldOut(item) ? Format(L("ID_ShopID_BuyCount"), item.sum_count - item.buy_count) : "";
}

}  // namespace

std::string BagIcon(const std::string& name, std::int32_t showsItems) {
  return showsItems == 1 ? std::string() : PictureOfBag(name);
}

std::optional<Offer> OfferOf(std::uint32_t shop, const ShopOffers::Group& group, std::size_t place) {
  const auto* row = GetMetaData<StdShopRecommendGroup>(group.shop_group);
  if (!row || place >= group.items_list.size()) return {};
  const TShopItemInfo& item = group.items_list[place];
  const auto* bag = GetMetaData<StdShopRecommendItem>(item.id);
  if (!bag) return {};
  Offer offer{.id = item.id};
  Goods& goods = offer.goods;
  // Bags beside each other have their own texts and pictures. A single one is shown as its group.
  const bool several = row->CommodityType == eShop_Recommend_Multiple;
  // The bag's own value wins if there are several bags and it isn't empty, or if the group has
  // none. So an empty name beside others still falls back to that of the group.
  const auto shown = [several](const std::string& ofBag, const std::string& ofGroup) {
    return ofGroup.empty() || (several && !ofBag.empty()) ? ofBag : ofGroup;
  };
  goods.name = L(shown(bag->name, row->name));
  goods.text = L(shown(bag->des, row->des));
  goods.items = OfferRules::ContentsOf(*bag);
  goods.picture = PictureOfBag(row->Showicon);
  // Fills the picture only while it is empty, so the order is the order of preference: Showicon,
  // the sign of bag or group, then signBG2.
  for (const std::string& picture : {shown(bag->SmallSignBG, row->signBG), row->signBG2})
    if (goods.picture.empty()) goods.picture = picture;
  offer.icon = BagIcon(row->Showicon, row->IsShowicon);
  offer.sign = bag->sign;
  for (const std::string& label : {row->label1, row->label2, row->label3, bag->label})
    if (!label.empty()) goods.tags.push_back(L(label));
  goods.price = PriceOf(*bag, goods.name, shop);
  // Paying seven tenths gives "-30%". The division drops fractions of the paid share, so paying a
  // third gives 33 and thus "-67%". The tag goes in front of the labels.
  if (IsReduced(*bag) && !goods.price.before)  // play money: the table only has the share that is paid
    goods.tags.insert(goods.tags.begin(), Format("-{0}%", 100 - bag->discount * 100 / kWholeShare));
  goods.price.period = group.open_time;  // the next vehicle costs the same
  goods.price.goods = item.id;
  goods.until = ShopOffers::EndOf(group);
  goods.left = LeftOf(*row, item);
  // The store never calls repeated bags sold out. Only those with a vehicle can be bought beyond their number.
  const bool repeated = IsInStore(shop) && row->CommodityType == eShop_Recommend_Repeat;
  if (IsSoldOut(item) && !repeated) goods.done = L("ID_Shop_SellOut");
  // Also applies to repeated bags, which aren't marked as done above.
  if (IsSoldOut(item) && shop == OfferRules::kBagShop) goods.price.blocked = L("ID_BuyGiftUpperLimit");
  // In a ladder each step waits until the one before is sold out. The first has none before it,
  // hence the check of `place`, which also keeps the index in range.
  if (row->CommodityType == eShop_Recommend_Ladder && place > 0 && !IsSoldOut(group.items_list[place - 1]))
    goods.price.blocked = L("ID_Offer_StepBefore");

  offer.buy =
      [request = TCM_SHOP_RECOMMEND_BUY{.shop_id = shop, .group_id = group.shop_group, .item_id = item.id, .count = 1}](
          PriceButton& button) { button.Send(request); };
  offer.due = ShopOffers::RewardsOf(group);
  if (row->RewardGroup)
    offer.rewards = [shop, id = group.shop_group] {
      UISubsystem::PushUIPlugin<ShopRecommend::ShopRecomRwardUILogic>(nullptr, ShopRecommend::RewardsOfGroup{shop, id});
    };
  return offer;
}

void OfferView::LoadUI() {
  GoodsView::LoadUI();
  OnBuy = {*this, [this](GoodsView&) {
             if (Buy() && mOffer.buy) mOffer.buy(*Buy());
           }};
  // The button is optional, so it is looked up with Part and gets a handler only if the layout has
  // it.
  if (const auto rewards = Part<engine::Node>("RewardButton"))
    AddWidgetClickCallback(rewards, {*this, [this](const Ref<engine::Node>&) {
                                       if (mOffer.rewards) mOffer.rewards();
                                     }});
}

// The button moves as long as there is something to claim.
void OfferView::CallForRewards(bool on) {
  constexpr int kCalls = 1;  // tween group
  const auto button = Part<engine::Node>("RewardButton");
  if (on)
    UIHelper::EnableTweenWithGroup(button, kCalls, true, true);
  else
    UICommonUtil::ResetTweenByTarget(button, kCalls, true);
}

void OfferView::ShowOffer(const Offer& offer) {
  // Stored first, so that a click after this call buys the offer that is shown.
  mOffer = offer;
  UpdateActive("RewardButton", offer.rewards != nullptr);
  UpdateActive("RewardRed", offer.due > 0);
  UpdateActive("CornerSign", !offer.sign.empty());
  UpdateSprite("CornerSign", offer.sign);
  CallForRewards(offer.due > 0);
  ShowGoods(offer.goods);
}
