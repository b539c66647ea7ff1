/*
 * Runs the start screen of a mission from a mode number and a difficulty. ShowUI settles both,
 * then selects the difficulty's tab, which leads through OnSelectDiff to ReloadDatas and so fills
 * the page. ReloadDatas passes the choice to the fight bar and updates texts, rewards and the
 * bought card; changes in PVEDataManager take the same path. The bar asks back through Allows
 * whether a battle may begin.
 */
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
  need("Drops", rewards_);
  need("FightReadobj").click(this, &PVEUILogic::OnPveBuyRead);
  fight_ = AddSubUI<FightBar>("Bottom");
  // An empty reason from WhyClosed means that the mode is open. The check is made when the bar
  // asks, so it also covers a mode that has closed since the page was filled.
  fight_->Allows = [this] {
    const std::string why = PVEDataManager::Ins().WhyClosed(pveModeid_);
    if (!why.empty()) UIHelper::ShowToast({why});
    return why.empty();
  };
  pveBSUI_ = AddSubUI<PVEBattleSellUILogic>("FightReady");
  difficulties_.Init(Find<engine::Node>("Difficulties"));
  difficulties_.OnClickTabCallBack = {this, &PVEUILogic::OnSelectDiff};
  difficulties_.LoadNames({{"ID_Diff_Easy"}, {"ID_Diff_Normal"}, {"ID_Diff_Difficult"}});
}

void PVEUILogic::ShowUI(const Param& param) {
  // Without a parameter both the mode and the chosen difficulty are kept.
  if (param) {
    pveModeid_ = DataAs<std::uint32_t>(param);
    // Selects the difficulty of the last battle if it was in this mode.
    const bool again = std::uint32_t(ArenaMatch::Ins().MatchMode) == pveModeid_;
    // The clamp keeps the value within the three tabs: a stored 0 becomes 1, a 5 becomes 3.
    curDiffType_ = again ? std::clamp(PVEDataManager::Ins().Pve_difficultLevel, 1, 3) : 1;
  }
  Listen(PVEDataManager::Ins().OnChange, &PVEUILogic::ReloadDatas);
  // Refreshes the card's part alone, as the rest of the page doesn't depend on it.
  Listen(DoubleRewards::Ins().OnReceiveDoubleRewardCallBack, &PVEUILogic::ShowCurPVEFightReadyInfo);
  Screen::ShowUI(param);
  fight_->ShowUI({});
  // Tabs count from 0 and difficulties from 1, so difficulty 3 is tab 2; OnSelectDiff adds the 1
  // again.
  difficulties_.OnClickTabByIndex(curDiffType_ - 1);
}
void PVEUILogic::HideUI() {
  PopAllUI();
  fight_->HideUI();
  Screen::HideUI();
}

void PVEUILogic::OnSelectDiff(std::shared_ptr<CommonTabData> tab) {
  curDiffType_ = tab->TabIndex + 1;
  ReloadDatas();
}

void PVEUILogic::ReloadDatas() {
  // The bar has to learn of a new difficulty here, since OnSelectDiff itself only stores it.
  fight_->Offer(pveModeid_, curDiffType_);
  ShowCurPVEFightReadyInfo();
  const PVEDataManager& pve = PVEDataManager::Ins();
  fight_->Wait(pve.WhyClosed(pveModeid_));
  UpdateLabel("UI_HaveTimesLabel", std::to_string(pve.GetPveSurplusTimes(pveModeid_)));
  const auto* mode = GetMetaData<StdPveMode>(pveModeid_);
  // The bar, the card and the remaining times are already updated; without a row the rest stays as
  // it was.
  if (!mode) return;
  UpdateLabel("UI_BattleTitleLabel", L(mode->name));
  UpdateLabel("UI_BaLaLabel", L(mode->desc));
  UpdateTexture("UI_MapTexture", GamePathHelper::GetPveBgTexturePath(mode->sbg));
  UpdateSprite("DiffIconSprite", PVEDataManager::DifficultySign(curDiffType_));
  rewards_->Show(*mode, curDiffType_);
}

// The card that the player has bought for the next mission, and below it those that count in this one alone.
void PVEUILogic::ShowCurPVEFightReadyInfo() {
  // Null when no card is held: the button then turns quiet and the crate stands in for the card's
  // icon.
  const StdmobilizationPve* held = PVEBattleSellUILogic::Held();
  UpdateNormalSprite(Find<engine::Button>("FightReadobj"), held ? "tab.on" : "button.quiet");
  UpdateLabel("FLabel", PVEBattleSellUILogic::NameOfHeld());
  UpdateTexture("mFRiconTexture", GamePathHelper::GetIconPath(held ? held->icon : "crate"));
  const std::string further = PVEBattleSellUILogic::Further(EMatchMode(pveModeid_), curDiffType_);
  // The label is hidden when there is nothing further to name, rather than left as an empty line.
  UpdateActive("FreadinfoLabel", !further.empty());
  UpdateLabel("FreadinfoLabel", further);
}
void PVEUILogic::OnPveBuyRead() { PushUIBase(pveBSUI_); }

void PVEUILogic::OnShowPveDesc() {
  const auto* mode = GetMetaData<StdPveMode>(pveModeid_);
  if (mode) UIHelper::ShowRuleDes({.Title = L("ID_Help"), .Rule = L(mode->RewardDesc)});
}

void PVEUILogic::OnClickCloseButton() {
  // Forget belongs to leaving by the back button; HideUI only hides the bar.
  fight_->Forget();
  UISubsystem::CloseUI(this);
}
