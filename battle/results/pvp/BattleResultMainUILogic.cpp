/*
 * Fills the result screen after a battle between players. The battle's mode, read from the report
 * in BattleReportDataManager, decides which panel stands behind a tab, which buttons show and how
 * the outcome is worded. LoadResource creates the panels for all modes and subscribes to the
 * rankings. ReloadDatas sets labels and buttons and asks for the guild war boards or the week's
 * best, whose answers arrive later in OnBoard or OnWeekResult. A report must be present when
 * ReloadDatas runs, because it reads the scores directly; Mode() alone copes without one.
 */
#include "battle/results/pvp/BattleResultMainUILogic.h"

#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/BattleReportDataManager.h"
#include "battle/results/OwnStatistics.h"
#include "battle/results/pvp/Awards.h"
#include "battle/results/pvp/PlayersTable.h"
#include "core/state/ArenaMatch.h"
#include "core/util/Text.h"
#include "state/economy/draws/targets/TurntableDatas.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/RankBoard.h"
#include "state/match/Rankings.h"
#include "state/social/people/OtherRoles.h"
#include "state/social/share/ShareSwitches.h"
#include "tables/row_names.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

class ShareMVPUILogic;
class TurntableUILogic;

void BattleResultMainUILogic::LoadResource() {
  ResultFrame::LoadResource();
  // The same order as kAwardTab, kPlayersTab and kOwnTab, by which PanelOf tells the tabs apart.
  // Change both together.
  for (const char* tab : {"AwardStatisticsBtn", "WarStatisticsBtn", "OneselfStatisticsBtn"}) AddTab(tab);
  // The names of the normal pair are crossed: BattleNormalModeBattleLogic shows the rewards,
  // BattleNormalModeAwardLogic the players. For the ladder they fit.
  mAwards = AddSubUI<BattleNormalModeBattleLogic>("NormalModeAward");
  mPlayers = AddPlayers<BattleNormalModeAwardLogic>("NormalModeBattle");
  mRankAwards = AddSubUI<BattleRankModeAwardLogic>("RankModeAward");
  mRankPlayers = AddPlayers<BattleRankModeBattleLogic>("RankModeBattle");
  mMeleePlayers = AddPlayers<BattleNormalMvpScoreDetailsUILogic>("NormalMvpStatistics");
  // Subscribed here, before ReloadDatas sends its requests, so that an answer finds its listener.
  Rankings::Ins().OnReceiveWeekResult += {this, &BattleResultMainUILogic::OnWeekResult};
  RankBoards::Ins().changed += {this, &BattleResultMainUILogic::OnBoard};
  mOwnStatistics = AddPanel<BattleOneSelfSatitstiscLogic>("OneSelfSatitstics");
  need("OpenTurntableBtn").click({*this, [](const Ref<engine::Node>&) {
                                    UISubsystem::PushUIPlugin<TurntableUILogic>();
                                  }});
  need("ShareBtn").click({*this, [](const Ref<engine::Node>&) { UISubsystem::PushUIPlugin<ShareMVPUILogic>(); }});
}

namespace {
// Without a report the mode is 0, so callers needn't check for one first.
EMatchMode Mode() {
  const auto& report = BattleReportDataManager::Ins().ArenaReportData;
  return EMatchMode(report ? report->matchMode : 0);
}

// "Place 3 of 12 · 160 points"
std::string MeleeOutcome() {
  const auto report = BattleReportDataManager::Ins().ShownArena();
  const int place = report.OwnPlace();
  // A place of 0 means that the player has none. Only behind this check is report.own read.
  if (!place) return L("ID_Scuffle_Over");
  return Format(L("ID_Scuffle_Place"), place, report.places.size(), report.own->scuffle_score);
}

// As the display over the battle has shown it: a single flag and bases are taken in percent.
std::string FinalScore(std::uint32_t score) {
  // The score that counts as 100 percent: with 500, a score of 125 becomes 25. Fractions are cut
  // off, so 2 of 3 gives 66.
  const float whole = ArenaRoster::Ins().WinScroe;
  const bool inPercent = Mode() == EMatchMode::EMatchModePVPDefend ||
                         ArenaMatch::Ins().OnlyBattleMode == EBattleMode::EBattleModeCenterFlag;
  // Roster and match describe the last battle only. For any other report their values wouldn't
  // belong to this score, so it is shown as a plain number.
  const bool known = BattleReportDataManager::Ins().IsOfLastBattle();
  return known && inPercent && whole > 0 ? GameUtil::GetProcessingStr(int(100 * float(score) / whole))
                                         : std::to_string(score);
}
}  // namespace

// The own statistics are the same panel in every mode. Custom battles share the ladder's panels,
// and a melee replaces only the players' table. Any tab that isn't kAwardTab gets the players.
Ref<UIBase> BattleResultMainUILogic::PanelOf(std::size_t tab) const {
  if (tab == kOwnTab) return mOwnStatistics;
  switch (Mode()) {
    case EMatchMode::EMatchModeLadder:
    case EMatchMode::EMatchModeCustom: return tab == kAwardTab ? mRankAwards : mRankPlayers;
    case EMatchMode::EMatchModeNormalScuffle: return tab == kAwardTab ? mAwards : mMeleePlayers;
    default: return tab == kAwardTab ? mAwards : mPlayers;
  }
}

// Custom battles have no rewards, so their result opens with the players.
std::size_t BattleResultMainUILogic::FirstTab() const {
  return Mode() == EMatchMode::EMatchModeCustom ? kPlayersTab : kAwardTab;
}

void BattleResultMainUILogic::ReloadDatas() {
  // Emptied first, because the week's best come later and perhaps not at all; ShowWeek fills it.
  UpdateLabel("CommonData", "");
  UpdateActive("GuildWar", Mode() == EMatchMode::EMatchModeLegionWar);
  UpdateActive("OpenTurntableBtn",
               Mode() == EMatchMode::EMatchModeNormal &&
                   FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::Turntable)));
  UpdateActive("CanOpenEffectParentObj", TurntableDatas::Ins().CanShoot());
  UpdateActive("ShareBtn", GuideDatas::IsFinished() && ShareManager::GetTotalOnOff());
  constexpr double kItemsSeen = 6;  // s; until then, the guide would send new players away from what they have won
  if (!GuideDatas::IsFinished()) After(kItemsSeen, [this] { UpdateActive("razi_ui_yindao_fanhui_anniu", true); });
  if (Mode() == EMatchMode::EMatchModeLegionWar)
    for (const auto board : {BoardId::WarWeek, BoardId::WarMonth}) RankBoards::Ins().Show(board);
  else
    DepotStageEvent::SendToServerGetWeekRank();
  const bool melee = IsMelee();  // there are no sides
  const BattleReportDataManager& reports = BattleReportDataManager::Ins();
  const auto* own = reports.MySelfReprot();
  // Both labels get their text whatever the outcome; nothing here chooses between them. In a melee
  // they say the same.
  UpdateLabel("MainVictorySprite", melee ? MeleeOutcome() : L("ID_Battle_Won"));
  UpdateLabel("MainFailSprite", melee ? MeleeOutcome() : L(reports.IsEven() ? "ID_Battle_Even" : "ID_Battle_Lost"));
  UpdateActive("AwardStatisticsBtn", Mode() != EMatchMode::EMatchModeCustom);
  const auto& scores = reports.ArenaReportData->battleScore;
  // The score line needs the player's own entry and exactly two scores. Their sum must be above 0,
  // which also keeps the division below from dividing by zero: after 0:0 the line is hidden.
  const bool counted = own && scores.size() == 2 && scores[0] + scores[1] > 0 && !melee;
  // Any camp other than 0 counts as 1, so camp and 1 - camp are always valid indices into the two
  // scores.
  const std::size_t camp = own && own->camp != 0 ? 1 : 0;
  UpdateLabel("Mycursocre", counted ? FinalScore(scores[camp]) : "");
  UpdateLabel("Othercurscore", counted ? FinalScore(scores[1 - camp]) : "");
  UpdateActive("ScoreLine", counted);
  // At 300:100 the side with 300 gets a share of 0.75.
  if (counted) SplitScoreLine(float(scores[camp]) / float(scores[0] + scores[1]));
}

void BattleResultMainUILogic::SplitScoreLine(float own) {
  const auto line = Find<engine::Sprite>("MyRankLine");
  const auto mark = Find<engine::Node>("TagSprite");
  if (!line || !mark) return;
  // The mark's position is counted from the middle of the line: with a width of 400 and a share of
  // 0.75 it stands 100 to the right, with 0.5 at 0.
  line->fillAmount = own;
  mark->SetLocalPosition({line->size.x * (own - 0.5f), 0, 0});
}

// After a guild war, its leaders are shown instead.
void BattleResultMainUILogic::OnBoard(std::uint32_t board) {
  // The event names the board that changed, so other boards and other modes are ignored.
  if (Mode() != EMatchMode::EMatchModeLegionWar || (board != BoardId::WarWeek && board != BoardId::WarMonth)) return;
  const bool week = board == BoardId::WarWeek;
  const char* const label = week ? "WeekLeader" : "MonthLeader";
  const auto leaders = RankBoards::Ins().Of(board).Entries();
  if (leaders.empty()) return UpdateLabel(label, L("ID_LegionWarDataNull"));
  // The score is copied, since the local list of leaders is gone if the role's details arrive
  // after this function has returned.
  const auto show = [this, label, week, score = leaders[0].score](const OtherRoleInfo& leader) {
    const auto& about = leader.about;
    if (!about.RoleName.empty())
      UpdateLabel(label, Format(L(week ? "ID_BattleWarWeek" : "ID_BattleWarMonth"), about.RoleName,
                                about.army_name.empty() ? "–" : about.army_name, score));
  };
  // A board names its leader only by id, so the label is written once the role's details are
  // there. Without a name it stays as it was.
  OtherRoles::Ins().GetOtherRoleInfo(leaders[0].who, {*this, show});
}

void BattleResultMainUILogic::OnWeekResult(const PROTO_RANK::TSM_WEEK_RESULT& best) {
  // Kept in a member because ShowWeek runs from later callbacks, when this parameter no longer
  // exists.
  mWeek = best;
  if (best.hurt_top->value == 0 || best.kill_top->value == 0) return;  // no battles this week yet
  // Each answer calls ShowWeek, in whichever order they come. The one that finds both names known
  // writes the label.
  for (const std::string& role : {best.kill_top->role_id, best.hurt_top->role_id})
    OtherRoles::Ins().GetOtherRoleInfo(role, {*this, [this](const OtherRoleInfo&) { ShowWeek(); }});
}

// Shows the best players of the week, as soon as both names are known.
void BattleResultMainUILogic::ShowWeek() {
  // Looks up what is known by now; an empty name means that the role's details are still to come.
  const auto name = [](const PROTO_RANK::TRANK_TOP& top) {
    const auto known = OtherRoles::Ins().GetOtherRoleInfo(top.role_id);
    return known ? std::string(known->about.RoleName) : std::string();
  };
  // A vehicle without a row in the tables appears as "--" and doesn't hold back the label.
  const auto vehicle = [](const PROTO_RANK::TRANK_TOP& top) {
    const auto* row = GetMetaData<StdVehicle>(top.vehicle_id);
    return row ? LParsed(row->name) : "--";
  };
  const PROTO_RANK::TRANK_TOP &kills = *mWeek.kill_top, &damage = *mWeek.hurt_top;
  if (name(kills).empty() || name(damage).empty()) return;
  UpdateLabel("CommonData", Format(L("ID_BattleWeekOfShow"), name(kills), kills.value, vehicle(kills), name(damage),
                                   damage.value, vehicle(damage)));
}

ReportPanel::Shown BattleResultMainUILogic::Report() const { return BattleReportDataManager::Ins().ShownArena(); }
bool BattleResultMainUILogic::HasReport() const { return BattleReportDataManager::Ins().ArenaReportData.has_value(); }
bool BattleResultMainUILogic::IsMelee() const { return Mode() == EMatchMode::EMatchModeNormalScuffle; }
// In a melee, the upper half of the places.
bool BattleResultMainUILogic::IsGood() const {
  if (!IsMelee()) return Won();
  const auto report = BattleReportDataManager::Ins().ShownArena();
  // Of 12 places, 6 is still good (12 <= 12) and 7 isn't (14 > 12). With an odd number the middle
  // place falls short: of 5, place 3 gives 6 > 5.
  return 2 * report.OwnPlace() <= int(report.places.size());
}
bool BattleResultMainUILogic::Won() const { return BattleReportDataManager::Ins().VictoryorLoser(); }
// Afterwards HasReport is false and Mode() gives 0, so nothing that depends on the report should
// be reloaded.
void BattleResultMainUILogic::Forget() { BattleReportDataManager::Ins().ArenaReportData.reset(); }
