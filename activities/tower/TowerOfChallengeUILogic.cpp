/*
 * Runs the tower's main screen: a page of floors, the details of the selected one, and the buttons
 * that open panels or another screen. The selected floor and the next one to win live in
 * PVEDataManager, so handlers write the selection there first; then CreateLevelNode redraws the
 * column and ShowFloor the details. LoadResource has to come before these, as it binds the widgets
 * they fill. ShowFloor also collects the floor's rewards, which the sweep prompt takes over later.
 */
#include "activities/tower/TowerOfChallengeUILogic.h"

#include "activities/tower/TOCRankUILogic.h"
#include "activities/tower/TofCSelectVehicleUILogic.h"
#include "activities/tower/TowerPanels.h"
#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "state/activities/double/DoubleRewards.h"
#include "state/garage/items/ItemManager.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/rows_activity.h"
#include "tables/rows_battle.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <set>

// A declaration is enough here, because the class is just named as a template argument when the
// shop is opened.
class ShopMainUILogic;

namespace {

constexpr int kUp = 10, kDown = 11;  // tween groups

void Toast(const char* text) { UIHelper::ShowToast({.mDesc = L(text), .mTime = 0.75f}); }

// Of the floors that are won, only the last elite one.
bool CanFightAgain(const StdClimbingTower& floor) {
  // std::cmp_equal compares the values themselves even if one side is signed and the other isn't,
  // so a negative ID can't match by conversion.
  return floor.Elite == 1 && std::cmp_equal(PVEDataManager::Ins().LastCompletedEliteLevel, floor.ID);
}

}  // namespace

// ---- LevelNode: one floor

void LevelNode::ReloadDatas(const StdClimbingTower* floor) {
  // Stored before the early return: at an empty position mTData becomes null, and OnClickItem then
  // ignores taps.
  mTData = floor;
  SetActive(floor != nullptr);
  if (!floor) return;
  const PVEDataManager& tower = PVEDataManager::Ins();
  const bool won = tower.isComplete(floor->ID), open = TowerFloor::IsOpen(*floor), elite = floor->Elite == 1;
  const bool next = open && !won;
  UpdateLabel("NodeNameLabel", L(floor->CheckpointName));
  // The first match wins, so an elite floor never gets the captions of ordinary ones. For a won
  // ordinary floor with Moppingup 3, a GetSweepNum of 2 gives ID_CanSweep and one of 3 gives no
  // caption.
  const char* caption = elite && tower.LastCompletedEliteLevel == std::uint32_t(floor->ID) ? "ID_RepetitiveChallenges"
                        : elite                                                            ? "ID_TowerElite"
                        : next                                                             ? "ID_TowerNext"
                        : won && std::int64_t(tower.GetSweepNum(floor->ID)) < floor->Moppingup ? "ID_CanSweep"
                                                                                               : "";
  UpdateLabel("DesLabel", *caption ? L(caption) : "");
  UpdateSprite("LockSprite", won ? "star.big" : "item.lock");
  // One sprite serves as star and as lock. It is hidden only for a floor that is open but not yet
  // won, which has CurTargetIcon instead.
  UpdateActive("LockSprite", won || !open);
  UpdateActive("CurTargetIcon", next);
  UpdateSprite("mDiffSprite", elite ? "tower.elite" : "row");
  UpdateActive("Chosen", tower.mCurSelectClimbTower == std::uint32_t(floor->ID));
}

// ---- TowerOfChallengeUILogic

void TowerOfChallengeUILogic::LoadResource() {
  ClosesWith("MainCloseButton");
  need("RoleCurrencyGrid", playerCurrencyUI_, this);
  // The nodes are named from NodeItem1 on, while the array counts from 0.
  for (int i = 0; i < kFloorsOfPage; ++i) {
    auto& node = listLevelNode_[std::size_t(i)];
    need(Format("NodeItem{0}", i + 1), node);
    node->onClickLevelNode = {this, &TowerOfChallengeUILogic::OnSelectLevelNode};
  }
  need("NextSprite").click(this, &TowerOfChallengeUILogic::OnClickNext);
  need("PreSprite").click(this, &TowerOfChallengeUILogic::OnClickPre);
  need("ItemGrid", items_);
  need("EnemyGrid", enemies_);
  need("Recommended", recommends_);
  need("BattleInfoButton").click(this, &TowerOfChallengeUILogic::OnClickBattleInfoUI);
  need("HelpBtn").click(this, &TowerOfChallengeUILogic::onClickStoryUI);
  need("RankButton").click(this, &TowerOfChallengeUILogic::OnClickRankUI);
  need("ShopButton").click(this, &TowerOfChallengeUILogic::OnClickShopUI);
  need("FightReadobj").click(this, &TowerOfChallengeUILogic::OnPveBuyRead);
  need("StartBattleButton", start_).click(this, &TowerOfChallengeUILogic::OnEnterSelectVehicle);
  need("SweepButton", sweep_).click(this, &TowerOfChallengeUILogic::OnClickSweepBtn);
  // The panels are created once here, and the button handlers push them when needed.
  infoUI_ = AddSubUI<TowerOfChallengeInfoUILogic>("FightBackGround");
  storyUI_ = AddSubUI<TOCStoryUILogic>("FightStory");
  sweepPromptUILogic_ = AddSubUI<TowerOfSweepPromptUILogic>("SweepRewardFrame");
  selectVehicleUI_ = AddSubUI<TofCSelectVehicleUILogic>("FightVehicleObj");
  tocRankUI_ = AddSubUI<TOCRankUILogic>("FightRank");
  pveBSUI_ = AddSubUI<PVEBattleSellUILogic>("FightReady");
  pveBSUI_->Sells(EMatchMode::EMatchModeClimbingTower);
}

void TowerOfChallengeUILogic::ShowUI(const Param& param) {
  // A sweep's result refreshes the whole screen, whereas the double reward callback touches only
  // the card for the battle.
  Listen(PVEDataManager::Ins().OnReceiveSweepResult, &TowerOfChallengeUILogic::ReloadDatas);
  Listen(DoubleRewards::Ins().OnReceiveDoubleRewardCallBack, &TowerOfChallengeUILogic::ShowCurPVEFightReadyInfo);
  if (!IsCovered()) GetCurFightLevleID();  // back from the shop, the player still looks at the same floor
  Screen::ShowUI(param);
}
void TowerOfChallengeUILogic::HideUI() {
  if (!IsCovered()) PopAllUI();  // otherwise they return to the window from which an item led them away
  Screen::HideUI();
}

// The selected floor stays selected, unless it has just been won.
void TowerOfChallengeUILogic::ReloadDatas() {
  using namespace PROTO_ITEMPACK;
  playerCurrencyUI_->ShowUsual({SweepCoupon, CurrencyType_ClimbTower});
  const std::uint32_t next = PVEDataManager::Ins().mCurFightClimbTower;
  // Once the floor to fight has been won, the selection moves on to the first one that isn't. With
  // IsAllCleanUp there is nothing to move on to, so the search is skipped. This has to precede the
  // drawing below, which reads both the page and the selection.
  if (PVEDataManager::Ins().isComplete(next) && !PVEDataManager::Ins().IsAllCleanUp) GetCurFightLevleID();
  CreateLevelNode();
  ShowFloor();
  ShowCurPVEFightReadyInfo();
}

// Selects the first floor that isn't won. If all are, the floor on which the player fought last stays selected.
void TowerOfChallengeUILogic::GetCurFightLevleID() {
  PVEDataManager& tower = PVEDataManager::Ins();
  // Without rows there is no floor to select, and rows_.back() below would be undefined.
  if (rows_.empty()) return;
  const auto next = std::ranges::find_if(rows_, [&](const auto* floor) { return !tower.isComplete(floor->ID); });
  // Both values are set together, so the selection starts out on the floor to win next.
  if (next != rows_.end())
    tower.mCurSelectClimbTower = tower.mCurFightClimbTower = std::uint32_t((*next)->ID);
  else if (!TowerFloor::Selected())
    tower.mCurSelectClimbTower = tower.mCurFightClimbTower = std::uint32_t(rows_.back()->ID);
  // Relies on IDs that count up from 1 without gaps, in the order of rows_: IDs 1 to 5 give page
  // 0, and ID 6 gives page 1.
  curPageIndex_ = (int(tower.mCurSelectClimbTower) - 1) / kFloorsOfPage;
}

// ---- the list of floors

void TowerOfChallengeUILogic::TurnPage(int by) {
  // Rounds up so that a partly filled page counts too: 12 floors give (12 + 4) / 5 = 3 pages.
  const int pages = (int(rows_.size()) + kFloorsOfPage - 1) / kFloorsOfPage, page = curPageIndex_ + by;
  // A turn beyond either end changes nothing, so curPageIndex_ stays within the pages.
  if (page < 0 || page >= pages) return;
  curPageIndex_ = page;
  // The next floor to win is selected with its page, unless the player has selected another one there.
  PVEDataManager& tower = PVEDataManager::Ins();
  // The test for 0 is needed because integer division rounds toward zero: (0 - 1) / 5 is 0, so an
  // unset floor would count as part of the first page.
  const auto isHere = [page](std::uint32_t floor) { return floor > 0 && (int(floor) - 1) / kFloorsOfPage == page; };
  if (isHere(tower.mCurFightClimbTower) && !isHere(tower.mCurSelectClimbTower)) {
    tower.mCurSelectClimbTower = tower.mCurFightClimbTower;
    ShowFloor();
  }
  // Comes after the selection may have changed, since each node compares its floor with it for the
  // Chosen mark.
  CreateLevelNode();
  UICommonUtil::PlayTweenByTarget(Find<engine::Node>("NodeTween"), by > 0 ? kUp : kDown);
}

void TowerOfChallengeUILogic::CreateLevelNode() {
  const auto first = std::size_t(curPageIndex_ * kFloorsOfPage);
  // Positions after the last floor get null and hide themselves. With 12 floors, the third page
  // starts at index 10, so two nodes are filled and three are hidden.
  for (std::size_t i = 0; i < listLevelNode_.size(); ++i)
    listLevelNode_[i]->ReloadDatas(first + i < rows_.size() ? rows_[first + i] : nullptr);
  const std::size_t pages = (rows_.size() + kFloorsOfPage - 1) / kFloorsOfPage;
  UpdateLabel("PageLabel", Format("{0}/{1}", curPageIndex_ + 1, pages));
  UpdateEnabled(Find<engine::Button>("PreSprite"), curPageIndex_ > 0);
  UpdateEnabled(Find<engine::Button>("NextSprite"), std::size_t(curPageIndex_) + 1 < pages);
}

void TowerOfChallengeUILogic::OnSelectLevelNode(const StdClimbingTower& floor) {
  // The selection is written first, because both calls below read it back from the manager. The
  // column is redrawn as a whole to move the mark from the old node to the new one.
  PVEDataManager::Ins().mCurSelectClimbTower = std::uint32_t(floor.ID);
  CreateLevelNode();
  ShowFloor();
}

// ---- the selected floor

void TowerOfChallengeUILogic::ShowFloor() {
  const StdClimbingTower* floor = TowerFloor::Selected();
  // With no floor selected, the details keep their former contents.
  if (!floor) return;
  UpdateLabel("LevelNameLabel", L(floor->CheckpointName));
  UpdateLabel("TaskTipsLabel", L(floor->BattleDescribe));
  UpdateTexture("NodeBattleIconTexture", TowerFloor::Picture(floor->FigureCaptions));
  CreatLevelNodeReward(*floor);
  enemies_.Show(TowerFloor::Enemies(*floor), &TOCInfoVehicle::ReloadDatas);
  recommends_->ReloadDatas(floor);
  for (const char* of : {"RankButton", "EliteLight"}) UpdateActive(of, floor->Elite == 1);
  SetStartButtonState(*floor);
  UpdateBattleTimes();
}

// Before the first victory the list comes from FirstChoiceDorp, afterwards from
// ThroughTheGateDorp. The caption follows the same distinction, with separate texts for fighting
// an elite floor again and for sweeping an ordinary one.
void TowerOfChallengeUILogic::CreatLevelNodeReward(const StdClimbingTower& floor) {
  const bool won = PVEDataManager::Ins().isComplete(floor.ID), elite = floor.Elite == 1;
  UpdateLabel("UI_RewardLabel", L(!won    ? "ID_StdClimbingTowe_victory_award"
                                  : elite ? "ID_Tower_AgainReward"
                                          : "ID_SweepReward"));
  itemdataList_.clear();
  UIHelper::SetItemDataListByStdDrop(int(won ? floor.ThroughTheGateDorp : floor.FirstChoiceDorp), itemdataList_, true);
  // Other publishers' tables list an item several times, with the counts of which one is drawn. Only elite floors
  // promise the first one.
  std::set<std::uint32_t> listed, drawn;
  // For the counts A 10, B 1, A 20, one A and one B remain, and A is noted in `drawn`.
  std::erase_if(itemdataList_, [&](const auto& item) {
    const bool again = !listed.insert(item->ItemStdID()).second;
    if (again) drawn.insert(item->ItemStdID());
    return again;
  });
  // A count of 0 means that the amount isn't certain, and the cell below then shows none. In the
  // example, A loses its 10 on an ordinary floor but keeps it on an elite one. The sweep prompt
  // receives the same objects, hence the same zeros.
  for (const auto& item : itemdataList_)
    if (!elite && drawn.contains(item->ItemStdID())) item->mItem.Num = 0;
  items_.Show(itemdataList_, [](PublicItemUI& cell, const std::shared_ptr<ItemData>& item) {
    cell.Init(item, item->mItem.Num ? PublicItemUI::kPlainCount : PublicItemUI::kNoCount);
  });
}

// Ordinary floors are won once, then they can be swept. An elite floor can be fought again while it is the last one
// that was won.
void TowerOfChallengeUILogic::SetStartButtonState(const StdClimbingTower& floor) {
  const bool won = PVEDataManager::Ins().isComplete(floor.ID), elite = floor.Elite == 1;
  const bool isOver = won && !CanFightAgain(floor);
  UpdateEnabled(sweep_, won && !elite);
  // The color and the ability to tap are decided separately. An elite floor that was won before
  // the last elite one has a quiet but enabled button, so the tap reaches OnEnterSelectVehicle and
  // its toast.
  const bool golden = TowerFloor::IsOpen(floor) && !isOver;
  UpdateNormalSprite(start_, golden ? "button.main" : "button.quiet");
  UpdateColor(Find<engine::Label>("StartLabel"), UICommonUtil::Ink(golden ? "onmain" : "text"));
  UpdateEnabled(start_, TowerFloor::IsOpen(floor) && (elite || !won));  // a tap explains about elite floors
}

void TowerOfChallengeUILogic::UpdateBattleTimes() {
  const PVEDataManager& tower = PVEDataManager::Ins();
  // The text, argument 2, is placed before the counts: 2 and 5 are shown as the text followed by
  // "2/5".
  UpdateLabel("CurBattleTimesLabel", Format("{2}{0}/{1}", tower.ClimbTowerUseCount, tower.ClimbTowerMaxCount,
                                            L("ID_StdClimbingTowe_Offensive_restrictions")));
  const StdClimbingTower* floor = TowerFloor::Selected();
  // Hidden for elite floors, which can't be swept, and also when no floor is selected; so it has
  // to run before the return below.
  UpdateActive("SweepTimesLabel", floor && floor->Elite != 1);
  if (!floor) return;
  UpdateLabel("SweepTimesLabel", Format(L("ID_SweepTimes"), tower.GetSweepNum(floor->ID), floor->Moppingup));
}

// The card that the player takes into battle.
void TowerOfChallengeUILogic::ShowCurPVEFightReadyInfo() {
  constexpr EMatchMode kTower = EMatchMode::EMatchModeClimbingTower;
  // Null when no card is held; the button then looks quiet and shows the crate icon.
  const StdmobilizationPve* held = PVEBattleSellUILogic::Held(kTower);
  UpdateNormalSprite(Find<engine::Button>("FightReadobj"), held ? "tab.on" : "button.quiet");
  UpdateLabel("FLabel", PVEBattleSellUILogic::NameOfHeld(kTower));
  UpdateTexture("mFRiconTexture", GamePathHelper::GetIconPath(held ? held->icon : "crate"));
  const std::string further = PVEBattleSellUILogic::Further(kTower);
  UpdateActive("FreadinfoLabel", !further.empty());
  UpdateLabel("FreadinfoLabel", further);
}

// ---- buttons

void TowerOfChallengeUILogic::OnClickBattleInfoUI() {
  // The panel describes the selected floor, so without one it isn't opened. The story needs no
  // such check, as it doesn't depend on a floor.
  if (TowerFloor::Selected()) PushUIBase(infoUI_);
}
void TowerOfChallengeUILogic::OnClickRankUI() {
  if (TowerFloor::Selected()) PushUIBase(tocRankUI_);
}
void TowerOfChallengeUILogic::onClickStoryUI() { PushUIBase(storyUI_); }
void TowerOfChallengeUILogic::OnClickShopUI() {
  UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, EShopShowType::ClimbTowerUI);
}
void TowerOfChallengeUILogic::OnPveBuyRead() { PushUIBase(pveBSUI_); }

void TowerOfChallengeUILogic::OnEnterSelectVehicle() {
  const StdClimbingTower* floor = TowerFloor::Selected();
  if (!floor) return;
  // Checked before the number of battles: on an elite floor that can't be repeated, the player
  // reads that reason even when no battles are left.
  if (floor->Elite == 1 && PVEDataManager::Ins().isComplete(floor->ID) && !CanFightAgain(*floor))
    return Toast("ID_Mopping");
  if (PVEDataManager::Ins().IsSpent(std::uint32_t(EMatchMode::EMatchModeClimbingTower)))
    return Toast("ID_BattleCount_NotEnough");
  PushUIBase(selectVehicleUI_);
}

void TowerOfChallengeUILogic::OnClickSweepBtn() {
  // The prompt gets its own copy of the list before it opens, because its ReloadDatas draws from
  // that copy. The button is enabled only on won ordinary floors, so these are the rewards for
  // repeating the floor.
  sweepPromptUILogic_->InitSweepReward(itemdataList_);
  PushUIBase(sweepPromptUILogic_);
}
