#include "match/pve/PVEUILogic.h"

#include "core/state/ArenaMatch.h"
#include "resources/GamePathHelper.h"
#include "state/activities/double/DoubleRewards.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/rows_battle.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

void PVEUILogic::LoadResource() {
  ClosesWith("BackButton", &PVEUILogic::OnClickCloseButton);
  need("HelpBtn").click(this, &PVEUILogic::OnShowPveDesc);
  need("Drops", mRewards);
  need("FightReadobj").click(this, &PVEUILogic::OnPveBuyRead);
  mFight = AddSubUI<FightBar>("Bottom");
  mFight->Allows = [this] {
    const std::string why = PVEDataManager::Ins().WhyClosed(mPveModeid);
    if (!why.empty()) UIHelper::ShowToast({why});
    return why.empty();
  };
  pveBSUI = AddSubUI<PVEBattleSellUILogic>("FightReady");
  mDifficulties.Init(Find<engine::Node>("Difficulties"));
  mDifficulties.OnClickTabCallBack = {this, &PVEUILogic::OnSelectDiff};
  mDifficulties.LoadNames({{"ID_Diff_Easy"}, {"ID_Diff_Normal"}, {"ID_Diff_Difficult"}});
}

void PVEUILogic::ShowUI(const Param& param) {
  if (param) {
    mPveModeid = DataAs<std::uint32_t>(param);
    // Selects the difficulty of the last battle if it was in this mode.
    const bool again = std::uint32_t(ArenaMatch::Ins().MatchMode) == mPveModeid;
    mCurDiffType = again ? std::clamp(PVEDataManager::Ins().Pve_difficultLevel, 1, 3) : 1;
  }
  Listen(PVEDataManager::Ins().OnChange, &PVEUILogic::ReloadDatas);
  Listen(DoubleRewards::Ins().OnReceiveDoubleRewardCallBack, &PVEUILogic::ShowCurPVEFightReadyInfo);
  Screen::ShowUI(param);
  mFight->ShowUI({});
  mDifficulties.OnClickTabByIndex(mCurDiffType - 1);
}
void PVEUILogic::HideUI() {
  PopAllUI();
  mFight->HideUI();
  Screen::HideUI();
}

void PVEUILogic::OnSelectDiff(std::shared_ptr<CommonTabData> tab) {
  mCurDiffType = tab->TabIndex + 1;
  ReloadDatas();
}

void PVEUILogic::ReloadDatas() {
  mFight->Offer(mPveModeid, mCurDiffType);
  ShowCurPVEFightReadyInfo();
  const PVEDataManager& pve = PVEDataManager::Ins();
  mFight->Wait(pve.WhyClosed(mPveModeid));
  UpdateLabel("UI_HaveTimesLabel", std::to_string(pve.GetPveSurplusTimes(mPveModeid)));
  const auto* mode = GetMetaData<StdPveMode>(mPveModeid);
  if (!mode) return;
  UpdateLabel("UI_BattleTitleLabel", L(mode->name));
  UpdateLabel("UI_BaLaLabel", L(mode->desc));
  UpdateTexture("UI_MapTexture", GamePathHelper::GetPveBgTexturePath(mode->sbg));
  UpdateSprite("DiffIconSprite", PVEDataManager::DifficultySign(mCurDiffType));
  mRewards->Show(*mode, mCurDiffType);
}

// The card that the player has bought for the next mission, and below it those that count in this one alone.
void PVEUILogic::ShowCurPVEFightReadyInfo() {
  const StdmobilizationPve* held = PVEBattleSellUILogic::Held();
  UpdateNormalSprite(Find<engine::Button>("FightReadobj"), held ? "tab.on" : "button.quiet");
  UpdateLabel("FLabel", PVEBattleSellUILogic::NameOfHeld());
  UpdateTexture("mFRiconTexture", GamePathHelper::GetIconPath(held ? held->icon : "crate"));
  const std::string further = PVEBattleSellUILogic::Further(EMatchMode(mPveModeid), mCurDiffType);
  UpdateActive("FreadinfoLabel", !further.empty());
  UpdateLabel("FreadinfoLabel", further);
}
void PVEUILogic::OnPveBuyRead() { PushUIBase(pveBSUI); }

void PVEUILogic::OnShowPveDesc() {
  const auto* mode = GetMetaData<StdPveMode>(mPveModeid);
  if (mode) UIHelper::ShowRuleDes({.Title = L("ID_Help"), .Rule = L(mode->RewardDesc)});
}

void PVEUILogic::OnClickCloseButton() {
  mFight->Forget();
  UISubsystem::CloseUI(this);
}
