/*
 * Colours a price, checks whether it can be paid, and asks before paying. The check also acts: it
 * can open an offer, a sale or a list of sources, so it belongs in a tap and not in drawing.
 */
#include "widgets/offers/Paying.h"

#include "core/Services.h"
#include "resources/looks/Ink.h"
#include "state/garage/items/ItemManager.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/items/GoodsSourceParam.h"
#include "widgets/toast/Unseen.h"

#include <utility>

engine::Color InkOfPrice(const Items& price, std::string_view usual) {
  return UICommonUtil::Ink(ItemManager::CanPay(price) ? usual : "bad");
}

bool CanPayOrShowSources(const Items& price, std::uint32_t shop) {
  GoodsSourceParam missing;
  for (const ItemCount& one : price) {
    if (ItemManager::Has(one)) continue;
    // The first shortage that has its own offer or sale ends the check. The items collected so far
    // are then not shown, so that only one thing opens.
    if (shop && Services::Ins().OfferToBuy(shop, std::uint32_t(one.id))) return false;
    if (const std::uint32_t money = CurrencyOf(GetMetaData<StdItem>(one.id));
        money && PlayerCurrencyUI::OpenSale(std::int32_t(money))) {
      UIHelper::ShowCurrencyNotEnoughToast(money);
      return false;
    }
    missing.Items.push_back(ItemData::CreatItemData(std::uint32_t(one.id), std::uint32_t(one.count)));
  }
  // Has to come before the erase: a list with nothing but unknown items is empty after it, yet the
  // price can't be paid.
  if (missing.Items.empty()) return true;
  std::erase(missing.Items, nullptr);  // items that the tables no longer have
  if (!missing.Items.empty()) UISubsystem::ShowGoodsSource(missing);
  return false;
}

void AskToPay(const Ref<engine::Node>& place, PaidRequest request) {
  DialogData dialog{.Desc = std::move(request.question), .OKStr = std::move(request.ok), .CancelStr = L("ID_Cancel")};
  dialog.OKCallback = [place, price = std::move(request.price), done = std::move(request.done),
                       send = std::move(request.send)] {
    Unseen::Pays(place, price, done);
    send();
  };
  UIHelper::PushDialog(std::move(dialog));
}
