/*
 * Sells goods for the hunt's vouchers. ReloadDatas fills the list with cells, each showing one
 * good with its price and what is left of it. A press on the price leads through Buy to a
 * confirmation, and only the callback of that sends the request. A cell keeps the table row of its
 * good but not the hunt, which Buy fetches again.
 */
#include "economy/draws/treasure/TreasureSubExchangeUI.h"

#include "base/Format.h"
#include "core/util/TimeText.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/items/BuyConfirmParam.h"
#include "widgets/items/PublicItemUI.h"
#include "widgets/offers/PriceButton.h"

using namespace PROTO_SNATCH_TREASURE;

class TreasureSubExchangeUI::TreasureExchangeItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override {
    need("Item", mItem);
    need("BuyButton", mBuy);
    mBuy->OnPay = {this, &TreasureExchangeItem::Buy};
  }
  void Show(const StdSnatchTreasureConvert& good, const TreasureDataNewManager::Hunt& hunt) {
    mGood = &good;
    const auto* item = GetMetaData<StdItem>(good.item);
    mItem->Init(ItemData::CreatItemData(std::uint32_t(good.item), std::uint32_t(good.number)),
                good.number > 1 ? PublicItemUI::kPlainCount : PublicItemUI::kNoCount);
    UpdateLabel("Name", item ? L(item->item_name) : "");
    const std::uint32_t left = TreasureDataNewManager::LeftOf(hunt, good);
    const int limit = good.Buyingrestrictions;
    // A limit of 0 means unlimited and gets a text instead of numbers. Otherwise the label counts
    // what was bought: with a limit of 5 and 2 left, it reads 3/5.
    UpdateLabel("LimitProgress", limit ? Format("{0}/{1}", limit - int(left), limit) : L("ID_TreasureUnLinit"));
    if (!left)
      mBuy->ShowDone(L("ID_Shop_SellOut"));
    else
      mBuy->Show({.items = {{TreasureDataNewManager::MoneyOf(hunt), good.tokennumber}},
                  .has = hunt.money,
                  .blocked = TreasureDataNewManager::CanExchange(hunt)
                                 ? ""
                                 : Format(L("ID_Event_From"), GameUtil::DateText(hunt.begin_time))});
  }

private:
  // Asks for the quantity.
  void Buy() {
    // Fetched anew, as the hunt may have ended since Show.
    const auto* hunt = TreasureDataNewManager::Ins().GetTreasureData();
    if (!hunt) return UIHelper::ShowToast({L("ID_ActivityClosed")});
    const std::uint32_t money = TreasureDataNewManager::MoneyOf(*hunt);
    const auto* sign = GetMetaData<StdItem>(money);
    const std::uint32_t left = TreasureDataNewManager::LeftOf(*hunt, *mGood);
    // How many the vouchers pay for; the divisor is at least 1, in case of a price of 0. The clamp
    // below limits this to what is left: 70 vouchers at a price of 20 pay for 3, which becomes 2
    // if only 2 are left, while 10 vouchers still give 1.
    const std::int64_t payable = hunt->money / std::uint32_t(std::max(1, int(mGood->tokennumber)));
    UIHelper::ShowBuyConfirm(
        {.BuyItemData = ItemData::CreatItemData(std::uint32_t(mGood->item),
                                                std::uint32_t(std::clamp<std::int64_t>(payable, 1, left))),
         .BuyID = std::uint32_t(mGood->id),
         .Price = std::uint32_t(mGood->tokennumber),
         .Pack = std::uint32_t(mGood->number),
         .Left = mGood->Buyingrestrictions ? Format(L("ID_ShopID_BuyCount"), left) : "",
         .CurrencyIcon = sign ? GamePathHelper::GetIconPath(sign->item_icon) : "",
         .EnterCallBack = {*this, [this, run = hunt->begin_time, id = hunt->activityID](
                                      std::uint32_t, std::uint32_t good, std::uint32_t count) {
                             // run and id were captured when the confirmation opened, so the
                             // request names the hunt whose price the player saw, even if another
                             // one is current by now.
                             mBuy->Send(TCM_SNATCH_TREASURE_BUY{
                                 .stdID = good, .count = count, .activityID = id, .begin_time = run});
                           }}});
  }
  const StdSnatchTreasureConvert* mGood = nullptr;
  std::shared_ptr<PublicItemUI> mItem;
  std::shared_ptr<PriceButton> mBuy;
};

void TreasureSubExchangeUI::LoadResource() {
  ClosesWith("CloseButton");
  need("ItemWrapEx", mGoods);
  need("ExchangeTime", mEnds);
}

void TreasureSubExchangeUI::ShowUI(const Param& param) {
  mGoods.Clear();  // begins with the first ones again
  Screen::ShowUI(param);
  Listen(TreasureEvents::Ins().changed, &TreasureSubExchangeUI::ReloadDatas);
}

void TreasureSubExchangeUI::ReloadDatas() {
  const auto* hunt = TreasureDataNewManager::Ins().GetTreasureData();
  if (!hunt) return;
  UpdateLabel("ExchangeTips", Format(L("ID_TreasureExchangeTip"), hunt->money));
  mEnds->Until(hunt->show_end_time, "ID_TreasureExchangeTime");
  // The callback holds its own copy of the hunt and so doesn't depend on the manager's pointer
  // staying valid.
  mGoods.Show(
      TreasureDataNewManager::GoodsOf(*hunt),
      [hunt = *hunt](TreasureExchangeItem& cell, const StdSnatchTreasureConvert* good) { cell.Show(*good, hunt); },
      kKeepPlace);
}
