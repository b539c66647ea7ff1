// The guild war: who can take part, when, and the leaderboard.
#include "base/Clock.h"
#include "localserver/battle/Fights.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/match/Calendar.h"
#include "localserver/match/Scores.h"
#include "localserver/match/Teams.h"
#include "localserver/social/Abstracts.h"
#include "localserver/social/guild/GuildWar.h"
#include "protocol/PROTO_ARMYBATTLE.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/lobby/Errors.h"
#include "tables/row_names.h"
#include "tables/rows_match.h"

using namespace localserver;
using namespace PROTO_ARMY_FRAME;

namespace {

constexpr auto kWarMode = std::uint32_t(GuildWar::kMode);

bool IsWar(const StdTeamMode& mode) { return mode.battle_mode == std::int64_t(kWarMode); }

// Without a time if the server's calendar has no war: games then show that it is closed.
void SendHours(const Player& player) {
  // The number of battles left is sent in any case, even when the times below stay unset.
  PROTO_ARMYBATTLE::TSM_ARMYBATTLE_INFO hours{.lastCount = player.lobby.Part<GuildWar>().BattlesLeft(player)};
  if (const auto open = player.lobby.Part<Calendar>().Opening(kWarMode)) {
    // Both shown times are derived from the beginning of the opening, not from its end.
    hours.showBeginTime = std::uint32_t(Midnight(0, open->first));
    hours.showEndTime = std::uint32_t(Midnight(1, open->first) - 1);
    hours.beginTime = std::uint32_t(open->first);
    // The calendar's end is the first second after the war: an opening until 79200 is sent as
    // 79199.
    hours.endTime = std::uint32_t(open->second - 1);  // its last second
  }
  player.Send(std::move(hours));
}
void SendHoursToAll(Lobby& lobby) { lobby.ForAll(SendHours); }

void SendGuilds(const Player& player, const TCM_ARMY_BATTLE_RANK& request) {
  // The answer writes each `who` as a guild's id, so other boards are refused.
  if (request.RankID != BoardId::GuildWarWeek && request.RankID != BoardId::GuildWarMonth)
    throw Refused(eGuild_NotFound);
  const Scores& scores = player.lobby.Part<Scores>();
  const auto guild = player.lobby.Part<Guilds>().Of(player.role);
  // A player without a guild still gets the leaderboard, with a default place as their own.
  const Scores::Place own = guild ? scores.Of(request.RankID, guild->id) : Scores::Place{};
  TSM_ARMY_BATTLE_RANK answer{.RankID = request.RankID, .RankIdx = own.place, .RankValue = own.points};
  for (const Scores::Place& one : scores.Places(request.RankID, request.FromIdx, request.ToIdx))
    answer.ArmyRankDataList.push_back({.ArmyID = std::to_string(one.who), .Score = one.points, .RankIdx = one.place});
  player.Send(std::move(answer));
}

// The players of a team must be members of one guild. Members of a guild are on the same side.
void AdmitFighters(Lobby& lobby) {
  // Refuses unless both players are in the same guild, and returns that guild. `other` having no
  // guild counts as a different one.
  const auto sameGuild = [&lobby](const Player& player, RoleId other) {
    const Guild guild = lobby.Part<GuildWar>().Need(player);
    const auto theirs = lobby.Part<Guilds>().Of(other);
    if (!theirs || theirs->id != guild.id) throw Refused(eWar_OtherGuild);
    return guild;
  };
  lobby.Part<Matchmaker>().AddCondition(
      [&lobby, sameGuild](const StdTeamMode& mode, const std::vector<Matchmaker::Fighter>& fighters, MatchUnit& unit) {
        if (!IsWar(mode)) return;
        // Comparing each fighter with the first is enough to show that all share one guild. The
        // first is compared with itself too, so a single fighter also passes through Need and sets
        // `unit.guild`. With an empty list, front() isn't reached.
        for (const Matchmaker::Fighter& one : fighters)
          unit.guild = sameGuild(lobby.Of(one.role), fighters.front().role).Uid();
      });
  lobby.Part<Teams>().OnJoin([&lobby, sameGuild](const Player& player, const Teams::Team& team) {
    if (!IsWar(*team.mode)) return;
    if (!lobby.Part<Calendar>().IsOpen(kWarMode)) throw Refused(eTeam_Closed);
    // The captain stands for the whole team: as everyone who joins is compared with them, the
    // members share one guild. The returned guild isn't needed here.
    sameGuild(player, team.captain);
  });
  // Who leaves the guild also leaves its team, which couldn't begin a battle with them.
  lobby.Part<Guilds>().OnLeft([&lobby](const Player& player, const Guild&, bool) {
    Teams& teams = lobby.Part<Teams>();
    const Teams::Team* team = teams.Of(player.role);
    // Teams for other modes may mix guilds, so they keep the player.
    if (!team || !IsWar(*team->mode)) return;
    // The callback receives a const player, so Exit is given a copy that isn't const.
    Player member = player;
    teams.Exit(member);
  });
}

void ShowFighters(Lobby& lobby) {
  GuildWar& war = lobby.Part<GuildWar>();
  // The callback asks for the sums each time an abstract is built, so results counted in the
  // meantime show up without any update here.
  lobby.Part<Abstracts>().parts.push_back([&war](const Player& player, PROTO_ROLEABSTRACT::stRoleAbstract& shown) {
    const GuildWar::Sum week = war.Of(player.role, BoardId::GuildWarWeek),
                        month = war.Of(player.role, BoardId::GuildWarMonth);
    shown.armybattle_score_week = week.points;
    shown.armybattle_score_month = month.points;
    shown.armybattle_win_week = week.wins;
    shown.armybattle_win_month = month.wins;
    shown.armybattle_mvp_week = week.best;
    shown.armybattle_mvp_month = month.best;
    shown.armybattle_count_week = week.battles;
    shown.armybattle_count_month = month.battles;
  });
}

}  // namespace

// Connects the war to the rest of the lobby. Results flow from Fights into GuildWar::Count, and
// the abstracts and leaderboards are read from what has been counted. The callbacks keep
// references to parts of the lobby, which must therefore outlive them.
void WarFeature(Lobby& lobby) {
  GuildWar& war = lobby.Part<GuildWar>();
  Guilds& guilds = lobby.Part<Guilds>();
  AdmitFighters(lobby);
  ShowFighters(lobby);
  lobby.Part<Fights>().OnEnded([&war](BattleResult& result) { war.Count(result); });
  // A dissolved guild is passed to GuildWar as well, since the war keeps its own data about
  // guilds.
  guilds.OnEnded([&war](const Guild& guild) { war.Forget(guild); });
  lobby.OnNewDay([&war](const Player& player) { war.RewardEnded(player.role); });
  lobby.OnEnter(SendHours);  // also to players without a guild, who don't ask: the hall tells them of the war
  lobby.OnNewDay(SendHours);
  // Players who are online learn of changed hours at once, without having to enter again.
  OnServerFileChange(lobby, Calendar::kFile, [&lobby] { SendHoursToAll(lobby); });

  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_ARMYBATTLE, PROTO_ARMYBATTLE::CM_ARMYBATTLE_INFO,
           [](Player& player) { SendHours(player); });
  lobby.On([&](Player& player, const TCM_ARMY_BATTLE_ASK& request) {
    // Need refuses players without a guild here, unlike the leaderboard below, which they can see.
    player.Send(war.RecordsOf(guilds.Need(player), request.requireType));
  });
  lobby.On([](Player& player, const TCM_ARMY_BATTLE_RANK& request) { SendGuilds(player, request); });

  lobby.Cheat("war", [&lobby](Player&, const Lobby::Words&) {
    // Opens the war before sending the hours, since SendHours reads them from the calendar; in the
    // other order, games would still show the old ones.
    lobby.Part<Calendar>().OpenFor(kWarMode, Clock::kHour);
    SendHoursToAll(lobby);
    return std::string("The guild war is open for an hour");
  });
}
