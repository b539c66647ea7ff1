/*
 * Turns a player's summary into what screens show: presence, ladder grades, hit rate and title.
 * Scores and ids are looked up in the tables, and a missing row gives an empty name or the icon
 * for no grade. Nothing is stored, so the answers follow the summary, the season and the unlocked
 * functions at the time of the call.
 */
#include "state/social/people/OtherRoleInfo.h"

#include "core/state/GlobalDatas.h"
#include "resources/looks/Players.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/ladder/SeasonDataManager.h"
#include "tables/rows_ranking.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr auto kLadder = std::int32_t(FunctionType::HighLadderBattle);
constexpr const char* kNoGrade = "Icon_Sports0";
}  // namespace

PersonState OtherRoleInfo::State() const {
  // The two fields use different scales: 1 means present in `online` but waiting in `fight`, while
  // 2 means fighting in both. Presence is tested first, so an offline player whose `fight` is
  // still 2 stays Offline.
  constexpr std::uint32_t kHere = 1, kWaits = 1, kFights = 2;
  if (about.online != kHere && about.online != kFights) return PersonState::Offline;
  if (about.online == kFights || fight == kFights) return PersonState::Fights;
  return fight == kWaits ? PersonState::Waits : PersonState::Here;
}

bool OtherRoleInfo::HasLadder() const {
  // Others are judged by level alone; for the player's own role the function must also be
  // unlocked.
  return FunctionUnlockManager::FunctionSatisfyUnlockLevel(kLadder, about.Level) &&
         (roleId != GlobalDatas::Datas().Uid || FunctionUnlockManager::QueryFunctionUnlockState(kLadder));
}
std::uint32_t OtherRoleInfo::LadderScore() const {
  return SeasonDataManager::Ins().IsSingleOrTeam ? about.rank_single : about.rank;
}
const StdSports* OtherRoleInfo::Sports() const { return UICommonUtil::GetRank(LadderScore()); }
const StdTeamSports* OtherRoleInfo::TeamSports() const { return UICommonUtil::GetTeamRank(about.rank_team); }
std::string OtherRoleInfo::rank_SportName() const { return Sports() ? L(Sports()->name) : ""; }
std::string OtherRoleInfo::rank_TeamSportName() const { return TeamSports() ? L(TeamSports()->name) : ""; }
std::string OtherRoleInfo::rank_SportIcon() const { return Sports() && HasLadder() ? Sports()->icon : kNoGrade; }
std::string OtherRoleInfo::rank_TeamSportIcon() const {
  return TeamSports() && HasLadder() ? TeamSports()->icon : kNoGrade;
}
bool OtherRoleInfo::IsBetterInTeam() const {
  // A tie goes to the team ladder. Without separate ladders this is false, and the icon comes from
  // `rank`.
  return SeasonDataManager::Ins().IsSingleOrTeam && about.rank_team >= LadderScore();
}
std::string OtherRoleInfo::rank_NewSportIcon() const {
  return IsBetterInTeam() ? rank_TeamSportIcon() : rank_SportIcon();
}

float OtherRoleInfo::atk_hit_rate() const {
  if (!about.atk_count) return 0;
  // The cast to int cuts instead of rounding: 2 hits of 3 give 6666 and so 66.66.
  return float(int(float(about.atk_hit) / float(about.atk_count) * 10000)) / 100;
}

// Converts hundredths of a percent. Rounds slightly downwards, so that a rate below 50% is never shown as 50.
float OtherRoleInfo::GetRate(std::uint32_t value) {
  // 4996 becomes 49.92 and is shown as 49.9, where plain rounding would give 50; 5000 becomes
  // 49.96 and still gives 50.
  const float leaning = float(value) * 0.01f - 0.04f;
  // For 0 the rounding yields a negative zero; max returns its first argument on a tie, so a plain
  // 0 comes out.
  return std::max(0.f, float(std::nearbyint(double(leaning) * 10) / 10));
}

const StdTitle* OtherRoleInfo::Title() const { return GetMetaData<StdTitle>(about.title); }
std::string OtherRoleInfo::TitleName() const { return Title() && Title()->ShowName == 1 ? L(Title()->Titlename) : ""; }
