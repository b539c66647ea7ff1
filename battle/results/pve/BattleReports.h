#pragma once

#include "io/input/BattleCover.h"
#include "ui/Screen.h"

#include <optional>

// What a player sees over the blurred battle when it has ended, before they go back to the lobby and its result screen.
class BattleReportBaseUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  bool CanReflesh() const override { return false; }  // would begin again

protected:
  virtual const char* WayOut() const = 0;  // its mark in `GameEndLogStr`

private:
  void OnBackDepotStage();
  std::optional<BattleCover> cover_;
};

// Of a convoy or a defence: won or lost, how far it came, and the mark.
class ArenaPveReportUI final : public BattleReportBaseUI {
public:
  void ReloadDatas() override;

private:
  const char* WayOut() const override { return "_ArenaPveReportUIOnBackDepotStage"; }
  void OnUpdate(float DeltaTime) override;
  void ShowConditions();
  float progressPercent_ = 0, lerpValue_ = 0;  // to reach, and shown now
};

// Of the endless mode: how long the player held out.
class PVEInterminableBattleReportUI final : public BattleReportBaseUI {
public:
  void ReloadDatas() override;

private:
  const char* WayOut() const override { return "_PVEInterminableBattleReportUIOnBackDepotStage"; }
};
