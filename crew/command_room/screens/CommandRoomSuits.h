#pragma once

#include "engine/ui/scroll/scroll_view.h"
#include "state/crew/command_room/CommandRoomManager.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"
#include "widgets/items/StarManager.h"

// The bonus for this many pieces of one mode.
struct TempSuitData {
  Attribute attribute{};
  bool active = false;
};

class SuitModeItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void SetData(const TempSuitData& bonus);

private:
  TempSuitData mBonus;
};

// All modes of one grade and number of pieces.
struct SuitRow {
  const StdCommandRoomSuit* grade;
  int pieces;
  std::array<TempSuitData, CommandRoomRules::kModes> modes;
};
class SuitPropertyItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void SetData(const SuitRow& row);

private:
  StarManager mStars;
  std::array<std::shared_ptr<SuitModeItem>, CommandRoomRules::kModes> mModes;
};

// The sets of one kind of vehicle: a row for each grade and number of pieces, a column for each mode. The server says
// which are active.
class CommandRoomSuits : public Tracked {
public:
  void Take(const Ref<engine::Node>& panel);
  void Show(CommandRoomRules::Kind kind);
  void Restart() { mKind = BATTLEPROP::eNone; }  // the next Show scrolls to the first active bonus

private:
  CommandRoomRules::Kind mKind = BATTLEPROP::eNone;
  std::ptrdiff_t mBest = 0;  // row of the first active bonus
  Ref<engine::ScrollView> mView;
  CellList<SuitPropertyItem> mRows;
};
