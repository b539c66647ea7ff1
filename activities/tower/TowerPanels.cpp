/*
 * Implements three panels that open over the tower's screen: a floor's details, the story, and the
 * confirmation of a sweep. The details and the sweep ask TowerFloor::Selected for the floor each
 * time, so they follow the current selection. The sweep prompt gets its rewards beforehand through
 * InitSweepReward, while the story keeps only the number of its open chapter.
 */
#include "activities/tower/TowerPanels.h"

#include "base/Format.h"
#include "state/garage/items/ItemManager.h"
#include "state/match/MatchRequests.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/rows_activity.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

// ---- the floor

void TowerOfChallengeInfoUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("BIEnemyGrid", vehicles_);
  need("BIRecommended", recommends_);
}

void TowerOfChallengeInfoUILogic::ReloadDatas() {
  const StdClimbingTower* floor = TowerFloor::Selected();
  if (!floor) return;
  UpdateLabel("BattleNameLabel", L(floor->CheckpointName));
  UpdateLabel("BattleDesLabel", L(floor->describe));
  UpdateLabel("TaskTipsLabel", L(floor->BattleDescribe));
  UpdateTexture("BattleIconTexture", TowerFloor::Picture(floor->FigureCaptions));
  vehicles_.Show(TowerFloor::Enemies(*floor), &TOCInfoVehicle::ReloadDatas);
  recommends_->ReloadDatas(floor);
}

// ---- the story

void TOCStoryUILogic::LoadResource() {
  ClosesWith("CloseSprite");
  // Buttons and stories count from 1, the array from 0. The handler captures `i` by value, since
  // the loop variable is gone by the time of a tap.
  for (int i = 1; i <= int(buttonList_.size()); ++i)
    need(Format("StoryButton{0}", i), buttonList_[std::size_t(i - 1)])
        .click({*this, [this, i](const Ref<engine::Node>&) { Select(i); }});
}

void TOCStoryUILogic::ShowUI(const Param& param) {
  // Reset before the base class shows the panel, so it opens with the first story whichever was
  // read last.
  indexID_ = 1;
  Screen::ShowUI(param);
}
void TOCStoryUILogic::Select(int story) {
  indexID_ = story;
  ReloadDatas();
}

void TOCStoryUILogic::ReloadDatas() {
  for (int i = 1; i <= int(buttonList_.size()); ++i) {
    // The button's number is also the ID of its story; a button without a row gets an empty label.
    const auto* row = GetMetaData<StdClimbingTowerTheStory>(i);
    const Ref<engine::Button>& button = buttonList_[std::size_t(i - 1)];
    UpdateLabel(button, row ? L(row->day) : "");
    // The button of the story on display is disabled, which marks it and prevents choosing it
    // again.
    UpdateEnabled(button, i != indexID_);
  }
  const auto* story = GetMetaData<StdClimbingTowerTheStory>(indexID_);
  if (!story) return;
  UpdateLabel("StoryLabel", L(story->OutlineOfTheStory));
  UpdateTexture("BattleIconTexture", TowerFloor::Picture(story->FigureCaptions));
  // Done after the new text is set, because the scroll view has to be arranged for that text.
  UpdateScrollViewReposition("DescSv");
}

// ---- sweeping

void TowerOfSweepPromptUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ConfirmBtn").click(this, &TowerOfSweepPromptUILogic::OnClickConfirmButton);
  sweeping_.Holds(Find<engine::Node>("ConfirmBtn"));
  rewardUILogic_.Init(Find<engine::Node>("RewardObj"));
}

void TowerOfSweepPromptUILogic::ReloadDatas() {
  constexpr std::size_t kFew = 5;
  using enum UIHelper::PivotType;
  // Up to four rewards are centered; from five on the row starts at the left.
  rewardUILogic_.RefreshReward(rewardItemList_, rewardItemList_.size() < kFew ? E_Center : E_Left);
}

void TowerOfSweepPromptUILogic::OnClickConfirmButton() {
  const StdClimbingTower* floor = TowerFloor::Selected();
  if (!floor) return;
  const PVEDataManager& tower = PVEDataManager::Ins();
  const bool coupon = ItemManager::HowMany(SweepCoupon) > 0;
  // The first reason that applies is shown. With Moppingup 3 and a GetSweepNum of 3, the sweep is
  // refused even if the player has coupons. Without a coupon it is possible only when IsAllCleanUp
  // is set and ClimbTowerUseCount isn't 0.
  const char* refused = floor->Moppingup < 1                                             ? "ID_NotSweep"
                        : std::int64_t(tower.GetSweepNum(floor->ID)) >= floor->Moppingup ? "ID_SweepCount_NotEnough"
                        : coupon                                                         ? nullptr
                        : !tower.IsAllCleanUp                                            ? "ID_SweepCoupon_NotEnough"
                        : tower.ClimbTowerUseCount == 0                                  ? "ID_BattleCount_NotEnough"
                                                                                         : nullptr;
  if (refused) return UIHelper::ShowToast({.mDesc = L(refused), .mTime = 0.75f});
  sweeping_.Around([&] { DepotStageEvent::SendToSweepReward(std::uint32_t(floor->ID)); });
  // The prompt shows no result itself; the tower's screen listens for it and reloads.
  OnCloseUI({});
}
