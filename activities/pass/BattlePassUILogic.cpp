/*
 * Runs the main page of a pass: season and countdown, the list of levels with their rewards, the
 * next key reward, the buttons and a vehicle on a stage. ReloadDatas redraws the page from
 * BattlePassManager. It compares mSeason with the season's start to see whether the season is new
 * to the page, and if so scrolls to the present level and selects its reward. A tap on a level
 * selects the reward, may change the vehicle on the stage, and claims the reward if that is
 * possible.
 */
#include "activities/pass/BattlePassUILogic.h"

#include "base/Format.h"
#include "core/util/ItemType.h"
#include "core/util/TimeText.h"
#include "engine/render/camera.h"
#include "engine/ui/controls/slider.h"
#include "protocol/PROTO_BATTLEPASS.h"
#include "protocol/PROTO_TASK_BATTLEPASS.h"
#include "resources/looks/Items.h"
#include "rules/garage/PaintRules.h"
#include "state/garage/items/AboutItem.h"
#include "state/garage/items/ItemPicture.h"
#include "state/garage/items/SecondOne.h"
#include "state/garage/paint/PaintUIHelper.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_paint.h"
#include "tables/rows_task.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/Refreshing.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>
#include <utility>

class ShopMainUILogic;

void BattlePassUILogic::LoadResource() {
  need("NPSGrid", mLevels);
  mLevels.OnNew([this](LevelReward& level) { level.OnSelect = {this, &BattlePassUILogic::OnSelectLevelAward}; });
  need("KeyRewards", mKeyRewards);
  need("SSTimeLabel", mLeft);
  // The end of a countdown is also the start of the next phase, so the page is drawn again and
  // ShowSeason sets the next end time.
  mLeft->OnEnd = {this, &BattlePassUILogic::ReloadDatas};
  need("GetScorButton").click(this, &BattlePassUILogic::onClickGetScore);
  need("ShopButton").click(this, &BattlePassUILogic::onClickGotoShop);
  LoadHelp();
  need("BuyPassButton").click(this, &BattlePassUILogic::onClickbuyPass);
  need("OneKeyButton").click(this, &BattlePassUILogic::onClickOneKeyGetReward);
  mClaiming.Holds(Find<engine::Node>("OneKeyButton"));
}

void BattlePassUILogic::ShowUI(const Param& param) {
  Listen(BattlePassEvents::Ins().OnReceiveBPRewardUpdate, &BattlePassUILogic::ReloadDatas);
  // A change in the tasks affects only the buttons, so the levels needn't be filled again.
  Listen(Pass().Tasks.tasks.changed, &BattlePassUILogic::ShowButtons);
  mStage.Open();
  constexpr engine::Vec3 kOverTheLevels{14, 180, 0};  // degrees: shows the vehicle above the list of levels
  if (const auto camera = mStage.GetCamera()) camera->Node().SetLocalEuler(kOverTheLevels);
  // Back from another screen, such as the shop, the same vehicle and reward are shown, unless the level has risen.
  const auto before = std::exchange(mOnStage, nullptr);
  // mLevel still holds the level last drawn, since ShowLevel sets it.
  const bool isHigher = mLevel != Pass().BattlePassLevel;
  const bool returns = before && !isHigher && GetRootOwner()->IsCovered();
  // With mSeason empty, the next ReloadDatas takes the season for a new one, and so scrolls to the
  // present level and selects its reward.
  if (!returns) mSeason.reset();
  Screen::ShowUI(param);
  // If a new season has begun meanwhile, ReloadDatas may already have put its vehicle on the
  // stage, and that one stays.
  if (returns && !mOnStage) ShowOnStage(std::uint32_t(before->Id()), mPaints);
}

void BattlePassUILogic::HideUI() {
  mStage.Close();
  // A kept vehicle is the sign by which ShowUI recognizes a return, so it is dropped when the page
  // really closes. The root is asked because this page is part of another screen.
  if (!GetRootOwner()->IsCovered()) mOnStage = nullptr;
  Screen::HideUI();
}

void BattlePassUILogic::ReloadDatas() {
  ShowSeason();
  ShowLevel();
  // True after a fresh opening, when mSeason is empty, and also when another season's start time
  // arrives while the page is open. Later reloads of the same season give false and keep the
  // player's place.
  const bool begins = std::exchange(mSeason, Pass().BPstarTime) != Pass().BPstarTime;
  ShowLevels(begins);
  ShowButtons();
  if (begins) ShowPresentLevel();
}

void BattlePassUILogic::ShowPresentLevel() {
  // The season's vehicle goes first, as Select changes the stage only for a reward that is a
  // vehicle or a paint.
  ShowOnStage(Pass().GetCurBattlePassVehicleID(), Pass().GetCurBattlePassPaints());
  const auto* level = Pass().GetStdBPAByTypeAndLev(PassLevels::kFree, Pass().BattlePassLevel);
  UpdateActive("ShowInfo", false);  // unless the level brings something
  if (level) Select(*level);
}

// ---- the season and its level

void BattlePassUILogic::ShowSeason() {
  const BattlePassManager& pass = Pass();
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  const bool runs = pass.HasSeason();
  UpdateLabel("SSNameLabel", runs ? pass.SeasonTitle() : "");
  // Closed means that both the tasks and the sale have ended. If they end on day 28 and day 30,
  // the countdown turns from tasks to claiming on day 28, and the name gives way to the closed
  // text on day 30.
  const bool over = now >= std::max(pass.BPendTime, pass.BpbuyendTime);
  UpdateLabel("SSName", !runs ? L("ID_OP_UnOpenTask") : over ? L("ID_ActivityClosed") : pass.SeasonName());
  if (!runs)
    mLeft->Until(0);
  else if (now < pass.BPendTime)
    mLeft->Until(pass.BPendTime, "ID_Pass_TasksFor");
  else
    mLeft->Until(pass.BpbuyendTime, "ID_Pass_ClaimFor");
}

void BattlePassUILogic::ShowLevel() {
  const BattlePassManager& pass = Pass();
  mLevel = pass.BattlePassLevel;
  UpdateLabel("PassLev", Format("{0}", mLevel));
  UpdateLabel("ExpLabel", pass.GetCurExpAndNextExp());
  UpdateValue(Find<engine::Slider>("ProgressSprite"), pass.GetExpProgress());
  UpdateActive("LockStateSprite", !pass.BattlePassHonorUnlock);
  if (pass.TakeUnlockNews()) UIHelper::PlayParitcle(Find<engine::Node>("razi_ui_BattlePassFrame_jiesuo1"), true);
  if (pass.TakeLevelNews()) {
    UIHelper::PlayParitcle(Find<engine::Node>("razi_ui_BattlePassFrame_lv_jia"), true);
    UICommonUtil::PlayTweenByTarget(Find<engine::Node>("PassLev"), 1);
  }
}

// ---- rewards of the levels

void BattlePassUILogic::ShowLevels(bool fromNow) {
  const auto fill = [this](LevelReward& cell, const StdBattlepassAward* level) {
    cell.Show(Pass(), *level);
    // The key reward depends on which levels have cells, so it is worked out again with each cell
    // that is filled.
    ShowDisplaykeyReward();
  };
  constexpr int kBefore = 2;  // scrolls the current level to the second place from the left
  // Level 10 starts the list at index 8. Level 1 gives -1, which max raises to 0; the cast to int
  // comes first so that the difference can be negative.
  const WrapReload there{.startIndex = std::max(int(Pass().BattlePassLevel) - kBefore, 0)};
  if (fromNow) Refreshing::Ins().returned = false;  // it moves on, also for who returns with a new level
  mLevels.Show(Pass().Rewards(PassLevels::kFree), fill, fromNow ? there : kKeepPlace);
}

// The next important reward that isn't claimed: the first one beyond the visible levels, or else the last one. When all
// are claimed, the last one stays.
void BattlePassUILogic::ShowDisplaykeyReward() {
  int lastSeen = 0;  // index of the last level that has a cell
  mLevels.Each([&lastSeen](LevelReward&, int index) { lastSeen = std::max(lastSeen, index); });
  const StdBattlepassAward *next = nullptr, *last = nullptr;
  for (const StdBattlepassAward* one : Pass().Rewards(PassLevels::kFree)) {
    // Skipping rows without items also guarantees that the chosen reward has a first item to
    // display below.
    if (one->DisplayKey != 1 || PassLevels::ItemsOf(*one).empty()) continue;
    last = one;
    if (Pass().IsClaimed(*one)) continue;
    next = one;
    // Relies on rows in rising order of level. With cells up to index 7 and unclaimed key rewards
    // at levels 5, 10 and 15, level 5 is passed over and 10 is chosen. With cells up to index 20
    // the loop runs out and 15 remains.
    if (lastSeen <= one->Level) break;
  }
  const StdBattlepassAward* const key = next ? next : last;
  UpdateActive("Key", key != nullptr);
  if (!key) return;
  UpdateLabel("GetTipsLabel", Format(L("ID_Pass_TopReward"), key->Level));
  std::vector<const StdBattlepassAward*> rewards{key};
  if (const auto* honour = Pass().GetStdBPAByTypeAndLev(PassLevels::kHonour, std::uint32_t(key->Level));
      honour && !PassLevels::ItemsOf(*honour).empty())
    rewards.push_back(honour);
  mKeyRewards.Show(std::move(rewards), [this](PublicRewardItem& cell, const StdBattlepassAward* reward) {
    cell.ShowReward(PassLevels::ItemsOf(*reward)[0]);
    cell.SetIsGet(Pass().IsClaimed(*reward));
  });
}

// Only one golden button is shown: to claim rewards if there are any, otherwise to buy.
void BattlePassUILogic::ShowButtons() {
  const BattlePassManager& pass = Pass();
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  const bool waits = pass.IsCanGetRewardOfOnekey();
  // There is something to buy until the honour track is owned and the highest level is reached,
  // because the same button sells levels to owners of the track.
  const bool sells = pass.HasSeason() && now < pass.BpbuyendTime && !(pass.BattlePassHonorUnlock && pass.IsHighest());
  UpdateActive("BuyEndTimeLabel", sells && now < pass.BPendTime);  // later the countdown says it
  const std::int64_t lastDay = pass.BpbuyendTime - 1;              // the sale ends at midnight
  UpdateLabel("BuyEndTimeLabel", Format(L("ID_BattlePass_BuyEnd_01"), GameUtil::DateText(lastDay)));
  UpdateActive("OneKeyButton", waits);
  UpdateActive("BuyPassButton", !waits && sells);
  UpdateLabel("BuyPassButton", L(pass.BattlePassHonorUnlock ? "ID_BattlePass_Main_10" : "ID_BattlePass_Main_09"));
  UpdateActive("GetScorButton", pass.HasSeason() && now < pass.BPendTime && !pass.IsHighest());
  UpdateActive("RedSprite", pass.IsHaveTaskReward(EBattlePassTaskType::NDaily) ||
                                pass.IsHaveTaskReward(EBattlePassTaskType::DDaily));
}

void BattlePassUILogic::OnSelectLevelAward(const StdBattlepassAward& reward) {
  // Selecting comes first and without a condition, so a tap also shows rewards that can't be
  // claimed yet.
  Select(reward);
  if (Pass().CanClaim(reward)) SendMsgGetBPReward({std::uint32_t(reward.id)});
}

void BattlePassUILogic::Select(const StdBattlepassAward& reward) {
  const Items items = PassLevels::ItemsOf(reward);
  const auto* item = items.empty() ? nullptr : GetMetaData<StdItem>(items[0].id);
  if (!item) return;
  // An empty text makes ShowInfo fall back to the item's own description. A claimed reward gets it
  // at once, since what another one would bring no longer matters for it.
  ShowInfo(*item, Pass().IsClaimed(reward) ? "" : AnotherOneBrings(InsteadOf(std::uint32_t(item->id))));
  // The list only has a small icon for the second one.
  UpdateActive("MoreName", items.size() > 1);
  if (items.size() > 1)
    UpdateLabel("MoreName", Format("+ {0}", UICommonUtil::GetItemName(items[1].id, std::uint32_t(items[1].count))));
  if (GameUtil::IsVehicleType(item))
    ShowOnStage(std::uint32_t(item->item_to_param2), Pass().GetCurBattlePassPaints());
  else if (const StdPaint* paint = PaintOf(*item)) {
    const auto* season = GetMetaData<StdVehicle>(Pass().GetCurBattlePassVehicleID());
    // A paint that fits the season's vehicle leaves other null, and so does a paint for which no
    // vehicle is found; both are then shown on the season's vehicle.
    const auto other = season && PaintFits(*paint, *season) ? nullptr : PaintUIHelper::VehicleFor(*paint);
    ShowOnStage(other ? std::uint32_t(other->Id()) : Pass().GetCurBattlePassVehicleID(), {std::uint32_t(paint->id)});
  }
}

void BattlePassUILogic::ShowInfo(const StdItem& item, const std::string& instead) {
  UpdateActive("ShowInfo", true);
  UpdateTexture("ItemIconTexture", PictureOfItem(item));
  UpdateLabel("ItemNameLabel", L(item.item_name));
  UpdateLabel("DesLabel", instead.empty() ? AboutItem(item) : instead);
}

// A season without a vehicle shows the player's selected one.
void BattlePassUILogic::ShowOnStage(std::uint32_t id, std::vector<std::uint32_t> paints) {
  const auto vehicle = id ? VehicleDatas::Ins().Of(id) : SelectedVehicle::Ins().Get();
  // The same vehicle with the same paints isn't created twice. That is why ShowUI clears mOnStage
  // after the stage was closed: otherwise the vehicle would count as present and the stage would
  // stay empty.
  if (!vehicle || (vehicle == mOnStage && paints == mPaints)) return;
  mOnStage = vehicle;
  // Has to be a copy made before the call below, which moves the paints away.
  mPaints = paints;
  mStage.CreateVehicle({.vehicle = vehicle, .paints = std::move(paints), .stays = true});
}

// ---- buttons

void BattlePassUILogic::SendMsgGetBPReward(std::vector<std::uint32_t> rewards) {
  if (rewards.empty()) return;
  if (mKind == PassKind::Career)
    mClaiming.Send(PROTO_TASK_BATTLEPASS::TCM_REWARD{
        .id_list = std::move(rewards), .battlepass_type = PROTO_TASK_BATTLEPASS::emBattlePassType_Career});
  else
    mClaiming.Send(PROTO_BATTLEPASS::TCM_REWARD{.id_list = std::move(rewards)});
}

// Follows the same condition as the button's label: the honour track is offered first, and levels
// once it is unlocked.
void BattlePassUILogic::onClickbuyPass() { Pass().BattlePassHonorUnlock ? Look().openLevels() : Look().openHonour(); }
void BattlePassUILogic::onClickGotoShop() { UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, int(Look().shop)); }
