/*
 * Shows an item's price and sells part or all of its stack. The button for everything asks first,
 * and both ways end in Sell, which asks the server and doesn't change the bag itself.
 */
#include "garage/items/screens/SellItemUILogic.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "resources/looks/Currency.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

void SellItemUILogic::ReloadDatas() {
  ItemDialogUILogic::ReloadDatas();
  if (!mData) return;
  for (const char* part : {"SellObject", "CountControler", "Buttons"}) UpdateActive(part, Row().can_sell > 0);
  UpdateLabel("Money", std::to_string(Row().price));
  UpdateSprite("MoneyType", UICommonUtil::GetCurrencySpriteName(Row().currency_type, false));
}

void SellItemUILogic::OnClickFOneKeyButton() {
  if (!mData) return;
  const std::uint32_t all = mData->mItem.Num;
  // The total is multiplied in 64 bits: 3,000,000 pieces at 2,000 each make 6,000,000,000, too
  // much for 32.
  UIHelper::ShowDialog(
      {.Desc = Format(L("ID_ConfirmSellTips"), L(Row().item_name), all, UICommonUtil::GetMoneyName(Row().currency_type),
                      std::int64_t(all) * Row().price),
       .OKStr = L("ID_ConfirmSell"),
       .OKCallback = {*this, [this, all] { SellAll(all); }},
       .CancelStr = L("ID_Cancel")});
}
// More may have come since the question named the number.
void SellItemUILogic::SellAll(std::uint32_t agreed) {
  // The item can be gone by the time the player answers.
  if (!mData) return;
  SoundReplace::PlayUISound("关闭物品信息");
  // If 10 were agreed and 7 are left, 7 are sold.
  Sell(std::min(agreed, mData->mItem.Num));
}

void SellItemUILogic::Sell(std::uint32_t count) {
  // With nothing to sell the dialog stays, since Leave isn't reached.
  if (!count) return;
  if (const auto item = Leave())
    NetSubsystem::Send(PROTO_ITEMPACK::TCM_ITEM_SELL{.ItemID = item->ItemID(), .Num = count});
}
