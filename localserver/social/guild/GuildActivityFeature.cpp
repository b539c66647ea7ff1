// An event in which guilds collect items. Those that have collected most get prizes.
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_ARMY_ACTIVITY.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ERROR.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/store.h"

#include <algorithm>
#include <set>

using namespace localserver;
namespace collect = PROTO_ARMY_ACTIVITY;  // some of its names also exist in PROTO_ARMY_FRAME

namespace {

constexpr const char* kCollection = "collection";

void SendOwn(const Player& player, const Guild& guild) {
  const Scores& scores = player.lobby.Part<Scores>();
  collect::TSM_DONATE_ROLE own;
  own.Integral.Make() = {.RoleID = player.Uid(), .RoleIntegral = scores.Of(BoardId::Collectors, player.role).points};
  player.Send(std::move(own));
  player.Send(collect::TSM_DONATE_ARMY{.ArmyIntegral = scores.Of(BoardId::GuildCollection, guild.id).points});
}

// The player's own points are sent first: other games add their increase to the old list.
void SendMembers(const Player& player) {
  const Guilds& guilds = player.lobby.Part<Guilds>();
  const Guild guild = guilds.Need(player);
  SendOwn(player, guild);
  collect::TSM_DONATE_MEMBER all;
  for (const Guilds::Member& one : guilds.Members(guild))
    all.Integral.push_back({.RoleID = std::to_string(one.role),
                            .RoleIntegral = player.lobby.Part<Scores>().Of(BoardId::Collectors, one.role).points});
  player.Send(std::move(all));
}

// Always begins with the first place, whatever the request says: the game only keeps the latest list, and looks there
// for the player's own guild.
void SendGuilds(const Player& player, const collect::TCM_RANK_REQUEST& request) {
  constexpr std::uint32_t kShown = 100;
  const Guilds& guilds = player.lobby.Part<Guilds>();
  const Scores& scores = player.lobby.Part<Scores>();
  const std::uint32_t last =
      request.count ? std::clamp(request.from_idx, 1u, kShown) + std::min(request.count, kShown) - 1 : 0;
  std::vector<Scores::Place> places = scores.Places(BoardId::GuildCollection, 1, std::min(last, kShown));
  if (const auto own = guilds.Of(player.role)) {
    const Scores::Place there = scores.Of(BoardId::GuildCollection, own->id);
    if (there.place > places.size()) places.push_back(there);
  }
  collect::TSM_RANK_RESULT list;
  for (const Scores::Place& one : places)
    if (const auto guild = guilds.Find(one.who)) {
      const auto about = guilds.Describe(*guild);
      list.List.push_back({.Rank = one.place,
                           .ID = about.ID,
                           .Name = about.Name,
                           .Member = about.Member,
                           .MasterID = about.MasterID,
                           .DonateIntegral = one.points});
    }
  player.Send(std::move(list));
}

void Collect(Player& player, const collect::TCM_DONATE& request) {
  const Guild guild = player.lobby.Part<Guilds>().Need(player);
  const StdOther* row = GetMetaData<StdOther>(OtherRow::GuildCollectionItem);
  const auto run = player.lobby.Part<Activities>().Now(player, kCollection);
  if (!row || !run || !run->IsOn()) throw Refused(PROTO_ERROR::eRoom_Army_ActivityNotOpen);
  if (request.count == 0) throw Refused(PROTO_ERROR::eRoom_Army_Activity_Number_Err);
  player.Pay({row->type_int, request.count});
  player.lobby.Part<Scores>().Add(BoardId::Collectors, player.role, request.count);
  player.lobby.Part<Scores>().Add(BoardId::GuildCollection, guild.id, request.count);
  Did(player, PROTO_TASKCOND::ETaskCondType_ArmyActivityDonate, request.count);
  SendOwn(player, guild);
}

// All members who have donated get the reward for their guild's place, and so do those who were expelled. A player with
// two guilds gets the better reward.
void MailPrizes(Lobby& lobby, const Run& run) {
  const std::int64_t least = lobby.Part<Activities>().LeastFor(kCollection, run);
  const Scores& scores = lobby.Part<Scores>();
  const Guilds& guilds = lobby.Part<Guilds>();
  std::set<RoleId> rewarded;
  for (const Scores::Place& one : scores.Places(BoardId::GuildCollection, 1, Scores::kPage, run.begin)) {
    const auto reward = [&](RoleId role) {  // those that the event names, as games show them
      if (rewarded.insert(role).second) scores.Reward(role, std::uint32_t(run.param), one.place, kCollectionMail);
    };
    const auto guild = guilds.Find(one.who);
    if (!guild || one.points < least) continue;
    for (const Guilds::Member& member : guilds.Members(*guild))
      if (scores.Of(BoardId::Collectors, member.role, run.begin).place) reward(member.role);
    for (const auto role : lobby.db.Rows<RoleId>("SELECT one.role FROM expelled_collector AS one JOIN role ON role.id "
                                                 "= one.role WHERE begins = ? AND guild = ?",
                                                 run.begin, guild->id))
      reward(role);
  }
  lobby.db.Run("DELETE FROM expelled_collector WHERE begins <= ?", run.begin);
}

// The donations stay with the guild. Who leaves it is told so, but who is expelled keeps their share.
void EndDonations(const Player& player, const Guild& guild, bool expelled) {
  Scores& scores = player.lobby.Part<Scores>();
  if (expelled && scores.Of(BoardId::Collectors, player.role).place)
    player.db.Run("INSERT OR IGNORE INTO expelled_collector VALUES (?, ?, ?)", scores.Period(BoardId::Collectors),
                  guild.id, player.role);
  scores.Set(BoardId::Collectors, player.role, 0);
}

}  // namespace

void GuildActivityFeature(Lobby& lobby) {
  lobby.Tables("guild collections",
               {"CREATE TABLE guild_collection (begins INTEGER PRIMARY KEY)", "DROP TABLE guild_collection",
                "CREATE TABLE expelled_collector (begins INTEGER, guild INTEGER, role INTEGER, PRIMARY KEY (begins, "
                "guild, role)) WITHOUT ROWID"});
  Scores& scores = lobby.Part<Scores>();
  Activities& events = lobby.Part<Activities>();
  constexpr std::int64_t kEnough = 20;  // pieces of a guild
  events.On(kCollection, {.over = [&lobby](const Run& run) { MailPrizes(lobby, run); }, .least = kEnough});
  for (const std::uint32_t board : {BoardId::GuildCollection, BoardId::Collectors})
    scores.Has(board, {.period = [&events] { return events.Period(kCollection); },
                       .guilds = board == BoardId::GuildCollection});
  lobby.Part<Guilds>().OnLeft(EndDonations);
  lobby.Part<Guilds>().OnEnded([&scores](const Guild& guild) { scores.Set(BoardId::GuildCollection, guild.id, 0); });
  lobby.On(Collect);
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMYACTIVITY, collect::CM_MEMBER_INTEGRAL,
           [](Player& player) { SendMembers(player); });
  lobby.On([](Player& player, const collect::TCM_RANK_REQUEST& request) { SendGuilds(player, request); });
}
