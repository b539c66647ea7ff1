#include "economy/draws/treasure/TreasureSubExchangeUI.h"

#include "base/Format.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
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
    mItem->Init(ItemData::CreatItemData(std::uint32_t(good.item), std::uint32_t(good.number)));
    Text("Name", item ? L(item->item_name) : "");
    const std::uint32_t bought = TreasureDataNewManager::BoughtOf(hunt, std::uint32_t(good.id));
    const auto limit = std::uint32_t(good.Buyingrestrictions);
    Text("LimitProgress", limit ? Format("{0}/{1}", bought, limit) : L("ID_TreasureUnLinit"));
    if (limit && bought >= limit)
      mBuy->ShowDone(L("ID_Shop_SellOut"));
    else
      mBuy->Show({.items = {{TreasureDataNewManager::MoneyOf(hunt), good.tokennumber}},
                  .blocked = TreasureDataNewManager::CanExchange(hunt) ? "" : L("ID_TreasureTimeEndClickTip")});
  }

private:
  void Buy() {
    const auto* hunt = TreasureDataNewManager::Ins().GetTreasureData();
    if (hunt)
      mBuy->Send<TSM_SNATCH_TREASUR_BUY_UPDATE>(TCM_SNATCH_TREASURE_BUY{.stdID = std::uint32_t(mGood->id),
                                                                        .count = 1,
                                                                        .activityID = hunt->activityID,
                                                                        .begin_time = hunt->begin_time});
  }
  const StdSnatchTreasureConvert* mGood = nullptr;
  std::shared_ptr<PublicItemUI> mItem;
  std::shared_ptr<PriceButton> mBuy;
};

void TreasureSubExchangeUI::LoadResource() {
  OnCloseUI = {*this, [this](const Ref<engine::Node>&) { GetOwner()->PopUIBase(); }};
  ClosesWith("ExchangeCloseButton", "CloseButton");
  need("ItemWrapEx", mGoods);
}

void TreasureSubExchangeUI::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  Listen(TreasureEvents::Ins().changed, &TreasureSubExchangeUI::ReloadDatas);
}

void TreasureSubExchangeUI::ReloadDatas() {
  const auto* hunt = TreasureDataNewManager::Ins().GetTreasureData();
  if (!hunt) return;
  UpdateLabel("ExchangeTips", Format(L("ID_TreasureExchangeTip"), hunt->money));
  mGoods.Show(
      TreasureDataNewManager::GoodsOf(*hunt),
      [hunt = *hunt](TreasureExchangeItem& cell, const StdSnatchTreasureConvert* good) { cell.Show(*good, hunt); },
      kKeepPlace);
}
