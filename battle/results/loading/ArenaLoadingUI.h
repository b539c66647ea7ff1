#pragma once

#include "battle/results/PlayerRow.h"

// Who will fight, while the battle loads: both sides, and who is ready. The loading screen makes it (widgets/loading/).
class ArenaLoadingUI : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;

protected:
  virtual PlayerCamps Players() const;  // on the left and on the right

private:
  void ShowProgress();

  RosterList mOwn, mOthers;
};

// Players who gathered in a room of their own.
class ArenaCustomLoadingUI final : public ArenaLoadingUI {};

// All against all: the columns are no sides.
class ArenaMeleeLoadingUI final : public ArenaLoadingUI {
public:
  void LoadResource() override;

protected:
  PlayerCamps Players() const override;
};
