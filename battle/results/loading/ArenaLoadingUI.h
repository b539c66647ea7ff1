#pragma once

#include "battle/results/PlayerRow.h"

// The players of a battle while it loads: both sides, and who is ready. The loading screen creates it
// (widgets/loading/).
class ArenaLoadingUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

protected:
  virtual PlayerCamps Players() const;  // on the left and on the right

private:
  void ShowPlayers();
  void ShowRules();

  RosterList mOwn, mOthers;
};

// For a custom room.
class ArenaCustomLoadingUI final : public ArenaLoadingUI {};

// All against all: the columns are no sides.
class ArenaMeleeLoadingUI final : public ArenaLoadingUI {
public:
  void LoadResource() override;

protected:
  PlayerCamps Players() const override;
};
