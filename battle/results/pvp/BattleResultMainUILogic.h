/*
 * Declares the result screen for battles between players, which answers the questions of
 * ResultFrame (which panel, which tab first, won or not) from the battle's report.
 */
#pragma once

#include "battle/results/ResultFrame.h"
#include "protocol/PROTO_RANK.h"

// How a battle of players against players ended.
class BattleResultMainUILogic : public ResultFrame {
public:
  void LoadResource() override;
  void ReloadDatas() override;

protected:
  // Indices of the tabs, in the order in which LoadResource adds them.
  enum { kAwardTab, kPlayersTab, kOwnTab };
  Ref<UIBase> PanelOf(std::size_t tab) const override;
  std::size_t FirstTab() const override;
  ReportPanel::Shown Report() const override;
  bool HasReport() const override;
  bool Won() const override;
  bool IsMelee() const override;
  bool IsGood() const override;
  bool LocksTabs() const override { return true; }
  void Forget() override;

private:
  void OnBoard(std::uint32_t board);
  void OnWeekResult(const PROTO_RANK::TSM_WEEK_RESULT& best);
  void ShowWeek();
  void SplitScoreLine(float own);  // own: the player's side's share of both scores

  // The last answer about the week's best, kept until both names are known.
  PROTO_RANK::TSM_WEEK_RESULT mWeek;
  // All created in LoadResource; PanelOf picks among them by mode.
  Ref<UIBase> mAwards, mPlayers, mRankAwards, mRankPlayers, mMeleePlayers, mOwnStatistics;
};
