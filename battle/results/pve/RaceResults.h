#pragma once

#include "io/input/BattleCover.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"

#include <optional>

// A racer in the result.
class RacePlayerItem : public Cell<PROTO_ARENA_LOGIC::TRaceReport> {
public:
  using Report = PROTO_ARENA_LOGIC::TRaceReport;
  using Cell<Report>::Cell;
  void LoadUI() override;
  void ReloadDatas(Report report) override;

private:
  void OnClickAddFriend();
};

// The result of a race, shown below the podium with the best three. After a while it returns to the lobby by itself.
// Players who were away when the race ended see it in the lobby, without podium and countdown.
class BattleRaceResultMainUILogic final : public Screen {
public:
  bool IsOutdated() const override;
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  void OnUpdate(float DeltaTime) override;

private:
  void EverySecond() override;
  void OnClickCloseButton();

  std::optional<BattleCover> cover_;
  CellList<RacePlayerItem> racePlayers_;
  CellList<PublicRewardItem> publicItemUI_;
  float countdownTime_ = 0;  // s
  bool quit_ = false;
};
