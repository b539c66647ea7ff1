/*
 * Fills one storage tile from a piece of equipment and passes taps on to callbacks that its page
 * sets; a tile without a piece reports no taps.
 */
#include "crew/command_room/screens/StorageCommandRoomEquipItem.h"

#include "ui/UISoundPlayer.h"

void StorageCommandRoomEquipItem::LoadUI() {
  CommandRoomPiece::LoadUI();
  need("SelectStarBtn", mSelectBtn, 0,
       SelectBtn::DelegateClickSelectBtn(this, &StorageCommandRoomEquipItem::OnClickSelectBtn));
  AddWidgetClickCallback(RootObj, {this, &StorageCommandRoomEquipItem::OnClickEquipButton});
}

void StorageCommandRoomEquipItem::SetData(Equip equip) {
  mTEquipData = std::move(equip);
  Show(mTEquipData);
  mSelectBtn->SetSelect(IsSelect());
  // The button's visibility is touched only if the page supplies this callback; an empty tile then
  // hides it.
  if (OnActIsSelecting) SetSelectActive(mTEquipData && OnActIsSelecting());
}

void StorageCommandRoomEquipItem::OnClickSelectBtn(std::int32_t, bool) {
  if (mTEquipData) OnActSelectItemCallback(*this);
}

void StorageCommandRoomEquipItem::OnClickEquipButton(Ref<engine::Node>) {
  if (!mTEquipData) return;
  SoundReplace::PlayUISound("打开物品信息");
  OnActClickItemCallback(mTEquipData);
}
