#include "social/guild/campwar/CampDialogs.h"

#include "base/Format.h"
#include "rules/economy/Prices.h"
#include "rules/social/CampRules.h"
#include "state/garage/items/ItemManager.h"
#include "state/social/guild/campwar/CampDatas.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/items/PublicItemUI.h"

namespace WarCampUI {

void CampDialogUI::LoadResource() {
  ClosesWith("CloseButton");
  need("OKButton").click({*this, [this](const Ref<engine::Node>&) {
                            OnCloseUI({});
                            OnOKClick();
                          }});
}

// ---- BuyDialogUILogic: buying pennants

void BuyDialogUILogic::LoadResource() {
  CampDialogUI::LoadResource();
  need("CountControler", mCountControler, CountPicker::CountChanged(this, &BuyDialogUILogic::OnUpdateBuyCountCallback));
}
void BuyDialogUILogic::ReloadDatas() { mCountControler.ReloadDatas(kLargestOrder); }
void BuyDialogUILogic::OnUpdateBuyCountCallback(std::uint32_t count) {
  const Pennant worth = Pennant::Worth();
  UpdateLabel("DialogDescTmp", Format(L("ID_Camp_BuyItemTip"), count * worth.points));
  UpdateLabel("PriceLabel", std::to_string(count * worth.price));
}
void BuyDialogUILogic::OnOKClick() {
  if (const std::uint32_t count = mCountControler.GetItemCount()) DepotStageEvent::SendToServerCampBuyItem(count);
}

// ---- DonateDialogUILogic: donating pennants to the camp

void DonateDialogUILogic::ReloadDatas() {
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
  DepotStageEvent::SendToServerCampIntegralRef();
}

}  // namespace WarCampUI

void CampRewardUILogic::LoadResource() {
  RankRewardUILogic::LoadResource();
  ClosesWith("CloseButton");
}
