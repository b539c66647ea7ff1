#pragma once

#include "battle/arena/InterminableBuffs.h"
#include "battle/results/PlayerRow.h"
#include "io/input/BattleCover.h"

#include <optional>

// A buff of a player, small.
class InterminableBattlePlayerBuffItem final : public Cell<InterminableBufferData> {
public:
  using Cell<InterminableBufferData>::Cell;
  void LoadUI() override;
  void ReloadDatas(InterminableBufferData buffer) override;
  Callback<void(const InterminableBattlePlayerBuffItem&, bool held)> pressed;
};

// A player of the endless mode, with the buffs that they have chosen.
class InterminableBattleInfoPlayerItem final : public RosterRow {
public:
  using RosterRow::RosterRow;
  void LoadUI() override;
  void ReloadDatas(PlayerFacts facts) override;
  Callback<void(const InterminableBattlePlayerBuffItem&, bool held)> pressed;

private:
  CellList<InterminableBattlePlayerBuffItem> mBuffsGrid;
};

// The players of the endless mode, while Tab is held. Holding a buff explains it.
class PVEInterminableBattleInfoUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void ShowBufferInfoTips(const InterminableBattlePlayerBuffItem& item, bool held);
  CellList<InterminableBattleInfoPlayerItem> mPlayers;
  std::optional<BattleCover> mCover;
};
