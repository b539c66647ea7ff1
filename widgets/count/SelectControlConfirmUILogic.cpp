/*
 * Runs a dialog that asks for a count. The picker reports each change that the player makes to
 * ShowCount, which rewrites the description, the price and the state of the confirm button. New
 * data sets the picker without calling back, so ReloadDatas calls ShowCount itself. Confirming
 * closes the dialog and hands the count to the callback in the data.
 */
#include "widgets/count/SelectControlConfirmUILogic.h"

#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "state/garage/items/ItemManager.h"
#include "widgets/offers/Paying.h"

void SelectControlConfirmUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ItemView", mItems);
  need("ConfirmButton", mConfirm).click(this, &SelectControlConfirmUILogic::OnClickConfirm);
  need("SelectControler", mSelectControler, CountPicker::CountChanged(this, &SelectControlConfirmUILogic::ShowCount));
}

// Only for new data, so that the count stays when another screen has covered this one.
void SelectControlConfirmUILogic::OnNewData() { mSelectControler.ReloadDatas(mData->MaxCount, mData->DefaultCount); }

void SelectControlConfirmUILogic::ReloadDatas() {
  // Comes before the null check, so that the price is hidden when there is no data.
  UpdateActive("MoneyParent", mData && mData->Type == SelectType::E_Buy);
  if (!mData) return;
  UpdateActive("ItemView", !mData->ExchangeItemList.empty());
  mItems.Show(mData->ExchangeItemList, [](PublicItemUI& cell, const SelectItemGroup& group) {
    cell.Init(ItemData::CreatItemData(group.ItemId, 0), PublicItemUI::kNoCount);
  });
  UpdateLabel("ConfirmTitle", mData->Title);
  UpdateSprite("MoneyType", UICommonUtil::GetCurrencySpriteName(mData->Currency, false));
  ShowCount(mSelectControler.GetItemCount());
}

void SelectControlConfirmUILogic::ShowCount(std::uint32_t count) {
  if (!mData) return;
  const std::string text = mData->SelectDes(count);
  UpdateLabel("ConfirmDes", text);
  UpdateActive("ConfirmDes", !text.empty());
  // Widened before multiplying: 3,000,000 × 2,000 is 6,000,000,000, which would wrap in 32 bits.
  const std::uint64_t price = std::uint64_t(mData->Price) * count;
  const auto balance = ItemManager::BalanceOf(mData->Currency);
  // A currency without a balance never counts as too little, and a balance equal to the price is
  // enough.
  UIBase::UpdateLabel(Find<engine::Label>("Money"), std::to_string(price),
                      UICommonUtil::Ink(balance && *balance < price ? "bad" : "accent"));
  // This picker starts at 0, which must not be confirmed.
  UpdateEnabled(mConfirm, count > 0);
}

// Players who can't pay are led to the sale of the money, and find the number that they have picked when they return.
void SelectControlConfirmUILogic::OnClickConfirm() {
  if (mData && mData->Type == SelectType::E_Buy && ItemManager::BalanceOf(mData->Currency)) {
    const std::int64_t price = std::int64_t(mData->Price) * mSelectControler.GetItemCount();
    if (!CanPayOrShowSources({{MoneyItem(std::uint32_t(mData->Currency)), price}})) return;
  }
  // Close returns the data, so the callback doesn't depend on mData once the dialog is closed.
  if (const auto asked = Close()) asked->SelectConfirmCallBack(int(mSelectControler.GetItemCount()), asked->ObjData);
}
