#pragma once

#include "crew/command_room/screens/StorageCommandRoomEquipItem.h"
#include "garage/items/screens/StoragePage.h"

#include <map>
#include <set>

// The storage's page with all pieces that aren't fitted anywhere. Many can be broken at once, picked one by one or by
// their stars.
class CommandRoomEquipSubUI : public StoragePage<StorageCommandRoomEquipItem, CommandRoomManager::Equip> {
public:
  using Equip = CommandRoomManager::Equip;
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnClickItem(const Equip& piece) override;
  void OnNewTile(StorageCommandRoomEquipItem& tile) override;
  void OnSelectEquip(const Equip& piece);
  void OnClickSelectBtn(std::int32_t index, bool selected);
  void SetSelecting(bool selecting);
  void OnClicBatchDecomposeButton() { SetSelecting(true); }
  void OnClicCancelDecomposeButton() { SetSelecting(false); }
  void OnClicDecomposeButton();

  bool mSelecting = false;
  std::set<std::uint32_t> mSelectDecomposeInstId;
  std::map<int, std::shared_ptr<SelectBtn>> mSelectStarBtns;  // by stars, 6 for five red ones; 0: all
};
