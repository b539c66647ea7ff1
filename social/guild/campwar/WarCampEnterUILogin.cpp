/*
 * Frames the camp war: of its two panels it shows the one to join or the one for members,
 * depending on the player's camp, and it pushes the dialogs over them. Changes reach it in two
 * ways. OnCamps hears from the data that a member has lost their camp to a new war, and
 * EverySecond sees by the clock that a war has ended. The joining panel itself calls
 * ShowCamp(true) in the middle of its animation, so the panels change while the emblem is still on
 * its way.
 */
#include "social/guild/campwar/WarCampEnterUILogin.h"

#include "social/guild/campwar/CampDialogs.h"
#include "social/guild/campwar/WarCampJoinUILogic.h"
#include "social/guild/campwar/WarCampMainUILogic.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/social/guild/campwar/CampDatas.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/toast/CloseEnded.h"

#include <utility>

void WarCampEnterUILogin::LoadResource() {
  ClosesWith("MainCloseButton", &WarCampEnterUILogin::OnClickCloseButton);
  mJoin = AddSubUI<WarCampJoinUILogic>("SubJoinUI");
  mMain = AddSubUI<WarCampMainUILogic>("SubMainUI");
  mDonate = AddSubUI<WarCampUI::DonateDialogUILogic>("DonateDialog");
  mBuy = AddSubUI<WarCampUI::BuyDialogUILogic>("BuyItemsDialog");
  mRewards = AddSubUI<CampRewardUILogic>("RewardSub");
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
}

void WarCampEnterUILogin::ShowUI(const Param& param) {
  using namespace PROTO_ITEMPACK;
  for (const FunctionType function : {FunctionType::Camp1, FunctionType::Camp2})
    FunctionUnlockManager::OpenFunction(function);
  Listen(CampDatas::Ins().changed, &WarCampEnterUILogin::OnCamps);
  // On the way back from a screen that covered this one mRuns is kept, so EverySecond still
  // notices a war that ended meanwhile. A fresh opening starts from false, so a war that was over
  // before isn't taken for one that has just ended.
  if (!IsCovered()) mRuns = false;
  Screen::ShowUI(param);
  mPlayerCurrencyUI->ShowUsual({CurrencyType_CampManeuver});
  UpdateLabel("PageTitle", L("ID_Camp"));
  ShowCamp(false);
}
void WarCampEnterUILogin::HideUI() {
  if (!IsCovered()) PopAllUI();  // otherwise they return to what they were buying
  // Needed even if the joining panel is hidden already, because the emblem flies after the panels
  // have changed. It also makes the animation's delayed steps do nothing.
  mJoin->EndFlight();
  for (const Ref<UIBase>& panel : {Ref<UIBase>(mJoin), Ref<UIBase>(mMain)})
    if (panel && panel->IsVisible()) panel->HideUI();
  Screen::HideUI();
}

// When a new war begins, all players have to join a camp again. Until then there is none to join.
void WarCampEnterUILogin::OnCamps() {
  // Only a player who sees the members' panel but no longer has a camp is concerned; all other
  // changes are left to the panels.
  if (CampDatas::Ins().mSelfCampID != 0 || !mMain->IsVisible()) return;
  if (CampDatas::PhaseNow() == CampDatas::Phase::Running)
    ShowCamp(false);
  else
    CloseEnded(this);
}

// Nobody can join a war that has ended meanwhile, or help their camp.
void WarCampEnterUILogin::EverySecond() {
  const bool runs = CampDatas::PhaseNow() == CampDatas::Phase::Running;
  // Goes on only in the one second when the war stops: mRuns was true and runs is false. The first
  // call after a fresh opening merely stores the state.
  if (!std::exchange(mRuns, runs) || runs) return;
  // Closes the dialog alone. Members stay on their panel and can see the result.
  if (!CampDatas::Ins().CanRaise() && (mBuy->IsVisible() || mDonate->IsVisible())) PopUIBase();
  if (CampDatas::Ins().mSelfCampID != 0 || !mJoin->IsVisible()) return;
  OnClickCloseButton();
  UIHelper::ShowToast({L("ID_Camp_EndErrorTip")});
}

void WarCampEnterUILogin::ShowCamp(bool isPlay) {
  const bool joined = CampDatas::IsCamp(CampDatas::Ins().mSelfCampID);
  const Ref<UIBase> due = joined ? Ref<UIBase>(mMain) : Ref<UIBase>(mJoin),
                    other = joined ? Ref<UIBase>(mJoin) : Ref<UIBase>(mMain);
  // Hiding the joining panel here must not end its flight, which is why its HideUI calls EndFlight
  // only while the light still runs.
  if (other->IsVisible()) other->HideUI();
  due->ShowUI(isPlay);
}

void WarCampEnterUILogin::ShowBuyDialog() { PushUIBase(mBuy); }
void WarCampEnterUILogin::ShowDonateDialog() { PushUIBase(mDonate); }
void WarCampEnterUILogin::ShowRewardUI() { PushUIBase(mRewards); }

void WarCampEnterUILogin::OnClickCloseButton() { UISubsystem::CloseUI(this); }
