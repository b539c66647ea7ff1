#pragma once

#include "crew/command_room/screens/CommandRoomCells.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

// All about a piece that isn't fitted anywhere, and what remains when it is broken.
class CommandRoomEquipInfoUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // CommandRoomRules::Piece
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnClickBreak();
  void OnClickViewButton();

  CommandRoomManager::Equip mTEquip;
  std::shared_ptr<CommandRoomPiece> mHead;
  CellList<PieceProperty> mProperties;
};
