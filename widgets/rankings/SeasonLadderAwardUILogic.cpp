#include "widgets/rankings/SeasonLadderAwardUILogic.h"

#include "base/Format.h"
#include "core/util/TimeText.h"
#include "ui/language/StringMessageLoc.h"

void SeasonLadderAwardUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Grades", mGrades);
  mGrades.OnClaim = {*this, [this](std::uint32_t row) {
                       mGrades.wait.For<PROTO_SEASON::TSM_SEASON_GRADE_AWARD_CHG>();
                       SeasonDataManager::SendSeasonGetGradeAward(row, mLadder);
                     }};
  mTabs.Init(Find<engine::Node>("Tabs"));
  mTabs.OnClickTabCallBack = {this, &SeasonLadderAwardUILogic::OnTab};
  mTabs.LoadNames({{"ID_LadderAlone", SeasonDataManager::Alone}, {"ID_LadderTeam", SeasonDataManager::Team}});
}

void SeasonLadderAwardUILogic::ShowUI(const Param& param) {
  Listen(SeasonDataManager::Ins().changed, &SeasonLadderAwardUILogic::ReloadDatas);
  Screen::ShowUI(param);
  mTabs.OnClickTabByIndex(0);
}

void SeasonLadderAwardUILogic::OnTab(std::shared_ptr<CommonTabData> tab) {
  mLadder = SeasonDataManager::Ladder(tab->CustomID);
  ReloadDatas();
}

void SeasonLadderAwardUILogic::ReloadDatas() {
  const SeasonDataManager& season = SeasonDataManager::Ins();
  UpdateActive("Tabs", season.IsSingleOrTeam);
  UpdateLabel("Score", std::to_string(season.CurrentGradeScore(mLadder)));
  const std::int64_t left =
      season.SeasionInfo ? std::int64_t(season.SeasionInfo->EndTime) - GlobalDatas::Datas().CurServerTime() : 0;
  UpdateLabel("SeasonEnd", left > 0 ? Format(L("ID_LadderSeasonEnds"), GameUtil::FormatTimerToStringEx(left)) : "");
  mGrades.Show(season.GetAwardDataList(mLadder), std::int64_t(mLadder));
}
