// Statistics of ranked battles, by season. The profile shows those of all time (CareerFeature.cpp).
#include "localserver/activities/Seasons.h"
#include "localserver/battle/Fights.h"
#include "localserver/garage/Garage.h"
#include "localserver/match/Ladder.h"
#include "localserver/match/Scores.h"
#include "protocol/PROTO_CAREER.h"
#include "protocol/PROTO_CMD_TYPE.h"

#include <algorithm>
#include <map>
#include <utility>

using namespace localserver;

namespace {

namespace Career = PROTO_CAREER;

// Statistics that have the same number in battles.
constexpr Career::emCareerProp kCounted[] = {
    Career::emCareerProp_AtkCount,      Career::emCareerProp_AtkHit,      Career::emCareerProp_AtkKill,
    Career::emCareerProp_Detonation,    Career::emCareerProp_AtkOut,      Career::emCareerProp_KillFirst,
    Career::emCareerProp_KillDouble,    Career::emCareerProp_KillThird,   Career::emCareerProp_FirstOccupy,
    Career::emCareerProp_AssistAtk,     Career::emCareerProp_Die,         Career::emCareerProp_Lighter,
    Career::emCareerProp_OccupyFlag,    Career::emCareerProp_DefenceFlag, Career::emCareerProp_AssistFlag,
    Career::emCareerProp_DriveDistance, Career::emCareerProp_FirstLight};
// From here on `prop` is a vehicle, and its value the number of battles.
constexpr std::uint32_t kFirstVehicle = 10'000;

// The protocol's numbers of the ladders: 0 alone, 1 in a team.
std::uint32_t ModeOf(Ladder::Kind kind) { return kind == Ladder::kTeam; }

void Add(const Player& player, std::uint32_t mode, std::uint32_t prop, std::uint32_t more) {
  if (more)
    player.db.Run(
        "INSERT INTO career_season VALUES (?, ?, ?, ?, ?) ON CONFLICT DO UPDATE SET value = value + "
        "excluded.value",
        player.role, player.lobby.Part<Seasons>().Now(), mode, prop, more);
}

void Count(const Player& player, const BattleResult& result, const BattleResult::Of& of) {
  const std::uint32_t mode = ModeOf(Ladder::KindOf(std::uint32_t(of.report.teamMatch)));
  for (const Career::emCareerProp prop : kCounted) Add(player, mode, prop, of.Stat(BATTLEPROP::EBattleStat(prop)));
  Add(player, mode, Career::emCareerProp_SurvivalTime, of.Stat(BATTLEPROP::EBattleStatSurvivalTime));
  Add(player, mode, Career::emCareerProp_RankCount, 1);
  Add(player, mode, Career::emCareerProp_WinCount, result.Won(of));
  Add(player, mode, Career::emCareerProp_MVP, of.report.mvp == 1);
  Add(player, mode, std::uint32_t(of.report.stdVehicleID), 1);
}

// "@career" invents twelve ranked battles in this season, "@career team" twelve battles in a team.
std::string InventBattles(Player& player, const Lobby::Words& words) {
  using namespace PROTO_CAREER;
  const std::uint32_t mode = ModeOf(words.Text(0) == "team" ? Ladder::kTeam : Ladder::kAlone);
  constexpr std::pair<std::uint32_t, std::uint32_t> kMade[] = {
      {emCareerProp_RankCount, 12}, {emCareerProp_WinCount, 7},     {emCareerProp_AtkCount, 240},
      {emCareerProp_AtkHit, 96},    {emCareerProp_AtkKill, 21},     {emCareerProp_AssistAtk, 14},
      {emCareerProp_Die, 5},        {emCareerProp_AtkOut, 142'000}, {emCareerProp_Lighter, 18},
      {emCareerProp_OccupyFlag, 6}, {emCareerProp_MVP, 3},          {emCareerProp_SurvivalTime, 3400}};
  for (const auto& [prop, value] : kMade) Add(player, mode, prop, value);
  Add(player, mode, Garage::Chosen(player, 0).vehicle, 12);
  return "12 battles";
}

void KeepScore(const Player& player, std::int64_t season) {
  constexpr auto kScore = std::uint32_t(Career::emCareerProp_RankScore);
  for (const Ladder::Kind kind : {Ladder::kAlone, Ladder::kTeam}) {
    if (const std::int64_t score = player.lobby.Part<Ladder>().SeasonScoreOf(player, kind, season))
      player.db.Run("INSERT OR REPLACE INTO career_season VALUES (?, ?, ?, ?, ?)", player.role, season, ModeOf(kind),
                    kScore, score);
    else  // it may have sunk to 0 again
      player.db.Run("UPDATE career_season SET value = 0 WHERE role = ? AND season = ? AND mode = ? AND prop = ?",
                    player.role, season, ModeOf(kind), kScore);
  }
}

// Seasons are rows of StdRecord, which begin with January 2023. The cheat "@season" skips seasons in no time, so those
// before them are shown as earlier months.
Career::TCareerData Season(std::int64_t month, std::uint32_t mode) {
  constexpr std::int64_t kFirst = 2023 * 12;
  return {.SeasonID = std::uint32_t(std::max<std::int64_t>(month - kFirst + 1, 0)),
          .SeasonBegin = std::uint32_t(Scores::MonthBegins(month)),
          .SeasonEnd = std::uint32_t(Scores::MonthBegins(month + 1)),
          .ModeID = mode};
}

void SendSeasons(const Player& player) {
  constexpr std::int64_t kShown = 8 * 12;  // more don't fit into a message
  const std::int64_t now = player.lobby.Part<Seasons>().Now(), skipped = now - Scores::Month();
  KeepScore(player, now);
  std::map<std::pair<std::int64_t, std::uint32_t>, Career::TCareerData> seasons;
  // The game leaves out all seasons before the first one that it gets, so the first one is the month in which the
  // player joined.
  const auto created = player.db.First<std::int64_t>("SELECT created FROM role WHERE id = ?", player.role);
  const std::tm came = Clock::LocalDate(created.value_or(Clock::UnixTime()));
  const std::int64_t first =
      std::clamp<std::int64_t>((came.tm_year + 1900) * 12 + came.tm_mon, Scores::Month() - kShown + 1, Scores::Month());
  seasons[{first, 0}] = Season(first, 0);
  std::map<std::pair<std::int64_t, std::uint32_t>, std::uint32_t> most;  // battles of the vehicle driven most
  for (const auto& [season, mode, prop, value] :
       player.db.Rows<std::int64_t, std::uint32_t, std::uint32_t, std::uint32_t>(
           "SELECT season, mode, prop, value FROM career_season WHERE role = ? AND season > ? ORDER BY season, mode, "
           "prop",
           player.role, now - kShown)) {
    const std::pair key(season - skipped, mode);
    Career::TCareerData& data = seasons.try_emplace(key, Season(key.first, mode)).first->second;
    if (prop < kFirstVehicle) {
      data.PropList.push_back({.prop_id = prop, .prop_value = value});
    } else if (std::uint32_t& battles = most[key]; value > battles) {
      battles = value;
      data.VehicleID = prop;
    }
  }
  Career::TSM_CAREER message{.SeasonID = Season(Scores::Month(), 0).SeasonID};
  for (auto& [key, data] : seasons) message.CareerList.push_back(std::move(data));
  player.Send(std::move(message));
}

}  // namespace

void CareerSeasonFeature(Lobby& lobby) {
  lobby.Tables(
      "career seasons",
      {"CREATE TABLE career_season (role INTEGER, season INTEGER, mode INTEGER, prop INTEGER, value INTEGER NOT "
       "NULL, PRIMARY KEY (role, season, mode, prop)) WITHOUT ROWID"});
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) {
    if (result.matchMode != EMatchMode::EMatchModeLadder) return;
    for (const BattleResult::Of& of : result.seats)
      if (const RoleId role = RoleOf(of.role)) Count(lobby.Of(role), result, of);
  });
  lobby.Part<Seasons>().OnEnded(KeepScore);
  lobby.Cheat("career", InventBattles);
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_CAREER, Career::CM_CAREER_REQUEST, [](Player& player) { SendSeasons(player); });
}
