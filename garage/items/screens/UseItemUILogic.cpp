/*
 * Uses items, or opens boxes, as far as the stack and the keys allow. Openable gives that limit to
 * the counter, the check for keys and the button for everything. Use is the common end: it leaves
 * the dialog and then either lets the player choose from the box or sends the request.
 */
#include "garage/items/screens/UseItemUILogic.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "rules/economy/Crates.h"
#include "state/garage/items/ItemManager.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

void UseItemUILogic::LoadResource() {
  ItemDialogUILogic::LoadResource();
  need("PreviewButton").click(this, &UseItemUILogic::OnClickPreviewButton);
  need("ProbabilityObj", mOdds);
}

void UseItemUILogic::ReloadDatas() {
  ItemDialogUILogic::ReloadDatas();
  if (!mData) return;
  UpdateActive("PreviewButton", KindOfBox(&Row()) == BoxKind::Random);
  mOdds->ShowBox(&Row());
  // Items that can't be used keep the dialog, but without the counter and the two buttons.
  for (const char* name : {"CountControler", "FunctionButton", "OneKeyButton"}) UpdateActive(name, Row().can_use == 1);
}

void UseItemUILogic::OnClickPreviewButton() {
  if (mData) UIHelper::ShowChoiceBox(PreviewChoiceBoxUIType::E_StorageOnlyPreview, mData);
}

std::uint32_t UseItemUILogic::Openable() const {
  // A table value of 0 keys per box counts as 1, which also avoids a division by zero.
  const std::uint32_t all = std::min(mData->mItem.Num, kLargestUse),
                      each = std::uint32_t(std::max(Row().keyopenNumber, 1));
  // With 50 boxes, 7 keys and 2 keys per box, 7 / 2 gives 3, so 3 can be opened. The odd key
  // stays.
  return Row().keyopen ? std::min(all, ItemManager::GetItemCount(std::uint32_t(Row().keyopen)) / each) : all;
}

bool UseItemUILogic::CheckItemIsExist() const {
  if (Openable() > 0) return true;
  const StdItem* key = GetMetaData<StdItem>(Row().keyopen);
  UIHelper::ShowToast({Format(L("ID_Key_treasure_box"), key ? L(key->item_name) : std::string())});
  return false;
}

void UseItemUILogic::OnClickFOneKeyButton() {
  if (!mData || !CheckItemIsExist()) return;
  const std::uint32_t all = Openable();
  // No question here, since Use opens the choice window next.
  if (KindOfBox(&Row()) == BoxKind::Choice) return UseAll(all);
  UIHelper::ShowDialog({.Desc = Format(L("ID_UseAllTips"), L(Row().item_name), all),
                        .OKStr = L("ID_ConfirmUse"),
                        .OKCallback = {*this, [this, all] { UseAll(all); }},
                        .CancelStr = L("ID_Cancel")});
}
// More may have come since the question named the number.
void UseItemUILogic::UseAll(std::uint32_t agreed) {
  if (!mData) return;
  SoundReplace::PlayUISound("关闭物品信息");
  // Keys or boxes may have become fewer meanwhile. If none can be opened now, Use gets 0 and does
  // nothing.
  Use(std::min(agreed, Openable()));
}

void UseItemUILogic::Use(std::uint32_t count) {
  // The count is checked first, so that a count of 0 brings no message about keys.
  if (!mData || !count || !CheckItemIsExist()) return;
  // From here on everything is read from the returned item, no longer from the dialog.
  const auto item = Leave();
  if (KindOfBox(item->mItemData) == BoxKind::Choice)
    UIHelper::ShowChoiceBox(PreviewChoiceBoxUIType::E_ChoicePreview, item, count);
  else
    NetSubsystem::Send(PROTO_ITEMPACK::TCM_ITEM_USE{.ItemID = item->ItemID(), .Num = count});
}
