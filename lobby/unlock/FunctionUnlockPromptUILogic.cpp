#include "lobby/unlock/FunctionUnlockPromptUILogic.h"

#include "activities/ranks/MilitaryUpUILogic.h"
#include "base/Format.h"
#include "battle/results/BattleReportDataManager.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/main/DepotMainUILogic.h"
#include "lobby/unlock/FunctionUnlockManager.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_guide.h"
#include "ui/UIHelper.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/looks/Players.h"

namespace {

// Once the lobby lies open before the player, and he has read what his battle brought.
void CelebrateRank() {
  GlobalDatas& player = GlobalDatas::Datas();
  if (!player.IsMilitaryUp || UIHelper::IsLoading() || UISubsystem::IsAnimationUI() ||
      !UISubsystem::IsTop<DepotMainUILogic>() || BattleReportDataManager::Ins().IsHaveReportData())
    return;
  player.IsMilitaryUp = false;
  if (player.MilitaryUpStart == 0) return;  // what was open has shown this rank too
  UISubsystem::PushUIPlugin<MilitaryUpUILogic>([](const Ref<MilitaryUpUILogic>& ui) {
    if (!ui) return;
    ui->SetCloseAction([](std::uint32_t rank, bool complete) {
      FunctionUnlockManager::StartCheckUnlock(std::int32_t(rank), FunctionGuideSubsystem::IsFunctionGuideFinish());
      if (complete) FunctionUnlockManager::CheckUnlockComplete(false);
    });
  });
}

}  // namespace

void FunctionUnlockPromptUILogic::LoadResource() { need("RiseToLabel").text("ID_UnLockFunctionTip1"); }

void FunctionUnlockPromptUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  mCurrentMilitaryLevel = 0;
}

void FunctionUnlockPromptUILogic::OnUpdate(float) {
  CelebrateRank();
  if (mCurrentMilitaryLevel != GlobalDatas::Datas().Militaryrank()) UpdatePrompt();
}

void FunctionUnlockPromptUILogic::UpdatePrompt() {
  mCurrentMilitaryLevel = GlobalDatas::Datas().Militaryrank();
  const auto next = FunctionUnlockManager::GetFunctionPrompt(std::int32_t(mCurrentMilitaryLevel));
  UpdateActive("UnlockInfoParent", !next.empty());
  if (next.empty()) return;
  const StdFunctionOpen& row = *next.front();
  UpdateTexture("UnlockMilitaryIcon", GamePathHelper::GetMilitaryIcon(UICommonUtil::GetMilitaryRankIcon(row.level)));
  UpdateLabel("UnlockMilitaryLabel", Format("lv.{0}", row.level));
  UpdateLabel("UnlockLabel", Format(L("ID_UnLockFunctionTip2"), L(Format("ID_SourceName_{0}", row.ID))));
}
