#pragma once

#include "crew/command_room/screens/CommandRoomCells.h"
#include "net/wait/AnswerWait.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/growth/CostView.h"

// What opens over the sets when a place is tapped.
class CommandRoomPanel : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void SetData(CommandRoomRules::Kind kind, std::uint32_t place);

protected:
  CommandRoomManager::Equip Worn() const {
    return CommandRoomManager::Ins().GetCommandRoomCurSlotNewEquipped(mKind, mPlace);
  }

  CommandRoomRules::Kind mKind = BATTLEPROP::eNone;
  std::uint32_t mPlace = 0;
};

// Raises the piece that is fitted there: by levels, or by a step, which unlocks one more of its attributes.
class EquipCommandUpgradSubUILogic : public CommandRoomPanel {
public:
  Callback<void(std::uint32_t place)> OnPlace;  // the player wants to see the next one
  VoidFunctionCallback OnReplace;

  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  void ShowMode(bool steps);  // or levels
  bool ShowsSteps() const { return qualityRises_; }

private:
  std::uint32_t Neighbour(int way) const;  // the next filled place, or 0
  void OnLevelUp();
  void OnLevelsUp();
  void OnStepUp();
  void OnTakeOff();
  void OnClickView();

  bool qualityRises_ = false;
  std::shared_ptr<CommandRoomPiece> head_;
  CellList<PieceProperty> properties_;
  std::shared_ptr<CostView> levelUp1Expend_, levelUp5Expend_, qualityUpExpend_;
  AnswerWait rising_;  // holds all three: afterwards the other prices are higher, too
};

// Pieces that fit into a place, the best first.
class EquipCommandReplaceItem : public CommandRoomPiece {
public:
  using CommandRoomPiece::CommandRoomPiece;
  Callback<void(std::uint32_t piece)> OnFit;
  void LoadUI() override;
  void ReloadData(const Equip& equip);

private:
  std::uint32_t piece_ = 0;
  CellList<PieceProperty> properties_;
};
class EquipCommandReplaceSubUILogic : public CommandRoomPanel {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnClickReplace(std::uint32_t piece);
  CellList<EquipCommandReplaceItem> replaceItems_;
};
