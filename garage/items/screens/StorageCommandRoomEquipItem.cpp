/*
 * Fills one tile with a piece of command room equipment, or shows it as an empty place. A click on
 * the tile and one on its select button go to different callbacks, and neither does anything while
 * the tile is empty.
 */
#include "garage/items/screens/StorageCommandRoomEquipItem.h"

#include "base/Format.h"
#include "garage/command_room/CommandRoomManager.h"
#include "tables/rows_commander.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

void StorageCommandRoomEquipItem::LoadUI() {
  need("SelectStarBtn", mSelectBtn, 0,
       SelectBtn::DelegateClickSelectBtn(this, &StorageCommandRoomEquipItem::OnClickSelectBtn));
  mStars = StarManager(Find<engine::Node>("StartGrid"));
  AddWidgetClickCallback(RootObj, {this, &StorageCommandRoomEquipItem::OnClickEquipButton});
}

void StorageCommandRoomEquipItem::SetData(Equip equip) {
  mTEquipData = std::move(equip);
  UpdateActive("ValidData", bool(mTEquipData));
  UpdateActive("Invalid", !mTEquipData);
  // An empty tile keeps its old labels, but under the hidden "ValidData".
  if (!mTEquipData) return;
  mSelectBtn->SetSelect(IsSelect());
  // May be null: the name is then empty and there are no stars.
  const StdCommandRoom* row = CommandRoomManager::GetStdCommandRoom(*mTEquipData);
  const bool full = !CommandRoomManager::IsCanUpLevel(*mTEquipData);
  UpdateLabel("ItemName", row ? L(row->name) : std::string());
  // At the highest level a red note follows the number, as in "Lv.10(…)".
  UpdateLabel("LevelLabel", Format("Lv.{0}{1}", mTEquipData->level,
                                   full ? Format("[ff0000]({0})[-]", L("ID_BluePrintAddtionTitleMax")) : std::string()));
  UpdateSprite("EquipModeTypeSprite", CommandRoomManager::GetModeIconSpriteName(row));
  // Quality 0 gets the picture of quality 1, "tp_denji_1".
  UpdateSprite("QualityLevel", Format("tp_denji_{0}", std::max(mTEquipData->quality, 1u)));
  UpdateTexture("ItemIcon", CommandRoomManager::GetIcon(*mTEquipData));
  mStars.UpdateStartCount(row ? row->Star : 0, row && row->StarColour > 0);
}

void StorageCommandRoomEquipItem::OnClickSelectBtn(std::int32_t, bool) {
  // The callback gets the whole tile, not the button's index and state.
  if (mTEquipData) OnActSelectItemCallback(*this);
}

void StorageCommandRoomEquipItem::OnClickEquipButton(Ref<engine::Node>) {
  if (!mTEquipData) return;
  SoundReplace::PlayUISound("打开物品信息");
  OnActClickItemCallback(mTEquipData);
}
