/*
 * Declares two result frames on the same base class: one switches between three panels, the other
 * has a single one. Each answers from its own report.
 */
#pragma once

#include "battle/results/ResultFrame.h"

// How a convoy or a defence ended.
class BattleResultPveMainUILogic : public ResultFrame {
public:
  void LoadResource() override;
  void ReloadDatas() override;

protected:
  Ref<UIBase> PanelOf(std::size_t tab) const override;
  ReportPanel::Shown Report() const override;
  bool HasReport() const override;
  bool IsMission() const override { return true; }
  void Forget() override;

private:
  Ref<UIBase> mAwards, mPlayers, mOwnStatistics;
};

// How a level of the tower ended.
class BattleResultClimbTowerUILogic : public ResultFrame {
public:
  void LoadResource() override;

protected:
  // The index is ignored, since the tower shows the same panel whatever tab is asked for.
  Ref<UIBase> PanelOf(std::size_t) const override { return mAwards; }
  bool HasReport() const override;
  bool Won() const override;
  void Forget() override;

private:
  Ref<UIBase> mAwards;
};
