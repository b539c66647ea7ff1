#pragma once

#include "activities/centre/ActivityPage.h"
#include "net/wait/AnswerWait.h"
#include "ui/lists/CellList.h"
#include "widgets/count/CountControler.h"
#include "widgets/items/PublicRewardItem.h"
#include "widgets/rankings/RankList.h"

#include <cstdint>
#include <memory>

// The pages of events in which players or guilds compete.

// A leaderboard with its rewards.
class ActivityRankAwardLogic : public ActivityPage {
public:
  void LoadResource() override;
  void ShowUI(const Param& activity) override;
  void HideUI() override;

private:
  void SwitchRankAwardUI();
  bool mIsRankPart = true;
  std::uint32_t mBoard = 0;  // that the page shows; 0: none
  Ref<RankListUILogic> mRanking;
  Ref<RankRewardUILogic> mRewards;
};

// Guilds collect items: the total of the player's own guild, its best members, and the other guilds.
class ActivityLegionUILogic : public ActivityPage {
public:
  void LoadResource() override;
  void ShowUI(const Param& activity) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  enum class Panel { Info, Rank, Award };
  void SwitchTemplateUI(Panel panel);
  void EverySecond() override;
  void OnGuild();  // the player has joined or left one
  void ShowGuild();
  void ShowStock();  // the items that the player can donate
  void Donate();

  Panel mPanel = Panel::Info;
  std::uint32_t mPoints = 0;  // points of the guild when its rank was requested
  Ref<RankListUILogic> mRanking;
  Ref<RankRewardUILogic> mRewards;
  CellList<RankRow> mMembers;
  CellList<PublicRewardItem> mPrize;  // rewards for the guild's rank
  std::shared_ptr<PublicItemUI> mDonatePublicItem;
  CountControler mCount;
  bool mFromOne = true;  // the player has given what was chosen, or has just come: the next choice begins at 1
  AnswerWait mWait;
};
