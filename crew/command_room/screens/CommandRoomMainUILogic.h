#pragma once

#include "crew/command_room/screens/CommandRoomCells.h"
#include "crew/command_room/screens/CommandRoomSuits.h"
#include "ui/Screen.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <array>

class EquipCommandReplaceSubUILogic;
class EquipCommandUpgradSubUILogic;

// Bonuses for all vehicles of one kind: six places for pieces, and their total effect. A tap on a place opens a panel
// over the sets.
class CommandRoomMainUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }
  bool CanReflesh() const override { return false; }

private:
  using Kind = CommandRoomRules::Kind;
  void SetSelectVehicleType(Kind kind);
  void OnClickEquipSlot(std::uint32_t place);  // 0: none, the sets are seen
  void OnReplace();
  void OnClickBack();  // out of the panel, then out of the room
  void OnClickHelp();
  void OnClickDecompose();
  void ShowPanel();

  Kind mCurSelectVehicleType = BATTLEPROP::eNone;
  std::uint32_t mCurSelectSlotIndex = 0;
  bool mReplaces = false;
  std::array<std::shared_ptr<CommandRoomPiece>, CommandRoomRules::kPlaces> mSlotItems;
  CommandRoomSuits mSuits;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  Ref<EquipCommandUpgradSubUILogic> mUpgrade;
  Ref<EquipCommandReplaceSubUILogic> mReplace;
};
