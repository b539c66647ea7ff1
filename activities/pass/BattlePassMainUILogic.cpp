/*
 * Hosts the battle pass and the career pass as two sub-screens under a common title, tab bar and
 * currency display. Every switch goes through Choose, which stores the kind, swaps the sub-screen
 * and refreshes the frame around it. Since mKind outlives hiding, a return from a covering screen
 * finds the same pass.
 */
#include "activities/pass/BattlePassMainUILogic.h"

#include "protocol/PROTO_ITEMPACK.h"
#include "resources/looks/Players.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/obtain/NewVehicles.h"

using namespace PROTO_ITEMPACK;

void BattlePassMainUILogic::LoadResource() {
  ShowsNewVehicles(*this);
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  need("BattlePassButton").click(this, &BattlePassMainUILogic::GoToBattlePass);
  need("CareerBPButton").click(this, &BattlePassMainUILogic::GoToCareer);
  mBattlePassUILogic = AddSubUI<BattlePassUILogic>("BattlePassFrame");
  mCareerBpUILogic = AddSubUI<CareerBpUILogic>("CareerBattlePassFrame");
}

void BattlePassMainUILogic::ShowUI(const Param& param) {
  const bool returns = IsCovered();  // from a screen that was opened over this one
  // The parameter counts only for a fresh opening. On a return it would undo a switch of tabs that
  // the player has made since.
  if (const auto kind = param.Int(); kind && !returns) mKind = PassKind(*kind);
  Listen(BattlePassEvents::Ins().OnReceiveBPRewardUpdate, &BattlePassMainUILogic::ReloadDatas);
  // Both passes are followed, not just the chosen one, because each tab has its own red mark.
  for (const PassKind pass : {PassKind::Battle, PassKind::Career})
    Listen(BattlePassManager::Of(pass).Tasks.tasks.changed, &BattlePassMainUILogic::ReloadDatas);
  Screen::ShowUI(param);
  Choose(mKind);
}
void BattlePassMainUILogic::HideUI() {
  PopAllUI();
  Screen::HideUI();
}

void BattlePassMainUILogic::Choose(PassKind kind) {
  mKind = kind;
  PopAllUI();
  if (kind == PassKind::Career)
    PushUIBase(mCareerBpUILogic);
  else
    PushUIBase(mBattlePassUILogic);
  ReloadDatas();
}

void BattlePassMainUILogic::ReloadDatas() {
  const bool career = UICommonUtil::GetFuntionOpenData(int(FunctionType::CareerWarMakes));
  UpdateActive("Buttongroup", career);
  UpdateLabel("Title", L(mKind == PassKind::Career ? "ID_CareerBp" : "ID_BattlePass_Main_Tittle"));
  const auto tab = [this](const char* name, PassKind kind) {
    const auto button = Find<engine::Button>(name);
    // The tab of the chosen pass is disabled.
    UpdateEnabled(button, kind != mKind);
    UpdateActive(GetUIGameObject(&button->Node(), "FunctionState"), BattlePassManager::Of(kind).CheckRedBattlePass());
  };
  tab("BattlePassButton", PassKind::Battle);
  tab("CareerBPButton", PassKind::Career);
  mPlayerCurrencyUI->ShowUsual({mKind == PassKind::Career ? CurrencyType_CareerMoney : CurrencyType_BattlePass});
}
