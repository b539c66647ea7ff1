#include "lobby/unlock/FunctionUnlockPromptUILogic.h"

#include "base/Format.h"
#include "engine/ui/arrange.h"
#include "engine/ui/label.h"
#include "lobby/ranks/MilitaryUpUILogic.h"
#include "lobby/unlock/NewFunctions.h"
#include "resources/looks/Players.h"
#include "rules/garage/VehicleWays.h"
#include "tables/rows_guide.h"
#include "tables/rows_vehicle.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/tips/TipData.h"

void FunctionUnlockPromptUILogic::LoadResource() {
  need("RiseToLabel").text("ID_UnLockFunctionTip1");
  AddWidgetPressCallback(Find<engine::Node>("UnlockInfoParent"), {this, &FunctionUnlockPromptUILogic::OnHold});
}

// The line itself has no room for the rank's name.
void FunctionUnlockPromptUILogic::OnHold(Ref<engine::Node> line, bool held) {
  if (!held) return UISubsystem::HideotherTip();
  ShowSkillTip(line, UICommonUtil::MilitaryRankPicture(mNext), UICommonUtil::GetMilitaryRankName(mNext),
               Format(L("ID_Lv"), mNext) + "\n" + mBrings);
}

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
  // The menu below takes the room of the line once nothing is left to unlock.
  if (UpdateActive("UnlockInfoParent", opens || !vehicle.empty()))
    engine::ArrangeSoon(*Find<engine::Node>("UnlockInfoParent"));
  if (!opens && vehicle.empty()) return;
  const std::string function = opens ? L(Format("ID_SourceName_{0}", functions.front()->ID)) : "";
  UpdateTexture("UnlockMilitaryIcon", UICommonUtil::MilitaryRankPicture(int(rank)));
  UpdateLabel("UnlockMilitaryLabel", Format(L("ID_Lv"), rank));
  mNext = rank;
  const std::string bringsVehicle = Format(L(gift ? "ID_UnlockBringsVehicle" : "ID_UnlockResearch"), vehicle);
  mBrings = !opens            ? bringsVehicle
            : vehicle.empty() ? Format(L("ID_UnLockFunctionTip2"), function)
                              : Format(L(gift ? "ID_UnlockBringsBoth" : "ID_UnlockResearchBoth"), vehicle, function);
  UpdateLabel("UnlockLabel", mBrings);

  // With the events' buttons beside it, a long line has no room. Without "Next:" and a verb, "Lv.6 Midge, Command room"
  // would look like the player's own rank.
  constexpr float kRoom = 330, kRest = 60;  // units; the icon, gaps and edges
  const auto fits = [this] {
    float texts = 0;
    for (const char* name : {"RiseToLabel", "UnlockMilitaryLabel", "UnlockLabel"})
      texts += Find<engine::Label>(name)->WidthInOneLine();
    return texts + kRest <= kRoom;
  };
  if (!gift && !vehicle.empty() && !fits()) UpdateLabel("UnlockLabel", bringsVehicle);
  UpdateActive("RiseToLabel", fits());
  engine::ArrangeSoon(*Find<engine::Node>("UnlockInfoParent"));
}
