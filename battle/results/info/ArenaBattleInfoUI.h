#pragma once

#include "battle/results/PlayerRow.h"
#include "io/input/BattleCover.h"

#include <optional>

// A line of the battle's record.
class RecordInfoItem : public Cell<std::string> {
public:
  using Cell<std::string>::Cell;
  void ReloadDatas(std::string line) override { UpdateLabel("RecordLabel", std::move(line)); }
};

// The players' statistics and the kill list: over a running battle, while Tab is held, or until a tap.
class ArenaBattleInfoUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

protected:
  virtual PlayerCamps Players() const;  // on the left and on the right, the best first

private:
  RosterList mOwn, mOthers;
  CellList<RecordInfoItem> mRecord;
  std::optional<BattleCover> mCover;
};

// All against all: by their scores.
class ArenaMeleeBattleInfoUI final : public ArenaBattleInfoUI {
protected:
  PlayerCamps Players() const override;
};

// All against the computer.
class ArenaPveBattleInfoUI final : public ArenaBattleInfoUI {};
