#pragma once

#include "battle/results/PlayerRow.h"
#include "battle/results/RewardReveal.h"

#include <string>
#include <vector>

// A row of the fastest players.
struct FastestPlayer {
  std::string role;
  std::uint32_t seconds = 0, vehicle = 0;
};
class FastestRow : public Cell<FastestPlayer> {
public:
  using Cell<FastestPlayer>::Cell;
  void ReloadDatas(FastestPlayer player) override;
};

// The result of a mission against the computer: the player's statistics, its progress, the fastest players, and the
// items.
class MissionAwards : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;
  void HideUI() override;

protected:
  struct Mission {
    const PROTO_ARENA_LOGIC::TRoleReport* own = nullptr;
    std::uint32_t seconds = 0;
    std::string level;       // its difficulty, or the tower's floor; empty: unknown
    std::string progress;    // empty: none
    std::uint32_t star = 0;  // an EPVEStar
    bool first = false;      // for the first time
  };
  virtual Mission Get() const = 0;
  virtual void AskForFastest() = 0;
  void ShowFastest(std::vector<FastestPlayer> players);
  void OnUpdate(float seconds) override { mItems.Update(seconds); }

private:
  std::shared_ptr<PlayerRow> mVehicle;
  CellList<FastestRow> mFastest;
  RewardReveal mItems{"PVE结算中奖励物品出现"};
  bool mFirstOpen = true;
};

// Of a convoy or a defence.
class BattlePveScortAwardUILogic final : public MissionAwards {
public:
  void LoadResource() override;

protected:
  Mission Get() const override;
  void AskForFastest() override;
};

// Of a level of the tower.
class ClimbTowerAwards final : public MissionAwards {
public:
  void LoadResource() override;

protected:
  Mission Get() const override;
  void AskForFastest() override;
};
