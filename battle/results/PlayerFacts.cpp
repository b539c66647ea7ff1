/*
 * Brings players from two sources, the roster of a battle and its report, into one form for lists.
 * PlayerCamps::Of first finds out which side counts as the own one, then converts the players and
 * numbers the teams of each side. The sorting methods work in place on the finished sides.
 */
#include "battle/results/PlayerFacts.h"

#include "battle/arena/BattleReportDataManager.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <utility>

using namespace BATTLEPROP;

// A report knows nothing of loading or of the state of a vehicle, so `dead`, `index` and `loaded`
// keep their defaults.
PlayerFacts PlayerFacts::Of(const PROTO_ARENA_LOGIC::TRoleReport& report, int place, std::uint32_t ownCamp) {
  return {.roleId = report.roleID,
          .name = report.roleName,
          .guild = report.army_name,
          .place = place,
          .rank = report.level,
          .vip = report.vipLevel,
          .country = report.countryId,
          .vehicle = report.stdVehicleID,
          .vehicleGrade = report.vehicleRank,
          .kills = StatOf(report, EBattleStatAtkKill),
          .damage = StatOf(report, EBattleStatAtkOut),
          .assists = StatOf(report, EBattleStatAssistAtk),
          .deaths = StatOf(report, EBattleStatDie),
          .score = report.scuffle_score,
          .team = report.teamMatch,
          .mvp = report.mvp,
          .own = GlobalDatas::Datas().IsSelf(report.roleID),
          .ownCamp = report.camp == ownCamp,
          .ladderScore = report.rankScore,
          .ladderChange = report.incRankScore,
          .titles = {report.titles.begin(), report.titles.end()}};
}

// Place, grade of the vehicle, medal and change of score keep their defaults, as they aren't taken
// from the roster.
PlayerFacts PlayerFacts::Of(const LoadingPlayerInfo& player, std::uint32_t ownCamp) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  // Without an arena or a vehicle the player simply doesn't count as dead.
  const Ref<VehicleBase> vehicle = arena ? arena->GetVehicle(int(player.Player.roleIndex)) : nullptr;
  const bool nameless = GameArenaManager::IsPveBattleMode() && player.Camp != ownCamp;  // as over their vehicles
  return {.roleId = player.Player.roleId,
          .name = nameless ? L("ID_Enemy") : std::string(player.Player.rolename),
          .guild = player.Player.army_name,
          .rank = player.Player.Level,
          .vip = player.Player.vip_level,
          .country = player.Player.Country,
          .vehicle = player.Player.stdVehidleID,
          .kills = std::uint32_t(player.KillCount),
          .damage = std::uint32_t(player.DamageCount),
          .assists = std::uint32_t(player.SupportCount),
          .deaths = std::uint32_t(player.DeathCount),
          .score = player.MeleeScore,
          .team = player.Player.match_team,
          .own = player.LocalPlayer,
          .ownCamp = player.Camp == ownCamp,
          .dead = vehicle && vehicle->IsDie(),
          .index = player.Player.index,
          .loaded = player.Process,
          .ladderScore = player.Player.rankScore,
          .titles = {player.Player.titles.begin(), player.Player.titles.end()}};
}

// Goes over the players twice: first to collect the numbers in use, then to replace them. If one
// side has teams 7 and 12, they become 1 and 2. Players with 0 joined alone and keep it.
void NumberTeams(std::vector<PlayerFacts>& players) {
  std::map<std::pair<bool, std::uint32_t>, std::uint32_t> numbers;  // by side and the server's number
  for (const PlayerFacts& player : players)
    if (player.team) numbers[{player.ownCamp, player.team}] = 0;
  std::uint32_t next[2] = {};  // of each side
  // The map is sorted by side and then by the server's number, so the new numbers follow the old
  // order, whatever the order of the players.
  for (auto& [team, number] : numbers) number = ++next[team.first];
  for (PlayerFacts& player : players)
    if (player.team) player.team = numbers[{player.ownCamp, player.team}];
}

PlayerCamps PlayerCamps::Of(const std::vector<LoadingPlayerInfo>& roster) {
  PlayerCamps camps;
  if (roster.empty()) return camps;
  const auto local = std::ranges::find_if(roster, &LoadingPlayerInfo::LocalPlayer);
  const Ref<VehicleBase> watched = VehicleLocalPlayer::GetVehicle();  // in a room, spectators can change sides
  // The local player's side comes first, then that of the watched vehicle, then that of the first
  // entry. The last one is why an empty roster has to return earlier.
  const std::uint32_t own = local != roster.end() ? local->Camp
                            : watched             ? std::uint32_t(watched->ArenaCamp)
                                                  : roster.front().Camp;
  for (const LoadingPlayerInfo& player : roster)
    if (!player.Player.rolename.empty())  // the convoy's truck has no player
      (player.Camp == own ? camps.own : camps.others).push_back(PlayerFacts::Of(player, own));
  for (auto* camp : {&camps.own, &camps.others}) {
    NumberTeams(*camp);
    if (camp->size() == 1) camp->front().team = 0;  // other servers may number everybody
  }
  return camps;
}

// Rounds up, so the first half gets the odd player: of 5, three go to `own` and two to `others`.
PlayerCamps PlayerCamps::SplitInHalves(const std::vector<LoadingPlayerInfo>& roster) {
  PlayerCamps halves;
  for (const LoadingPlayerInfo& player : roster) {
    auto& half = halves.own.size() < (roster.size() + 1) / 2 ? halves.own : halves.others;
    // Each player is passed their own camp as the own one. So `ownCamp` is true for everybody, and
    // nobody's name is replaced by that of an enemy.
    half.push_back(PlayerFacts::Of(player, player.Camp));
    half.back().team = 0;
  }
  return halves;
}

// Players who joined alone have 0 and come first. Within a team the previous order stays.
void PlayerCamps::SortByMatchTeam() {
  for (auto* camp : {&own, &others}) std::ranges::stable_sort(*camp, {}, &PlayerFacts::team);
}
void PlayerCamps::SortByMerit() {
  // Compares kills first, then damage, then assists: 3 kills with 100 damage rank above 2 kills
  // with 900. Equal players keep their order, so rows don't swap without a reason.
  const auto merit = [](const PlayerFacts& player) { return std::tuple(player.kills, player.damage, player.assists); };
  for (auto* camp : {&own, &others}) std::ranges::stable_sort(*camp, std::greater(), merit);
}
