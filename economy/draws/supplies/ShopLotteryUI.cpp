/*
 * Shows the draws of supplies in two columns, one for each currency. ReloadDatas gives each column
 * its currency, and LotteryItem picks the matching offers from ShopLotteries and fills a panel for
 * one draw and one for several. It runs again whenever the lotteries are updated, so each run
 * decides anew what is visible. Clicks on the preview pass a number up to the shop that owns the
 * screen.
 */
#include "economy/draws/supplies/ShopLotteryUI.h"

#include "economy/draws/DrawOdds.h"
#include "economy/shop/ShopMainUILogic.h"
#include "tables/row_names.h"
#include "tables/rows_lottery.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/offers/DrawOffer.h"

namespace ShopUI {

// The offers for one currency: a single draw, or ten at once.
class LotteryItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  TFunctionCallback<int> OnPreview;

  void LoadUI() override {
    need("OneLotteryPanel", mOneItems);
    need("TenLotteryPanel", mTenItems);
    mTenItems->SetQuiet();
    need("OddsButton", mOdds);
    // mPreview is read at the click, so the button follows the latest Show.
    need("PreviewButton").click({*this, [this](const Ref<engine::Node>&) { OnPreview(mPreview); }});
  }
  void Show(std::int32_t currency) {
    // Both start as false, so a panel whose offer has gone is hidden again below.
    bool one = false, ten = false;
    for (const auto& offer : ShopLotteries::Ins().GetShopLottery(DrawShopId::Supplies)) {
      const auto* row = GetMetaData<StdShopLotteryDrop>(offer.id);
      if (!row || row->currencyType != currency) continue;
      const bool several = row->lotteryType > 1;
      (several ? ten : one) = (several ? mTenItems : mOneItems)->ShowOffer(DrawShopId::Supplies, offer.id);
      // Both panels share this label, the preview and the odds, so the last matching offer sets
      // them.
      UpdateLabel("SureLabel", DrawOffer::TextOfGuarantee(offer));
      if (several) {
        UpdateActive("HintLabel", !row->specialDesc.empty());
        UpdateLabel("HintLabel", L(row->specialDesc));
      }
      mPreview = row->preview;
      mOdds->Show(std::to_string(offer.id));
    }
    UpdateActive(mOneItems->GetItemObj(), one);
    UpdateActive(mTenItems->GetItemObj(), ten);
    UpdateActive(RootObj, one || ten);  // other servers may take only one of the currencies
  }

private:
  std::shared_ptr<DrawOffer> mOneItems, mTenItems;
  std::shared_ptr<OddsButton> mOdds;
  int mPreview = 0;
};

void ShopLotteryUI::LoadResource() {
  need("TweenLeft", mLotteryItems[0]);
  need("TweenRight", mLotteryItems[1]);
  for (const auto& column : mLotteryItems) column->OnPreview = {this, &ShopLotteryUI::OpenPreview};
}

void ShopLotteryUI::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate, &ShopLotteryUI::ReloadDatas);
}

void ShopLotteryUI::ReloadDatas() {
  mLotteryItems[0]->Show(PROTO_ITEMPACK::CurrencyType_Silver);
  mLotteryItems[1]->Show(PROTO_ITEMPACK::CurrencyType_Gold);
}

void ShopLotteryUI::OpenPreview(int preview) {
  // Without a shop as owner the click does nothing.
  if (const auto shop = RefCast<ShopMainUILogic>(GetOwner())) shop->OpenPreviewUI(preview);
}

}  // namespace ShopUI
