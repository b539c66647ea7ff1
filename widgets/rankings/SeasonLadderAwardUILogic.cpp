/*
 * Shows the grade rewards of one ladder at a time, behind two tabs. LoadResource builds the tabs,
 * ShowUI picks the one to start on, and a tab click runs OnTab, which stores the ladder in mLadder
 * and calls ReloadDatas. ReloadDatas also listens to the season data, so score, red points and
 * grades are read afresh from SeasonDataManager.
 */
#include "widgets/rankings/SeasonLadderAwardUILogic.h"

#include "base/Format.h"
#include "core/util/TimeText.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <utility>

void SeasonLadderAwardUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Grades", mGrades);
  // mLadder is read at the moment of the claim, so one callback serves both tabs.
  mGrades.OnClaim = {*this, [this](std::uint32_t row) {
                       mGrades.wait.Around([&] { SeasonDataManager::SendSeasonGetGradeAward(row, mLadder); });
                     }};
  mTabs.Init(Find<engine::Node>("Tabs"));
  mTabs.OnClickTabCallBack = {this, &SeasonLadderAwardUILogic::OnTab};
  // The order matters: ShowUI opens index 0 for Alone and 1 for Team.
  for (const auto& [text, ladder] :
       {std::pair("ID_LadderAlone", SeasonDataManager::Alone), {"ID_LadderTeam", SeasonDataManager::Team}})
    mTabDataList.push_back(std::make_shared<CommonTabData>(
        CommonTabData{.TabIndex = int(mTabDataList.size()), .CustomID = ladder, .TabName = L(text)}));
  mTabs.LoadGrid(mTabDataList);
}

void SeasonLadderAwardUILogic::ShowUI(const Param& param) {
  Listen(SeasonDataManager::Ins().changed, &SeasonLadderAwardUILogic::ReloadDatas);
  Screen::ShowUI(param);
  const SeasonDataManager& season = SeasonDataManager::Ins();
  const bool alone = season.HasReward(SeasonDataManager::Alone), inTeam = season.HasReward(SeasonDataManager::Team);
  // If just one ladder has a reward, it wins; if both or neither have, the parameter decides.
  const bool team = alone == inTeam ? param.Int() == int(SeasonDataManager::Team) : inTeam;
  mTabs.OnClickTabByIndex(season.IsSingleOrTeam && team ? 1 : 0);
  UpdateScrollViewReposition("Grades");
}

void SeasonLadderAwardUILogic::OnTab(std::shared_ptr<CommonTabData> tab) {
  mLadder = SeasonDataManager::Ladder(tab->CustomID);
  ReloadDatas();
}

void SeasonLadderAwardUILogic::ReloadDatas() {
  const SeasonDataManager& season = SeasonDataManager::Ins();
  UpdateActive("Tabs", season.IsSingleOrTeam);
  for (const auto& tab : mTabDataList) tab->IsShowRedPoint = season.HasReward(SeasonDataManager::Ladder(tab->CustomID));
  mTabs.RefreshItem();
  UpdateLabel("Score", std::to_string(season.CurrentGradeScore(mLadder)));
  // Writes the countdown at once instead of waiting for the next tick.
  EverySecond();
  mGrades.Show(season.GetAwardDataList(mLadder), std::int64_t(mLadder));
}

void SeasonLadderAwardUILogic::EverySecond() {
  const auto& season = SeasonDataManager::Ins().SeasionInfo;
  // Without season info this is 0, and after the end it is negative; both empty the label.
  const std::int64_t left = season ? std::int64_t(season->EndTime) - GlobalDatas::Datas().CurServerTime() : 0;
  UpdateLabel("SeasonEnd", left > 0 ? Format(L("ID_LadderSeasonEnds"), GameUtil::FormatTimerToStringEx(left)) : "");
}
