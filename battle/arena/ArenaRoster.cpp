/*
 * Keeps the list of a battle's players and the score of its sides, and answers questions about
 * both. Fill starts a new battle by replacing the list, and later updates find their entry through
 * Player by role index and ignore an index that isn't listed. Score updates reorder the same list,
 * so an entry's position is also the player's rank, which OwnPlace relies on.
 */
#include "battle/arena/ArenaRoster.h"

#include "battle/vehicle/BattleEvents.h"

#include <algorithm>

LoadingPlayerInfo* ArenaRoster::Player(std::uint32_t roleIndex) {
  const auto found = std::ranges::find(ArenaLoadingPlayers, roleIndex,
                                       [](const LoadingPlayerInfo& player) { return player.Player.roleIndex; });
  return found == ArenaLoadingPlayers.end() ? nullptr : &*found;
}

std::string ArenaRoster::WhoLeft(const std::string& bot) const {
  const auto found = std::ranges::find_if(
      ArenaLoadingPlayers, [&bot](const LoadingPlayerInfo& player) { return player.Player.rolename == bot; });
  return found == ArenaLoadingPlayers.end() ? "" : std::string(found->Player.roleId);
}

// Also forgets the scores and WinScroe of the battle before, so those have to be set after this
// call.
void ArenaRoster::Fill(const std::vector<PROTO_ARENA_LOADING::TArenaPlayer>& players, std::uint32_t selfIndex) {
  ArenaLoadingPlayers.clear();
  Scroes.clear();
  OwnStats.clear();
  WinScroe = 0;
  for (const auto& player : players)
    ArenaLoadingPlayers.push_back({.Player = player,
                                   .LocalPlayer = player.roleIndex == selfIndex,
                                   .Camp = player.camp,
                                   .Process = int(player.loadProgress)});
}

void ArenaRoster::ChangeVehicle(const PROTO_ARENA_LOGIC::TVehicleInfo& vehicle) {
  LoadingPlayerInfo* player = Player(vehicle.roleIndex);
  if (!player) return;
  player->Player.rolename = vehicle.PlayerName;
  player->Player.stdVehidleID = vehicle.StdVehicleID;
  // Raised only after both fields are written, since its handlers read the roster.
  BattleEvents::Ins().roster();
}

void ArenaRoster::UpdatePlayerStat(const PROTO_ARENA_LOGIC::TVehicleInfo& vehicle) {
  LoadingPlayerInfo* player = Player(vehicle.roleIndex);
  // An empty list leaves the counts as they are, but in any other list a missing statistic sets
  // its count to 0.
  if (!player || vehicle.stats.empty()) return;
  const auto value = [&vehicle](std::uint32_t stat) {
    const auto found = std::ranges::find(vehicle.stats, stat, &PROTO_ARENA_LOGIC::TStat::statID);
    return found == vehicle.stats.end() ? 0 : int(found->value);
  };
  constexpr std::uint32_t kKills = 3, kDamage = 5, kAssists = 38, kDeaths = 39;
  player->KillCount = value(kKills);
  player->DeathCount = value(kDeaths);
  player->SupportCount = value(kAssists);
  player->DamageCount = value(kDamage);
}

// The reference points into Scroes, so creating another side's entry can invalidate it.
GameScroe& ArenaRoster::GetGameScroe(int camp) {
  const auto found = std::ranges::find(Scroes, camp, &GameScroe::Camp);
  return found != Scroes.end() ? *found : Scroes.emplace_back(GameScroe{.Camp = camp});
}

float ArenaRoster::WinPrograss(const GameScroe& score) const {
  // The divisor is at least 1, so a WinScroe of 0 can't divide by zero. With 150 of 200 points the
  // result is 0.75.
  return std::clamp(float(score.Scroe) / std::max(1.f, WinScroe), 0.f, 1.f);
}

ArenaRoster::Kills ArenaRoster::KillsOf(int camp) const {
  Kills kills;
  for (const GameScroe& score : Scroes) (score.Camp == camp ? kills.own : kills.others) += score.KillCount;
  return kills;
}

void ArenaRoster::UpdateScore(std::uint32_t roleIndex, std::uint32_t score) {
  if (LoadingPlayerInfo* player = Player(roleIndex)) player->MeleeScore = score;
  // Players with equal scores keep their order. Sorting moves the entries, so a pointer from
  // Player may show somebody else afterwards.
  std::ranges::stable_sort(ArenaLoadingPlayers, std::greater(), &LoadingPlayerInfo::MeleeScore);
}

int ArenaRoster::OwnPlace() const {
  const auto own = std::ranges::find(ArenaLoadingPlayers, true, &LoadingPlayerInfo::LocalPlayer);
  return own == ArenaLoadingPlayers.end() ? 0 : int(own - ArenaLoadingPlayers.begin()) + 1;
}
