/*
 * Makes the bans in the database match a list of player names, at the start through Do and again
 * when the file changes. Listed players get the end of their ban, and those still banned leave
 * their battle and are kicked. Bans of players who aren't listed are lifted.
 */
#include "localserver/World.h"
#include "localserver/battle/Fights.h"
#include "localserver/lobby/Accounts.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_ROOM_MAIN.h"

#include <algorithm>

using namespace localserver;

namespace {

constexpr const char* kBanned = "banned.tsv";

// Banned players are disconnected at once. Those removed from the list can return.
void ApplyBans(Lobby& lobby) {
  // As a Unix time this lies in the year 2096.
  constexpr std::int64_t kForGood = 4'000'000'000;
  Accounts& accounts = lobby.Part<Accounts>();
  if (!HasColumns(lobby, kBanned)) {
    if (!accounts.Banned().empty()) ReportException(kBanned, "can't be read: everybody stays banned who is");
    return;
  }
  std::vector<RoleId> banned;
  for (const DataRow& row : ServerRows(lobby, kBanned, Faulty::Kept)) {
    if (row.Text("name").empty()) continue;
    const auto role = lobby.db.First<RoleId>("SELECT id FROM role WHERE name = ?", row.Text("name"));
    if (!role) {
      row.Report("name", "is no player's name");
      continue;
    }
    accounts.Ban(*role, row.Day("until").value_or(kForGood));
    // A day in the past is stored too, but BannedUntil then returns 0, and the player isn't
    // kicked.
    if (accounts.BannedUntil(*role)) banned.push_back(*role);
  }
  // Must run after all rows are read, since it frees everybody who is missing from `banned`.
  for (const RoleId account : accounts.Banned())
    if (std::ranges::find(banned, account) == banned.end()) accounts.Ban(account, 0);
  for (const RoleId role : banned) {
    lobby.Part<Fights>().battles.Leave(lobby.Of(role).Uid());
    lobby.Kick(role, PROTO_ROOM_MAIN::ERefuseLoginReason_Locked);
  }
}

}  // namespace

// Banned players: data/server/banned.tsv, which takes effect within seconds.
void BanFeature(Lobby& lobby) {
  lobby.Do("bans", [&lobby] { ApplyBans(lobby); });
  OnServerFileChange(lobby, kBanned, [&lobby] { ApplyBans(lobby); });
}
