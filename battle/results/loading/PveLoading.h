#pragma once

#include "battle/results/PlayerRow.h"
#include "engine/math/types.h"

#include <vector>

// Loading screens of battles against the computer, and of races.

// A convoy or a defence: the map with the path, the task, and the conditions for a good rating.
class ArenaPveLoadingUI : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void ShowPlayers();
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
  void ShowPlayers();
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

// The endless mode: a fixed picture.
class ArenaInterminableLoadingUILogic : public Screen {};
