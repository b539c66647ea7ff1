#pragma once

#include "battle/results/ReportPanel.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <array>
#include <string>

// One of the player's statistics, with its badge.
class MySelfIconItem : public Cell<PROTO_ARENA_LOGIC::TStat> {
public:
  using Cell<PROTO_ARENA_LOGIC::TStat>::Cell;
  void ReloadDatas(PROTO_ARENA_LOGIC::TStat stat) override;
};

// A line of numbers.
struct StatLine {
  std::string name, value;
  bool nothing;                // the value is 0
  const char* icon = nullptr;  // sprite; null: none
};
class OneofLabelItem : public Cell<StatLine> {
public:
  using Cell<StatLine>::Cell;
  void ReloadDatas(StatLine line) override;
};

// The player's detailed statistics: highlights, damage by weapon, kills and hits, and damage taken.
class BattleOneSelfSatitstiscLogic : public ReportPanel {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  CellList<MySelfIconItem> mDeeds;
  CellList<OneofLabelItem> mDamage, mInformation, mHarmed;
};
