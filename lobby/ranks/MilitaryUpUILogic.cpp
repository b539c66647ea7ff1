/*
 * Presents one new military rank as a chain of timed steps and taps. ShowUI takes the rank from
 * GlobalDatas::MilitaryUpStart, and ReloadDatas fills the labels and starts either the vehicle's
 * arrival or the rewards. ShowNextReward then schedules itself until all rewards are visible.
 * Close decides by mVehicle and mIsShowOver what a tap does, and Next moves MilitaryUpStart on
 * before closing, which is how HideUI tells a finished rank from an interrupted one.
 */
#include "lobby/ranks/MilitaryUpUILogic.h"

#include "base/Format.h"
#include "core/event/TimerSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "platform/push/JPushSDKManager.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "resources/looks/Players.h"
#include "rules/economy/Crates.h"
#include "rules/garage/VehicleWays.h"
#include "state/garage/items/ItemData.h"
#include "tables/helpers.h"
#include "tables/rows_ranking.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

std::vector<const StdVehicle*> MilitaryVehicle(std::uint32_t rank) {
  std::vector<const StdVehicle*> all;
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
    if (WayOf(row) == VehicleWay::Researched && row.unlock_level == int(rank)) all.push_back(&row);
  // ReloadDatas presents only the first vehicle, so sorting by id makes that choice independent of
  // the table's order. The pointers refer to the table's own rows.
  std::ranges::sort(all, {}, &StdVehicle::id);
  return all;
}

void MilitaryUpUILogic::LoadResource() {
  ClosesWith("Mask", &MilitaryUpUILogic::Close);
  need("ItemGrid", mItems);
}

void MilitaryUpUILogic::ShowUI(const Param& param) {
  GlobalDatas& player = GlobalDatas::Datas();
  player.IsMilitaryUp = false;
  // MilitaryUpStart is 0 when no series is under way; the rank then starts at 1. It is set before
  // Screen::ShowUI because ReloadDatas depends on it.
  mCurrentLevel = std::max(player.MilitaryUpStart, 1u);
  mIsComplete = false;  // unless the player closes it
  Screen::ShowUI(param);
  ResourceSubsystem::UpdateCanTriggerEvent(true);
  JPushSDKManager::InitJPushSDK();
}

void MilitaryUpUILogic::ReloadDatas() {
  mRewards.clear();
  mIndex = 0;
  mIsShowOver = false;
  if (const auto* row = GetMetaData<StdRoleInfo>(mCurrentLevel)) {
    for (const ItemCount& reward : ReadPairs(*row, "itemid{}", "count{}", PairRule::StopAtEmptyId))
      if (int(mRewards.size()) < row->displaycontrol)
        if (auto item = ItemData::CreatItemData(reward.id, reward.count)) mRewards.push_back(std::move(item));
    UpdateLabel("MilitaryName", L(row->rankname));
    UpdateLabel("MilitaryAwardTip", L(row->awardinfo));
  }
  UpdateLabel("Level", Format(L("ID_Lv"), mCurrentLevel));
  UpdateTexture("Icon", UICommonUtil::MilitaryRankPicture(mCurrentLevel));
  // An empty list clears the cells of the rank shown before.
  mItems.Show(std::vector<std::shared_ptr<ItemData>>(), [](PublicBigItemUI&, const std::shared_ptr<ItemData>&) {});
  UpdateActive("CloseHint", false);

  const auto vehicles = MilitaryVehicle(mCurrentLevel);
  ShowRewards(!vehicles.empty());
  if (vehicles.empty()) {
    constexpr double kBadge = 0.75;  // s in which only the badge is visible
    return TimerSubsystem::After(kBadge, {mRun, this, &MilitaryUpUILogic::ShowNextReward});
  }
  UpdateLabel("VehicleName", L(vehicles.front()->name));
  UpdateTexture("VehicleIcon", GamePathHelper::GetIconPath(vehicles.front()->item_icon));
  // Replaces the rank's own tip for as long as the vehicle is visible; Close puts it back.
  UpdateLabel("MilitaryAwardTip", L(ComesWithRank(*vehicles.front()) ? "ID_UnlockDesc" : "ID_UnlockResearchDesc"));
  UICommonUtil::PlayTweenByTarget(Find<engine::Node>("Zaiju"), 0, {.includeInactive = true});
  UIHelper::PlayParitcle(Find<engine::Node>("razi_ui_razi_baoxiang"), true);
  // Taps are ignored for the 1.5 s of the arrival. After that Waits lets a tap lead on to the
  // rewards.
  mVehicle = Vehicle::Comes;
  TimerSubsystem::After(1.5, {mRun, [this] {
                                mVehicle = Vehicle::Waits;
                                ShowHint(false);
                              }});
}

// Shows either the new vehicle or the row of rewards.
void MilitaryUpUILogic::ShowRewards(bool vehicle) {
  mVehicle = Vehicle::None;
  UpdateActive("Zaiju", vehicle);
  UpdateActive("Rewards", !vehicle);
}

void MilitaryUpUILogic::ShowHint(bool closes) {
  UpdateLabel("CloseHint", L(closes ? "ID_LittlePopCloseTip" : "ID_ClickToContinue"));
  UpdateActive("CloseHint", true);
}

void MilitaryUpUILogic::ShowNextReward() {
  // With two rewards, the first call shows one and waits 0.8 s, the second shows the other and
  // waits 0.3 s, and the third ends the chain. Without rewards the first call ends it.
  if (mIndex == int(mRewards.size())) {
    mIsShowOver = true;
    // If the player's rank is higher than this one, another follows, so the hint says continue
    // instead of close.
    return ShowHint(GlobalDatas::Datas().Militaryrank() <= mCurrentLevel);
  }
  ++mIndex;
  mItems.Show(std::vector(mRewards.begin(), mRewards.begin() + mIndex),
              [this](PublicBigItemUI& cell, const std::shared_ptr<ItemData>& item, int index) {
                if (index != mIndex - 1) return;  // it is there already
                cell.Init(item);
                // A tap on an item closes the screen as well, unless it is a box with a preview.
                cell.SetItemClickCallBack({*this, [this](const std::shared_ptr<ItemData>& data) {
                                             if (KindOfBox(data->mItemData) == BoxKind::None) Close();
                                           }});
                cell.Play();
                if (index == 0) cell.Glow();
              });
  constexpr int kFirstIsLarge = 4;
  if (mIndex == 1) UIHelper::PlayTweenWithGroup(Find<engine::Node>("ItemGrid"), kFirstIsLarge);
  SoundReplace::PlayUISound("大厅中军衔提升是翻出一个个奖励");
  TimerSubsystem::After(mIndex == 1 ? 0.8 : 0.3, {mRun, this, &MilitaryUpUILogic::ShowNextReward});
}

// A tap leads from the vehicle to the rewards, and closes the screen once all of them are visible.
void MilitaryUpUILogic::Close() {
  if (mVehicle == Vehicle::Comes) return;
  if (mVehicle == Vehicle::Waits) {
    // Also sets mVehicle to None, so the next tap gets past this branch.
    ShowRewards(false);
    UpdateActive("CloseHint", false);
    if (const auto* row = GetMetaData<StdRoleInfo>(mCurrentLevel)) UpdateLabel("MilitaryAwardTip", L(row->awardinfo));
    return ShowNextReward();
  }
  // Taps do nothing while rewards are still appearing. The exchange lets only one tap through to
  // Next.
  if (std::exchange(mIsShowOver, false)) Next();
}

void MilitaryUpUILogic::Next() {
  GlobalDatas& player = GlobalDatas::Datas();
  // Must change before CloseUI, since HideUI takes an unchanged value for an interruption. With
  // the player at rank 6, showing 5 gives 6, and 6 < 6 is false, so another follows; showing 6
  // gives 7 and completes the series.
  player.MilitaryUpStart = mCurrentLevel + 1;
  mIsComplete = player.Militaryrank() < player.MilitaryUpStart;
  UpdateActive("CloseHint", false);
  UISubsystem::CloseUI(this);
  if (mIsComplete) {
    player.MilitaryUpStart = 0;
    return;
  }
  constexpr double kPause = 0.8;  // s, before the main screen shows the next rank
  // Not bound to mRun, which HideUI restarts; the step has to outlive this screen.
  TimerSubsystem::After(kPause, [] { GlobalDatas::Datas().IsMilitaryUp = true; });
}

// If a battle closes the screen, the main screen shows the rank again later.
void MilitaryUpUILogic::HideUI() {
  // Ends the pending steps, so no reward appears on a hidden screen.
  mRun.Restart();
  Screen::HideUI();
  GlobalDatas& player = GlobalDatas::Datas();
  if (player.MilitaryUpStart == mCurrentLevel) player.IsMilitaryUp = true;
  mCloseCallback(mCurrentLevel, mIsComplete);
}
