#pragma once

#include "match/FightBar.h"
#include "social/guild/screens/GuildScreen.h"
#include "state/social/guild/war/LegionWarManger.h"
#include "ui/tabs/CommonTabUILogic.h"
#include "widgets/items/PublicItemScrollViewControl.h"
#include "widgets/people/PersonCell.h"
#include "widgets/rankings/RankList.h"

#include <array>
#include <cstddef>
#include <memory>
#include <string>
#include <vector>

// What the guild came to in one week or month, or at best.
class CBattleRecordInfo : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override;
  // Null: there was no war then.
  void Show(std::string title, const LegionWarManger::Record* record,
            const char* captions = "ID_ArmyBattle_MonthHistory{0}");
  void ShowBest(const std::vector<const LegionWarManger::Record*>& all);

private:
  void Fill(const std::string& title, const std::array<std::string, 4>& values, const char* captions);
  void OnRole(const std::string& role);
  std::string mBest;  // player
};

// The rewards, with a tab for each ranking.
class LegionWarAwardUILogic final : public ScreenOf<RankRewardUILogic> {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;

private:
  void ClickTab(std::shared_ptr<CommonTabData> tab);
  CommonTabUILogic mTabs;
};

class IntegralItem : public PersonCell {
public:
  using PersonCell::PersonCell;
};

// What each member has won.
class LegionWarIntegralUILogic final : public GuildWindow {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnRole(const std::string& role);
  CellList<IntegralItem> mItItem;
};

// The guild war: how long it is open, what the guild has won, and the way into the next battle.
class LegionWarUILogic final : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

protected:
  void EverySecond() override;
  void ShowTime();

private:
  bool ActivityOpenLimit() const;  // false: they can't fight now, and have seen the reason
  void Request();                  // what the server knows of the war
  void OnRole(const std::string& role);
  void ShowRecords();
  void Turn(int pages);
  std::size_t Pages() const;

  std::shared_ptr<CBattleRecordInfo> mLBrInfo, mRBrInfo;
  std::size_t mPage = 0;
  int mToday = 0;  // of the last request
  std::unique_ptr<PublicItemScrollViewControl> mAwards;
  Ref<LegionWarAwardUILogic> mLegionWarAwardUILogic;
  Ref<LegionWarIntegralUILogic> mLegionWarIntegralUILogic;
  Ref<FightBar> mFight;
  Ref<engine::Label> mTimeDescLable;
};
