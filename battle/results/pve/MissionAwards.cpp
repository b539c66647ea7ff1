/*
 * Shows the result of a mission in a layout shared by two kinds of mission. ReloadDatas gets a
 * Mission from the subclass through Get, fills the labels and the items, then has the subclass ask
 * the server for the fastest players. The answer comes later as an event of Rankings; the handler
 * drops it if it belongs to another mode or floor, and otherwise passes it to ShowFastest.
 * mFirstOpen keeps the animations to the first load that finds a report.
 */
#include "battle/results/pve/MissionAwards.h"

#include "base/Format.h"
#include "battle/arena/BattleReportDataManager.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/results/pve/MissionMarks.h"
#include "core/util/TimeText.h"
#include "state/match/RankBoard.h"
#include "state/match/Rankings.h"
#include "state/social/people/OtherRoles.h"
#include "tables/rows_activity.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

namespace {

constexpr std::size_t kFastest = 5;
constexpr const char* kDifficulties[] = {"", "ID_Diff_Easy", "ID_Diff_Normal", "ID_Diff_Difficult"};

}  // namespace

void FastestRow::ReloadDatas(FastestPlayer player) {
  Cell<FastestPlayer>::ReloadDatas(player);  // first, since the name may arrive during the request
  const auto* vehicle = GetMetaData<StdVehicle>(player.vehicle);
  UpdateLabel("Time", GameUtil::FormatTimerToStringClockFixed(player.seconds));
  UpdateLabel("Vehicle", vehicle ? LParsed(vehicle->name) : "");
  // The answer may come after this row has been given to another player, so the role asked about
  // is copied and compared with the one now in mTData; a late name is dropped.
  OtherRoles::Ins().GetOtherRoleInfo(player.role, {*this, [this, role = player.role](const OtherRoleInfo& info) {
                                                     if (role == mTData.role) UpdateLabel("Name", info.about.RoleName);
                                                   }});
}

void MissionAwards::LoadResource() {
  need("VehicleInfo", mVehicle, kOwnVehicle);
  need("FastestList", mFastest);
  need("ItemView", mItems);
}

void MissionAwards::ReloadDatas() {
  const Mission mission = Get();
  // Without an own report nothing is filled, no request goes out and mFirstOpen stays true, so a
  // later load still counts as the first.
  if (!mission.own) return;
  PlayerFacts facts = PlayerFacts::Of(*mission.own, 0, mission.own->camp);
  facts.own = false;  // no highlight, since there are no other players here
  mVehicle->ReloadDatas(std::move(facts));
  UpdateLabel("UI_CurUseTimeLabel", GameUtil::FormatTimerToStringClockFixed(mission.seconds));
  UpdateLabel("UI_CurDifficultLabel", mission.level);
  if (!mission.level.empty()) UpdateLabel("UI_BenzhouLabel", Format(L("ID_FastestTip"), mission.level));
  // Progress is set only for a convoy or defence that failed, such as "40%"; otherwise the part is
  // hidden.
  UpdateActive("Reached", !mission.progress.empty());
  UpdateLabel("UI_CurPercentProgressLabel", mission.progress);
  UpdateActive("UI_FirstCompleteObj", mission.first);
  if (mission.first && mFirstOpen) UICommonUtil::PlayAnimation(Find<engine::Node>("UI_FirstCompleteObj"));
  // Null for star 0 or a star beyond the table: the pointer then serves as false, which hides the
  // sprite and skips the effect.
  const char* mark = MarkOf(mission.star);
  UpdateActive("UI_SABCIconSprite", mark);
  if (mark) UpdateSprite("UI_SABCIconSprite", mark);
  if (mark && mFirstOpen) UIHelper::PlayParitcle(Find<engine::Node>(MarkEffectOf(mission.star)), true);

  // mFirstOpen is read here and cleared only below, so that this call and Begin agree on whether
  // this is the first time.
  const std::string nothing = mItems.Show(*mission.own, !mFirstOpen);
  UpdateActive("NoAward", !nothing.empty());
  UpdateLabel("NoAward", nothing);
  if (std::exchange(mFirstOpen, false)) mItems.Begin();
  AskForFastest();
}

void MissionAwards::ShowFastest(std::vector<FastestPlayer> players) {
  UpdateActive("NoFastest", players.empty());
  // Taking the smaller size means that this only cuts: 8 players become 5, while 3 stay 3 and no
  // empty rows are added.
  players.resize(std::min(players.size(), kFastest));
  mFastest.Show(std::move(players), &FastestRow::ReloadDatas);
}

void MissionAwards::HideUI() {
  mItems.Hide();
  Screen::HideUI();
}

// ---- BattlePveScortAwardUILogic: convoys and defences

void BattlePveScortAwardUILogic::LoadResource() {
  MissionAwards::LoadResource();
  Rankings::Ins().OnReceivePveResult += {*this, [this](const PROTO_RANK::TSM_PVE_RESULT& result) {
                                           const auto& report = BattleReportDataManager::Ins().PVEReportData;
                                           // By the time the answer comes, the report may be gone
                                           // or be of another mode; such an answer must not fill
                                           // this list.
                                           if (!report || result.match_mode != report->matchMode) return;
                                           std::vector<FastestPlayer> players;
                                           for (const auto& top : result.pve_top)
                                             players.push_back({top.role_id, top.value, top.vehicle_id});
                                           ShowFastest(std::move(players));
                                         }};
}

MissionAwards::Mission BattlePveScortAwardUILogic::Get() const {
  const BattleReportDataManager& reports = BattleReportDataManager::Ins();
  Mission mission{.own = reports.MySelfPVEReprot()};
  if (!mission.own) return mission;
  const auto& report = *reports.PVEReportData;
  // Levels 1 to 3 pick a name; 4 fails the size check and leaves the level empty, which
  // ReloadDatas takes as unknown.
  if (report.difficultLevel < std::size(kDifficulties)) mission.level = L(kDifficulties[report.difficultLevel]);
  mission.first = mission.own->pveFirstS;
  // Without escort data the level and the first-time flag still count, but time and star stay 0
  // and no mark appears.
  if (report.escort.empty()) return mission;
  const auto& escort = report.escort.front();
  mission.seconds = escort.useTime;
  mission.star = escort.star;
  if (!report.success) mission.progress = Format("{0}%", escort.progress);
  return mission;
}

// ReloadDatas calls this only after Get has found an own entry, and the dereference relies on
// that.
void BattlePveScortAwardUILogic::AskForFastest() {
  const auto& report = *BattleReportDataManager::Ins().PVEReportData;
  DepotStageEvent::SendToServerGetPveRank(report.difficultLevel, report.matchMode);
}

// ---- ClimbTowerAwards: the tower

void ClimbTowerAwards::LoadResource() {
  MissionAwards::LoadResource();
  Rankings::Ins().OnReceiveClimbTowerRankResult += {*this, [this](const PROTO_RANK::TSM_RANK_CLIMB_TOWER& result) {
                                                      const StdClimbingTower* floor = SpecialBattle::Ins().floor;
                                                      if (!floor || std::uint32_t(floor->ID) != result.level_id) return;
                                                      auto places = RankBoard::Read(result.player_list);
                                                      // Sorted by place before ShowFastest cuts the list,
                                                      // or the cut could drop better places.
                                                      std::ranges::sort(places, {}, &RankBoard::Entry::place);
                                                      std::vector<FastestPlayer> players;
                                                      for (const RankBoard::Entry& one : places)
                                                        players.push_back({one.who, one.score, 0});
                                                      ShowFastest(std::move(players));
                                                    }};
}

// Leaves progress, star and first at their defaults, so the base class hides those three parts for
// the tower.
MissionAwards::Mission ClimbTowerAwards::Get() const {
  const BattleReportDataManager& reports = BattleReportDataManager::Ins();
  const auto* own = reports.MySelfClimbTowerReprot();
  const StdClimbingTower* floor = SpecialBattle::Ins().floor;
  return {.own = own,
          .seconds = own ? reports.PVEClimbTowerReportData->usedTime : 0,
          .level = floor ? L(floor->CheckpointName) : ""};
}

// Of the battle's floor: the tower's page below this screen has selected the next one.
void ClimbTowerAwards::AskForFastest() {
  const StdClimbingTower* floor = SpecialBattle::Ins().floor;
  // Only elite floors can be fought again for a better time. After a restart of the game, the floor isn't known.
  if (floor && floor->Elite != 1) floor = nullptr;
  // Any other floor hides this part and sends no request.
  UpdateActive("Fastest", floor != nullptr);
  if (floor) DepotStageEvent::SendToServerGetClimbTowerRankInfo(std::uint32_t(floor->ID), 1, 3);
}
