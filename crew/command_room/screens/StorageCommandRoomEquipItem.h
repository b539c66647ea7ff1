#pragma once

#include "crew/command_room/screens/CommandRoomCells.h"
#include "widgets/items/SelectBtn.h"

// A piece of the command room's equipment: a StorageCommandRoomEquip in the layout. Its page stores the selection; the
// tile asks for it, shows it, and reports taps.
class StorageCommandRoomEquipItem : public CommandRoomPiece {
public:
  using CommandRoomPiece::CommandRoomPiece;
  void LoadUI() override;

  void SetData(Equip equip);                         // none: an empty place
  void Init(const Equip& equip) { SetData(equip); }  // as a StoragePage calls it
  void SetItemClickCallBack(Callback<void(const Equip&)> click) { OnActClickItemCallback = std::move(click); }
  const Equip& Data() const { return mTEquipData; }

  bool IsSelect() const { return mTEquipData && OnActCheckIsSelect && OnActCheckIsSelect(mTEquipData); }
  void SetSelectActive(bool active) { mSelectBtn->SetActive(active); }  // while pieces are picked

  Callback<void(StorageCommandRoomEquipItem&)> OnActSelectItemCallback;
  Callback<void(const Equip&)> OnActClickItemCallback;
  Callback<bool(const Equip&)> OnActCheckIsSelect;
  Callback<bool()> OnActIsSelecting;  // pieces are picked now

private:
  void OnClickSelectBtn(std::int32_t, bool);
  void OnClickEquipButton(Ref<engine::Node>);

  Equip mTEquipData;
  std::shared_ptr<SelectBtn> mSelectBtn;
};
