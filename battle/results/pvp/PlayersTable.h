#pragma once

#include "battle/results/PlayerRow.h"
#include "battle/results/ReportPanel.h"

#include <array>

// A panel with players, which reports taps on them.
class PlayersPanel : public ReportPanel {
public:
  Callback<void(const PlayerFacts& who, const Ref<engine::Node>& row)> OnClickEventChat;
  void ReloadDatas() override;

protected:
  std::vector<PlayerFacts> PlayersByPlace() const;
  void ListenTo(PlayerRow& row);
};

// All players of a battle, the best first: three on large cards, the others in a list.
class BattleNormalModeAwardLogic : public PlayersPanel {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  std::array<std::shared_ptr<PlayerRow>, 3> mBest;
  CellList<PlayerRow> mOthers;
};

// Both sides of a ranked battle, their best first, with each player's overall rank, and the change of their score.
class BattleRankModeBattleLogic : public PlayersPanel {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  std::shared_ptr<PlayerRow> mMyPlayerCard, mOtherPlayerCard;  // the best of each
  CellList<PlayerRow> mMyCamp, mOtherCamp;
};

// A melee by its scores.
class BattleNormalMvpScoreDetailsUILogic : public PlayersPanel {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  CellList<PlayerRow> mPlayers;
};
