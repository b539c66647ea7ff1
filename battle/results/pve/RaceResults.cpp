/*
 * Shows the result of a race, either in the arena or later in the lobby; IsOverRace tells these
 * cases apart. ReloadDatas sorts the racers, ties name tags to the podium, merges the player's
 * items and fills the list of RacePlayerItem rows. In the arena OnUpdate counts down and then
 * closes the screen as the button would. Closing drops the report, which makes IsOutdated true,
 * and then either just closes the screen or leads on to the depot stage. quit_ lets that happen
 * once per showing.
 */
#include "battle/results/pve/RaceResults.h"

#include "base/Format.h"
#include "battle/arena/BattleReportDataManager.h"
#include "battle/hud/parts/ScreenFollower.h"
#include "battle/results/ModePage.h"
#include "battle/results/PlayerRow.h"
#include "battle/results/RewardReveal.h"
#include "battle/results/ShowResults.h"
#include "battle/vehicle/race/RaceRoadCheckPointManage.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/ArenaMatch.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "scene/camera/CameraView.h"
#include "state/social/people/FriendDataManager.h"
#include "state/social/people/PeopleRequests.h"
#include "tables/rows_battle.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using PROTO_ARENA_LOGIC::TItemReward, PROTO_ARENA_LOGIC::TRaceReport;
using Course = RaceRoadCheckPointManage;

namespace {
constexpr float COUNT_DOWN_TOATAL_TIME = 10;  // s
constexpr int kStages = 3;

bool IsOverRace() { return StageSubsystem::CurStateType() == StageType_Arena; }
}  // namespace

// ---- RacePlayerItem: one racer

void RacePlayerItem::LoadUI() { need("AddButton").click(this, &RacePlayerItem::OnClickAddFriend); }

void RacePlayerItem::ReloadDatas(Report report) {
  constexpr engine::Color kWhite{1, 1, 1, 1}, kRed{1, 0.35f, 0.29f, 1};
  // Compared before the next line may replace the id.
  const bool own = GlobalDatas::Datas().IsSelf(report.roleID);
  // An id starting with "ai" is replaced by what the roster has for that name; if that is empty,
  // the row gets no friend button.
  if (report.roleID.starts_with("ai")) report.roleID = ArenaRoster::Ins().WhoLeft(report.roleName);
  PlayerRow(RootObj, kRosterNames)
      .ReloadDatas({.roleId = report.roleID,
                    .name = report.roleName,
                    .rank = report.level,
                    .vip = report.vipLevel,
                    .country = report.countryId,
                    .vehicle = report.stdVehicleID,
                    .own = own});
  // Bots have no account.
  UpdateActive("AddButton", !own && !report.roleID.empty() && !FriendDataManager::Ins().IsFriend(report.roleID));
  UpdateLabel("RankLevel", std::to_string(report.ranking));
  UpdateActive("RankIcon", report.ranking <= kStages);
  if (report.ranking <= kStages) UpdateSprite("RankIcon", "js_no" + std::to_string(report.ranking));
  // Needs a finished race and a strictly shorter time: 61 against an earlier 61 shows no icon.
  UpdateActive("NewIcon", report.missioncomplete && report.usedtime < report.historyUsedTime);
  UpdateLabel("ScoreCount", std::to_string(report.score));
  UpdateLabel(Find<engine::Label>("TimeNum"),
              report.missioncomplete ? GameUtil::FormatTtimeToRaceString(report.usedtime) : L("ID_Task_UnFinished"),
              report.missioncomplete ? kWhite : kRed);
  // Comes last because it moves the report away; the friend button later reads the id, replaced or
  // not, from mTData.
  Cell<Report>::ReloadDatas(std::move(report));
}

void RacePlayerItem::OnClickAddFriend() { DepotStageEvent::SendToServerAddFriend(mTData.roleID); }

// ---- BattleRaceResultMainUILogic

void BattleRaceResultMainUILogic::LoadResource() {
  need("Players", racePlayers_);
  need("AwardGrid", publicItemUI_);
  ClosesWith("CloseButton", &BattleRaceResultMainUILogic::OnClickCloseButton);
}

bool BattleRaceResultMainUILogic::IsOutdated() const { return !BattleReportDataManager::Ins().PVERaceReportData; }

void BattleRaceResultMainUILogic::ShowUI(const Param& param) {
  // The screen may be shown again, so both are set anew; a quit_ left true would stop the
  // countdown and the button.
  quit_ = false;
  countdownTime_ = COUNT_DOWN_TOATAL_TIME;
  cover_.emplace(BattleCover::kStopsCamera);
  Screen::ShowUI(param);
}

void BattleRaceResultMainUILogic::HideUI() {
  cover_.reset();
  Screen::HideUI();
}

void BattleRaceResultMainUILogic::ReloadDatas() {
  const BattleReportDataManager& reports = BattleReportDataManager::Ins();
  std::vector<TRaceReport> racers;
  if (reports.PVERaceReportData)
    racers.assign(reports.PVERaceReportData->reports.begin(), reports.PVERaceReportData->reports.end());
  // Racers with equal ranking keep the report's order, and the search below takes the first of
  // them.
  std::ranges::stable_sort(racers, {}, &TRaceReport::ranking);

  for (int place = 1; place <= kStages; ++place) {
    const Ref<engine::Node> tag = Find<engine::Node>("Rank" + std::to_string(place));
    // Looked up by ranking, not by position: if nobody has ranking 2, that tag is hidden and rank
    // 3 keeps its own stage.
    const auto racer = std::ranges::find(racers, std::uint32_t(place), &TRaceReport::ranking);
    const Ref<engine::Node> stage = Course::Ins().GetAwardStageTransformByRank(place);
    const bool stands = stage && racer != racers.end() && racer->missioncomplete;
    UpdateActive(tag, stands);
    if (!stands || !tag) continue;
    UISetters::UpdateLabel(tag, "PlayerName", racer->roleName);
    const auto follower = tag->GetOrAdd<ScreenFollower>();
    follower->target = stage;
    follower->above = 5;  // metres: over the vehicle
  }

  const auto* own = reports.MySelfRaceReprot();
  const auto* map = Course::RaceMapInfo();  // the report doesn't name it
  // In the lobby, or without a map, the player's own ranking takes the place of the name; without
  // an own entry too, the label is empty.
  UpdateLabel("RaceMapNameLabel", IsOverRace() && map ? L(map->mapName)
                                  : own               ? Format(L("ID_StdPageant_My_ranking"), own->ranking)
                                                      : "");
  UpdateActive("ColseTimeDes", IsOverRace());
  // Called at once so that the button has its text before the first second has passed.
  EverySecond();
  std::vector<TItemReward> rewards;
  if (own)
    for (const TItemReward& item : KnownItems({own->itemRewards.begin(), own->itemRewards.end()})) {
      // adds up items of the same kind
      const auto same = std::ranges::find(rewards, item.itemId, &TItemReward::itemId);
      // 3 and 2 of one item make a single cell with 5.
      if (same == rewards.end())
        rewards.push_back(item);
      else
        same->count += item.count;
    }
  const bool any = !rewards.empty();
  for (const char* part : {"AwardTitleDes", "AwardView"}) UpdateActive(part, any);
  // Without an own entry neither rewards nor a reason for their absence appear.
  UpdateActive("NoAwards", own && !any);
  if (own && !any)
    UpdateLabel("NoAwards", WhyNoItems({.noFule = own->noFule}, own->robot ? "ID_RaceNoReward" : "ID_BattleNoItems"));
  publicItemUI_.Show(rewards, [](PublicRewardItem& cell, const TItemReward& item) {
    cell.RefreshRewardInfo(int(item.itemId), item.count);
  });
  // Moved only here, since the podium loop above still needs the racers.
  racePlayers_.Show(std::move(racers), &RacePlayerItem::ReloadDatas);
}

// In the lobby, the player's team may end while they read.
void BattleRaceResultMainUILogic::EverySecond() {
  if (!IsOutdated()) UpdateLabel("CloseButton", L(IsOverRace() ? "ID_BackDepotLabel" : WayFromResult()));
}

void BattleRaceResultMainUILogic::OnUpdate(float DeltaTime) {
  if (quit_ || !IsOverRace()) return;
  countdownTime_ -= DeltaTime;
  if (countdownTime_ < 0) return OnClickCloseButton();
  // The cast cuts off the fraction, so 9.9 is shown as 9 and the last second as 0.
  UpdateLabel("ColseTimeDes", Format(L("ID_Race_CountDown_ToDepot_Des"), int(countdownTime_)));
}

void BattleRaceResultMainUILogic::OnClickCloseButton() {
  // A click and the countdown can both come here; the second call returns at once.
  if (std::exchange(quit_, true)) return;
  BattleReportDataManager::Ins().PVERaceReportData.reset();
  BattleReportDataManager::Ins().ConfirmUnlessUnread();
  // In the lobby closing the screen is enough; the steps below leave the battle.
  if (!IsOverRace()) return UISubsystem::CloseUI(this);
  ResultClosedInBattle();
  ArenaMatch::Ins().GameEndLogStr += "_BattleRaceResultMainUILogicOnClickCloseButton";
  CameraView::Ins().EnabledUpdateCamera = true;
  StageSubsystem::EnterDepotStage();
}
