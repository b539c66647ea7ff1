// Founding, finding, joining and leaving guilds, and the guilds' chat.
#include "base/Number.h"
#include "localserver/FoldCase.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/social/Abstracts.h"
#include "localserver/social/Chat.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_CMD_TYPE.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_ARMY_FRAME;

namespace {

constexpr std::size_t kMostShown = 100;  // guilds in a list

bool Within(const TSearchCondition& range, std::uint32_t value) {
  return value >= range.min_id && value <= range.max_id;
}

bool Fits(const TCM_ARMY_SEARCH& request, const Guild& guild, const Guilds& guilds, Lobby& lobby) {
  const TArmyInfo info = guilds.Describe(guild);
  return Within(*request.ArmyLevel, info.Level) && Within(*request.MemberCount, info.Member) &&
         Within(*request.ArmyRank, info.Rank) && Within(*request.VIPLevel, info.JoinVip) &&
         (!request.MemberNotFull || info.Member < info.MemberMax) &&
         (!request.AutoAgree || guild.joinSet == eJoinSet_Immediate) &&
         (!request.ArmyMasterOnline || lobby.Online(RoleOf(info.MasterID)));
}

// The guilds that `fits` accepts, without the first `from` ones.
template <class F>
TSM_ARMY_LIST Listed(const Guilds& guilds, F fits, std::size_t from = 0, std::size_t most = kMostShown) {
  TSM_ARMY_LIST found;
  for (const Guild& guild : guilds.All()) {
    if (found.List.size() >= std::min(most, kMostShown)) break;
    if (!fits(guild)) continue;
    if (from > 0)
      --from;
    else
      found.List.push_back(guilds.Describe(guild));  // slow, so only for the guilds in the list
  }
  return found;
}

// An empty result is a refusal, since the game ignores an empty list.
void SendFound(const Player& player, TSM_ARMY_LIST found) {
  if (found.List.empty()) throw Refused(eGuild_NotFound);
  player.Send(std::move(found));
}

}  // namespace

void GuildFeature(Lobby& lobby) {
  using namespace PROTO_CMD_TYPE;
  constexpr auto kArea = CMD_TYPE_SOCIAL_ARMY_FRAME;
  Guilds& guilds = lobby.Part<Guilds>();
  Knows(lobby, PROTO_TASKCOND::ETaskCondType_JoinArmy,
        [&guilds](const Player& player, auto&) { return std::int64_t(guilds.Of(player.role).has_value()); });
  lobby.OnEnter([&guilds](Player& player) { guilds.SendAll(player); });
  // Sent once the lobby has opened: the game looks for its own player in the list, and must know who that is.
  lobby.OnEntered([&guilds](Player& player) {
    if (const auto guild = guilds.Of(player.role)) player.Send(guilds.ListOf(*guild));
  });
  lobby.OnNewDay([&guilds](Player& player) {
    guilds.FollowAbsentLeader(player);
    guilds.SendInfo(player);  // with the new day's invitations
  });
  lobby.Part<Abstracts>().parts.push_back([&guilds](const Player& player, PROTO_ROLEABSTRACT::stRoleAbstract& shown) {
    if (const auto guild = guilds.Of(player.role)) {
      shown.army_name = guild->name;
      shown.army_job = std::uint32_t(guilds.MemberOf(player.role)->job);
    }
  });

  lobby.On([&guilds](Player& player, const TCM_ARMY_CREATE& request) { guilds.Found(player, request); });
  lobby.On([&guilds](Player& player, const TCM_ARMY_APPLYFOR& request) {
    guilds.Apply(player, ReadNumber<std::int64_t>(request.ArmyID).value_or(0));
  });
  lobby.On(kArea, CM_ARMY_APPLYFOR_ONEKEY, [&guilds](Player& player) { guilds.ApplyToAll(player); });
  lobby.On(kArea, CM_ARMY_EXIT, [&guilds](Player& player) { guilds.Leave(player); });
  lobby.On(kArea, CM_ARMY_DESTROY, [&guilds](Player& player) { guilds.End(player); });

  lobby.On(kArea, CM_ARMY_INFO_ASK, [&guilds](Player& player) { guilds.SendInfo(player, true); });
  lobby.On(kArea, CM_ASK_MEMBER_LIST, [&guilds](Player& player) { player.Send(guilds.ListOf(guilds.Need(player))); });

  lobby.On([&guilds](Player& player, const TCM_ARMY_LIST_ASK& request) {
    const auto any = [](const Guild&) { return true; };
    player.Send(Listed(guilds, any, request.BeginID, request.Count));  // also if it is empty, on a new server
  });
  lobby.On([&guilds](Player& player, const TCM_RANK_REQUEST& request) {  // `count` is the last place
    TSM_RANK_RESULT best;
    for (const Guild& guild : guilds.Best(request.from_idx, request.count)) best.List.push_back(guilds.Describe(guild));
    player.Send(std::move(best));
  });
  lobby.On([&guilds](Player& player, const TCM_ARMY_NAME_ASK& request) {
    const std::string part = FoldCase(request.SubName);
    const auto has = [&part](const Guild& guild) { return FoldCase(guild.name).find(part) != std::string::npos; };
    SendFound(player, Listed(guilds, has));
  });
  lobby.On([&guilds, &lobby](Player& player, const TCM_ARMY_SEARCH& request) {
    SendFound(player, Listed(guilds, [&](const Guild& guild) { return Fits(request, guild, guilds, lobby); }));
  });
  lobby.On([&guilds](Player& player, const TCM_ARMY_ID_ASK& request) {
    SendFound(player, Listed(guilds, [&](const Guild& guild) { return guild.id == request.NameID; }));
  });
  lobby.On([&guilds](Player& player, const TCM_ARMY_SID_ASK& request) {
    player.Send(Listed(guilds, [&](const Guild& guild) { return guild.Uid() == request.ArmyID; }));
  });

  lobby.On([&lobby](Player& player, const TCM_ARMY_CHAT& said) {
    lobby.Part<Chat>().Say(player, Chat::Legion, said.Type, said.TextContent, 0, said.Number);
  });

  lobby.Cheat("guild", [&guilds](Player& player, const Lobby::Words& words) {
    const auto amount = words.Number<std::uint32_t>(1);
    if (words.Text(0) != "exp" || !amount) return std::string("@guild exp 500");
    guilds.Gain(guilds.Need(player), amount);
    return std::string("Gained");
  });
}
