#include "lobby/unlock/FunctionUnlockPromptUILogic.h"

#include "base/Format.h"
#include "lobby/unlock/FunctionUnlockManager.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_guide.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/looks/Players.h"

void FunctionUnlockPromptUILogic::LoadResource() { need("RiseToLabel").text("ID_UnLockFunctionTip1"); }

void FunctionUnlockPromptUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  mCurrentMilitaryLevel = 0;
}

void FunctionUnlockPromptUILogic::OnUpdate(float) {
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
