#include "crew/command_room/screens/CommandRoomLotteryUI.h"

#include "base/Format.h"
#include "economy/shop/ShopMainUILogic.h"
#include "garage/items/ItemManager.h"
#include "tables/rows_general.h"
#include "tables/rows_lottery.h"
#include "tables/store.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"

void CommandRoomLotteryUI::LoadResource() {
  for (Offer& offer : mOffers) {
    for (const StdShopLotteryDrop& row : GetMetaDataMap<StdShopLotteryDrop>())
      if (!offer.row && row.shopID == int(kCommandRoomLotteryID) && row.lotteryType == offer.lotteryType)
        offer.row = &row;
    const auto object = Find<engine::Node>(offer.object);
    UpdateActive(object, offer.row != nullptr);
    if (!offer.row) continue;
    offer.cost = MakeCell<CostView>(GetUIGameObject(object, "BuyCost"));
    offer.cost->OnPay = {*this, [this, &offer] { Draw(offer); }};
    UpdateLabel(GetUIComponet<engine::Label>(object, "SecondLabel"), L(offer.row->des));
    const auto* number = GetMetaData<StdOther>(offer.shown);
    UpdateLabel(GetUIComponet<engine::Label>(object, "NumberLabel"), Format("× {0}", number ? number->type_int : 0));
  }
  if (const auto& many = mOffers.back().cost) many->SetQuiet();
  need("PreviewButton").click({*this, [this](const Ref<engine::Node>&) {
                                 const auto shop = RefCast<ShopMainUILogic>(GetOwner());
                                 if (shop && mOffers.front().row) shop->OpenPreviewUI(mOffers.front().row->preview);
                               }});
}

void CommandRoomLotteryUI::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate, &CommandRoomLotteryUI::ReloadDatas);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopBuyError, &CommandRoomLotteryUI::ReloadDatas);
}

void CommandRoomLotteryUI::ReloadDatas() {
  for (const Offer& offer : mOffers) ShowOffer(offer);
}

// In this order the server takes what pays: what is free today, a requisition, gold.
void CommandRoomLotteryUI::ShowOffer(const Offer& offer) {
  const auto* told =
      offer.row ? ShopLotteries::Ins().GetShopLottery(kCommandRoomLotteryID, std::uint32_t(offer.row->id)) : nullptr;
  if (!told) return;
  const auto object = Find<engine::Node>(offer.object);
  const bool free = ShopLotteries::IsFree(*told);
  const std::uint32_t tickets = offer.row->ItemId ? ItemManager::GetItemCountOnly(std::uint32_t(offer.row->ItemId)) : 0;
  const bool reduced = !free && !tickets && told->discount < std::uint32_t(kWholeShare);
  const auto badge = GetUIComponet<engine::Label>(object, "BadgeLabel");
  UpdateActive(GetUIGameObject(object, "Badge"), free || tickets || reduced);
  UpdateLabel(badge, reduced ? Format("-{0}%", 100 - told->discount / 100) : L("ID_Shop_Free"));
  UpdateLabel(GetUIComponet<engine::Label>(object, "ThirdLabel"),
              Format(L("ID_BluePrintresidue_degree"), told->last_count));
  Items price;
  if (!free && tickets)
    price = {{offer.row->ItemId, std::max(offer.row->ItemQuantity, 1)}};
  else if (!free)
    price = {{MoneyItem(std::uint32_t(offer.row->currencyType)), told->price}};
  offer.cost->Show(price, L(offer.lotteryType == 1 ? "ID_BluePrint_Smoke_once" : "ID_CommandRoom_Buy_Six"),
                   told->last_count ? "" : L("ID_SchoolClosedToday"));
}

void CommandRoomLotteryUI::Draw(const Offer& offer) {
  if (!ShopLotteries::SendToServerShopLotteryRequest(kCommandRoomLotteryID, std::uint32_t(offer.row->id)))
    ReloadDatas();
}
