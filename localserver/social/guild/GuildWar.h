#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/social/guild/Guilds.h"

#include <cstdint>
#include <vector>

namespace localserver {

enum WarError : std::uint32_t {
  eWar_TooNew = 4471,      // the player has only just joined their guild
  eWar_OtherGuild = 4472,  // the members of a team are in different guilds
};

// Battles between guilds. A guild's score is the sum of its five best members, so that small guilds can win.
class GuildWar {
public:
  static constexpr EMatchMode kMode = EMatchMode::EMatchModeLegionWar;

  explicit GuildWar(Lobby& lobby);

  Guild Need(const Player& player) const;  // the player's guild; refuses players who can't take part yet

  void Count(const BattleResult& result);
  std::uint32_t BattlesLeft(const Player& player) const;  // that still count today

  struct Sum {
    // `best`: how often the player was the best of all.
    std::uint32_t points = 0, kills = 0, wins = 0, battles = 0, best = 0;
  };
  Sum Of(RoleId role, std::uint32_t guildBoard) const;  // in the current week or month
  // The current week or month, if the guild has fought in it, or all past months, latest first.
  PROTO_ARMY_FRAME::TSM_ARMY_BATTLE_ASK RecordsOf(const Guild& guild, PROTO_ARMY_FRAME::EArmyBattleData which) const;

  void RewardEnded(RoleId role) const;  // the player's share of their guild's reward; only once
  void Forget(const Guild& guild) const;

private:
  PROTO_ARMY_FRAME::TArmyBattleData Record(const Guild& guild, std::uint32_t board, std::int64_t period) const;
  Lobby& lobby_;
};

}  // namespace localserver
