/*
 * Fills the dialog from the item's table row and follows the bag while it is open. ShowUI has the
 * base class take the item, then listens for bag changes; OnBag closes the dialog when the item is
 * gone, and otherwise refreshes the limit of the count and the texts. The buttons and OnBag end it
 * through Leave, which empties mData. Handlers that may run after that test mData first, because
 * Row and Most dereference it.
 */
#include "widgets/items/ItemDialogUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "resources/looks/Ink.h"
#include "state/garage/factory/VehicleFactoryManager.h"
#include "state/garage/items/AboutItem.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/jumps/UICommon.h"

#include <algorithm>
#include <ctime>

// An item with ID 0 has no stack in the bag to look for, so it never counts as used up.
bool IsUsedUp(const ItemData& item) {
  return item.ItemID() && std::ranges::none_of(ItemManager::ItemInfoList(),
                                               [&item](const auto& stack) { return stack->ItemID() == item.ItemID(); });
}

void ItemDialogUILogic::LoadResource() {
  // As a panel it has an owner, and closing is left to the screen around it.
  if (!mOwner) ClosesWith("CloseButton", "Beside");
  need("ItemItem", mItem, false);
  need("FunctionButton").click(this, &ItemDialogUILogic::OnClickFunctionButton);
  need("OneKeyButton").click(this, &ItemDialogUILogic::OnClickFOneKeyButton);
  need("GotoButton").click(this, &ItemDialogUILogic::OnClickGotoButton);
  need("CountControler", mCountControler,
       CountPicker::CountChanged(this, &ItemDialogUILogic::OnUpdateBuyCountCallback));
}

// "Go there" leads to where the item is used, so the player may return with fewer of it.
void ItemDialogUILogic::ShowUI(const Param& param) {
  RecordDialog::ShowUI(param);
  if (!mData) return OnCloseWindow({});
  // Without a parameter the dialog comes back with the item it had, so the picked count is passed
  // on together with the new maximum instead of starting afresh.
  if (!param) KeepCount();
  Listen(ItemPackEvents::Ins().changed, &ItemDialogUILogic::OnBag);
}

// While it is open, keys that the player has bought may arrive late, or the item expires.
void ItemDialogUILogic::OnBag() {
  // A hidden dialog ignores the change.
  if (!mData || !mData->ItemID() || !GetRootOwner()->IsVisible()) return;
  if (IsUsedUp(*mData)) return void(Leave());
  KeepCount();
  ReloadDatas();
}

void ItemDialogUILogic::OnNewData() {
  // A new item starts without the count picked for the one before; compare KeepCount.
  mCountControler.ReloadDatas(Most());
  UpdateScrollViewReposition("TextView");
}

void ItemDialogUILogic::ReloadDatas() {
  if (!mData) return;
  mItem->Init(mData);
  UpdateLabel("ItemDesc", Description());
  // A row without a key finds no StdItem, which hides the whole "Keys" part.
  const StdItem* key = GetMetaData<StdItem>(Row().keyopen);
  UpdateActive("Keys", key != nullptr);
  if (key) {
    const std::string name = L(key->item_name);
    UpdateLabel("LockItemLabel", Format(L("ID_LockItemOpenTips"), Row().keyopenNumber, name));
    UpdateLabel("OwnKeyCount",
                Format(L("ID_LockOwnKeyCount"), name, ItemManager::GetItemCount(std::uint32_t(key->id))));
  }
  UpdateActive("GotoButton", Row().jump != 0);
}

// The description, the source, and how long the item is valid: until a date that is the same for all players, or the
// time that is left.
std::string ItemDialogUILogic::Description() const {
  std::string text = AboutItem(Row());
  if (!Row().item_source_desc.empty()) text += "\n\n" + L(Row().item_source_desc);
  const std::int64_t due = mData->mItem.DueTime;
  if (!due) return text;
  std::string when = GameUtil::FormatTimerToStringEx(due - GlobalDatas::Datas().CurServerTime());
  // A due time equal to the row's own expiration is the date shared by all players, so date and
  // time replace the time left. Any other due time belongs to this item and stays a countdown.
  if (due == Row().Itemexpiration) {
    char clock[16];
    const std::tm local = GameUtil::GetTime(due);
    when = GameUtil::DateText(due) + " ";
    // strftime returns the length without the final zero, here 8 for "23:59:59", and that is how
    // much of the buffer gets appended.
    when.append(clock, std::strftime(clock, sizeof clock, "%H:%M:%S", &local));
  }
  return text + "\n\n" + UICommonUtil::Inked(Format(L("ID_LockItemDueTime"), when), "bad");
}

std::shared_ptr<ItemData> ItemDialogUILogic::Leave() {
  // Emptying mData before closing makes a second call return null and close nothing, for example
  // when a click follows a bag change that has already closed the dialog.
  auto item = std::exchange(mData, nullptr);
  if (item) UISubsystem::CloseUI(GetRootOwner());
  return item;
}

void ItemDialogUILogic::OnClickFOneKeyButton() {
  SoundReplace::PlayUISound("关闭物品信息");
  Leave();
}
void ItemDialogUILogic::OnClickGotoButton() {
  if (!mData) return;
  // Selects the factory before the jump, so that it is already set when the target screen opens.
  VehicleFactoryManager::Ins().SelectFactory(VehicleFactoryManager::FactoryOfPieces(Row().id));
  UICommon::ShowQuickUI({Row().jump});
}
