#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/social/guild/Guilds.h"

#include <cstdint>
#include <vector>

namespace localserver {

enum WarError : std::uint32_t {
  eWar_TooNew = 4471,      // they have just joined their guild
  eWar_OtherGuild = 4472,  // a team is of one guild
};

// What guilds do against each other. A guild has what its five best have, so that three can win against thirty.
class GuildWar {
public:
  static constexpr EMatchMode kMode = EMatchMode::EMatchModeLegionWar;
  enum Board : std::uint32_t {
    PersonWeek = 24,
    PersonMonth = 25,
    LegionWeek = 26,
    LegionMonth = 27
  };  // rows of StdRank

  explicit GuildWar(Lobby& lobby);

  Guild Need(const Player& player) const;  // the guild for which they can fight; refuses players who can't yet

  void Count(const BattleResult& result);
  std::uint32_t BattlesLeft(const Player& player) const;  // of today, that still count

  struct Sum {
    std::uint32_t points = 0, kills = 0, wins = 0, battles = 0, best = 0;  // how often they were the best of all
  };
  Sum Of(RoleId role, Board guilds) const;  // in the week or month that runs
  // The week or month that runs, if anybody has fought, or all months before, the latest first.
  PROTO_ARMY_FRAME::TSM_ARMY_BATTLE_ASK RecordsOf(const Guild& guild, PROTO_ARMY_FRAME::EArmyBattleData which) const;

  void RewardEnded(RoleId role) const;  // their share of their guild's reward; once each
  void Forget(const Guild& guild) const;

private:
  PROTO_ARMY_FRAME::TArmyBattleData Record(const Guild& guild, Board board, std::int64_t period) const;
  Lobby& lobby_;
};

}  // namespace localserver
