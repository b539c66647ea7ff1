#pragma once

#include "battle/results/PlayerRow.h"
#include "engine/math/types.h"

#include <vector>

// What awaits the players of battles without enemies in other seats, while those load.

// A convoy or a defence: the map with the way, the task, and what the result will be judged by.
class ArenaPveLoadingUI : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void ShowVictories(const RosterRow& row);
  void ShowConditions();
  void ShowPath();

  RosterList mPlayers;
  CellList<Cell<engine::Vec2>> mPath;
};

class ArenaPveRaceLoadingUILogic : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  RosterList mPlayers;
};

// A floor of the tower: its description and enemies.
class ArenaClimbTowerLoadingUILogic : public Screen {
public:
  void LoadResource() override { need("EnemyGrid", mEnemys); }
  void ReloadDatas() override;

private:
  CellList<PlayerRow> mEnemys;
};

// Nothing of it changes.
class ArenaInterminableLoadingUILogic : public Screen {};
