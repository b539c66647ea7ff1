/*
 * Runs the start screen of a melee around one mode number. LoadResource binds the widgets, the
 * three tab panels and the fight bar, so it has to come before the other methods, which use them
 * unchecked. ShowUI takes the mode and selects a tab, which pushes its panel through
 * ClickTabCallBack. ReloadDatas refills the texts, the drops and the bar whenever PVEDataManager
 * reports a change.
 */
#include "match/melee/MeleeFightUILogic.h"

#include "match/melee/MeleeRankPanels.h"
#include "resources/GamePathHelper.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/rewards/PveDrops.h"

#include <algorithm>

void MeleeFightUILogic::LoadResource() {
  ClosesWith("BackButton", &MeleeFightUILogic::OnClickCloseButton);
  need("HelpBtn").click(this, &MeleeFightUILogic::OnClickHelpButton);
  need("VehicleLimitGrid", mLimitVehicleItems);
  need("RewardScrollView", mDrops);
  mPanels = {AddSubUI<MeleeFightRankDetailUILogic>("RankDetailPanel"),
             AddSubUI<MeleeFightRankRewardRewardUILogic>("RankRewardPanel"),
             AddSubUI<MeleeFightJoinRewardUILogic>("JoinRewardPanel")};
  mFight = AddSubUI<FightBar>("Bottom");
  InitTab();
}

void MeleeFightUILogic::InitTab() {
  mRankTabUILogic.Init(Find<engine::Node>("RankTitleTab"));
  mRankTabUILogic.OnClickTabCallBack = {this, &MeleeFightUILogic::ClickTabCallBack};
  mRankTabUILogic.LoadNames({{"ID_MeleeFightRankTab_0"}, {"ID_MeleeFightRankTab_1"}, {"ID_MeleeFightRankTab_2"}});
}

void MeleeFightUILogic::ShowUI(const Param& param) {
  // Shown without a parameter, the screen keeps the mode it had.
  if (param) mPveModeid = DataAs<std::uint32_t>(param);
  Listen(PVEDataManager::Ins().OnChange, &MeleeFightUILogic::ReloadDatas);
  Screen::ShowUI(param);
  mFight->ShowUI({});
  // Selecting the tab by code is what brings up its panel; mTab preserves the choice while the
  // screen is covered.
  mRankTabUILogic.OnClickTabByIndex(IsCovered() ? mTab : 0);  // the player may have bought fuel
}

void MeleeFightUILogic::HideUI() {
  PopAllUI();
  mFight->HideUI();
  Screen::HideUI();
}

void MeleeFightUILogic::ReloadDatas() {
  UpdateLabel("UI_HaveTimesLabel", std::to_string(PVEDataManager::Ins().GetPveSurplusTimes(mPveModeid)));
  SetVehicleLimitDes();
  mFight->Offer(mPveModeid);
  const auto* mode = GetMetaData<StdPveMode>(mPveModeid);
  // The remaining times, the vehicle limits and the bar need no table row, so they are already up
  // to date here; without one, the title, picture and drops stay as they were.
  if (!mode) return;
  UpdateLabel("UI_BattleTitleLabel", L(mode->name));
  UpdateLabel("UI_BaLaLabel", L(mode->desc));
  UpdateTexture("UI_MapTexture", GamePathHelper::GetPveBgTexturePath(mode->sbg));
  mDrops->RefreshRewardItemInfo(PveDrops(mode->Difficulty1Drop));
}

void MeleeFightUILogic::ClickTabCallBack(std::shared_ptr<CommonTabData> tab) {
  mTab = tab->TabIndex;
  // Removes the panel of the former tab first; otherwise the panels would pile up.
  PopAllUI();
  PushUIBase(mPanels[std::size_t(mTab)]);
}

void MeleeFightUILogic::SetVehicleLimitDes() {
  std::vector<std::uint32_t> types = FightBar::Admitted(mPveModeid);
  // The list has to be tested before the move below, after which its content is unspecified.
  UpdateActive("Limits", !types.empty());
  mLimitVehicleItems.Show(std::move(types), &LimitVehicleItem::ReloadDatas);
}

void MeleeFightUILogic::OnClickHelpButton() {
  UIHelper::ShowRuleDes({.Title = L("ID_Help"), .Rule = L("ID_MeleeFightHelpDes")});
}

void MeleeFightUILogic::OnClickCloseButton() {
  mFight->Forget();
  UISubsystem::CloseUI(this);
}
