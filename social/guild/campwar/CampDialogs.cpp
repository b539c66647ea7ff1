/*
 * Asks the player before gold is spent on pennants, or pennants on points for their camp. A
 * confirmed question takes one path: the button calls Agree, which closes the dialog and then runs
 * the subclass's OnOKClick, and that sends the request. The amounts in the labels are previews
 * worked out from Pennant::Worth(). Nothing here changes the player's items or the camp's points
 * itself.
 */
#include "social/guild/campwar/CampDialogs.h"

#include "base/Format.h"
#include "rules/economy/Prices.h"
#include "rules/social/CampRules.h"
#include "state/garage/items/ItemManager.h"
#include "state/social/guild/campwar/CampDatas.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/items/PublicItemUI.h"

namespace WarCampUI {

void CampDialogUI::LoadResource() { ClosesWith("CloseButton"); }
void CampDialogUI::Agree() {
  // The dialog is already closed when OnOKClick runs, so an override has to work from what its
  // members still hold, such as the picker's count or mItemCount.
  OnCloseUI({});
  OnOKClick();
}

// ---- BuyDialogUILogic: buying pennants

void BuyDialogUILogic::LoadResource() {
  CampDialogUI::LoadResource();
  need("OKButton", mBuy);
  mBuy->OnPay = {this, &BuyDialogUILogic::Agree};
  need("CountControler", mCountControler, CountPicker::CountChanged(this, &BuyDialogUILogic::OnUpdateBuyCountCallback));
}
void BuyDialogUILogic::ShowUI(const Param& param) {
  CampDialogUI::ShowUI(param);
  mCountControler.ReloadDatas(kLargestOrder);
}
void BuyDialogUILogic::OnUpdateBuyCountCallback(std::uint32_t count) {
  // Runs again for each new count. If a pennant cost 10 gold and gave 5 points, a count of 3 would
  // show 30 gold and 15 points, and the button would ask for the same 30.
  const Pennant worth = Pennant::Worth();
  UpdateLabel("DialogDescTmp", Format(L("ID_Camp_BuyItemTip"), count * worth.price, count * worth.points));
  mBuy->Show(
      {.items = {{MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), count * worth.price}}, .caption = L("ID_Camp_Buy")});
}
void BuyDialogUILogic::OnOKClick() {
  // A count of 0 closes the dialog without a request.
  if (const std::uint32_t count = mCountControler.GetItemCount()) DepotStageEvent::SendToServerCampBuyItem(count);
}

// ---- DonateDialogUILogic: donating pennants to the camp

void DonateDialogUILogic::LoadResource() {
  CampDialogUI::LoadResource();
  need("OKButton").click(this, &DonateDialogUILogic::Agree);
}
void DonateDialogUILogic::ReloadDatas() {
  // The count is kept, so that OnOKClick offers the same number that the dialog has shown.
  mItemCount = int(ItemManager::GetItemCount(Pennant::kItem));
  const Pennant worth = Pennant::Worth();
  MakeCell<PublicItemUI>(Find<engine::Node>("ItemCell"))
      ->Init(ItemData::CreatItemData(Pennant::kItem, std::uint32_t(mItemCount)));
  UpdateLabel("DialogDescTmp", Format(L("ID_Camp_BuyIntegralTip"), mItemCount * worth.points));
  UpdateLabel("CurrencyLabel", Format("+{0}", mItemCount * worth.money));
  UpdateLabel("JZLabel", Format("+{0}", mItemCount * worth.Silver()));
}
void DonateDialogUILogic::OnOKClick() {
  if (mItemCount <= 0) return;
  DepotStageEvent::SendToServerCampBuyIntegral(mItemCount);
  // Asks for the points right after the donation, so that the bars needn't wait for the screen's
  // next regular question.
  DepotStageEvent::SendToServerCampIntegralRef();
}

}  // namespace WarCampUI

void CampRewardUILogic::LoadResource() {
  RankRewardUILogic::LoadResource();
  ClosesWith("CloseButton");
}
