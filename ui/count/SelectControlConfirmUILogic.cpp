#include "ui/count/SelectControlConfirmUILogic.h"

#include "ui/WidgetHelper.h"
#include "ui/looks/Currency.h"

void SelectControlConfirmUILogic::LoadResource() {
  need("MoneyParent", mMoneyParent);
  need("Money", mMoney);
  need("MoneyType", mMoneyType);
  need("ConfirmTitle", mTitleLabel);
  need("ConfirmDes", mDesLabel);
  need("ConfirmButton").text("ID_OK").click(this, &SelectControlConfirmUILogic::OnClickConfirm);
  need("CloseButton").click(this, &SelectControlConfirmUILogic::OnCloseWindow);
  Ref<engine::Node> controler, items;
  need("SelectControler", controler);
  mSelectControler.Init(controler, {this, &SelectControlConfirmUILogic::ShowCount});
  need("ItemView", items);
  mItemView = std::make_unique<PublicItemScrollViewControl>(items);
}

// Only then: what was picked stays when another screen covered this one.
void SelectControlConfirmUILogic::OnNewData() { mSelectControler.ReloadDatas(mData->MaxCount, mData->DefaultCount); }

void SelectControlConfirmUILogic::ReloadDatas() {
  UpdateActive(mMoneyParent, mData && mData->Type == SelectType::E_Buy);
  if (!mData) return;
  std::vector<PublicItemData> items;
  for (const SelectItemGroup& group : mData->ExchangeItemList)
    items.push_back({.ID = group.ItemId, .MaxCount = PublicItemUI::kNoCount});
  mItemView->RefreshRewardItemInfo(std::move(items));
  UIHelper::SetLabelInfo(mTitleLabel, mData->Title);
  UpdateSprite(mMoneyType, UICommonUtil::GetCurrencySpriteName(mData->Currency, false));
  ShowCount(mSelectControler.GetItemCount());
}

void SelectControlConfirmUILogic::ShowCount(std::uint32_t count) {
  if (!mData) return;
  UIHelper::SetLabelInfo(mDesLabel, mData->SelectDes(count));
  UpdateLabel(mMoney, std::to_string(std::uint64_t(mData->Price) * count));
}

void SelectControlConfirmUILogic::OnClickConfirm(Ref<engine::Node>) {
  if (const auto asked = Close()) asked->SelectConfirmCallBack(int(mSelectControler.GetItemCount()), asked->ObjData);
}
