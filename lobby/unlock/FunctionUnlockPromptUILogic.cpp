#include "lobby/unlock/FunctionUnlockPromptUILogic.h"

#include "base/Format.h"
#include "lobby/ranks/MilitaryUpUILogic.h"
#include "lobby/unlock/NewFunctions.h"
#include "resources/looks/Players.h"
#include "rules/garage/VehicleWays.h"
#include "tables/rows_guide.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"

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
  const auto functions = FunctionUnlockManager::GetFunctionPrompt(std::int32_t(mCurrentMilitaryLevel));
  // Most ranks unlock a vehicle, and some a function as well.
  std::uint32_t rank = functions.empty() ? mCurrentMilitaryLevel + 1 : std::uint32_t(functions.front()->level);
  std::string vehicle;
  bool gift = false;
  for (std::uint32_t earlier = mCurrentMilitaryLevel + 1; earlier <= rank && vehicle.empty(); ++earlier)
    if (const auto all = MilitaryVehicle(earlier); !all.empty()) {
      vehicle = LParsed(all.front()->name);
      gift = ComesWithRank(*all.front());
      rank = earlier;
    }
  const bool opens = !functions.empty() && std::uint32_t(functions.front()->level) == rank;
  UpdateActive("UnlockInfoParent", opens || !vehicle.empty());
  if (!opens && vehicle.empty()) return;
  const std::string function = opens ? L(Format("ID_SourceName_{0}", functions.front()->ID)) : "";
  UpdateTexture("UnlockMilitaryIcon", UICommonUtil::MilitaryRankPicture(int(rank)));
  UpdateLabel("UnlockMilitaryLabel", Format(L("ID_Lv"), rank));
  UpdateLabel("UnlockLabel",
              !opens            ? Format(L(gift ? "ID_UnlockBringsVehicle" : "ID_UnlockResearch"), vehicle)
              : vehicle.empty() ? Format(L("ID_UnLockFunctionTip2"), function)
                                : Format(L(gift ? "ID_UnlockBringsBoth" : "ID_UnlockResearchBoth"), vehicle, function));
}
