// Founding, finding, joining and leaving guilds, and the guilds' chat.
#include "base/Number.h"
#include "localserver/FoldCase.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/social/Abstracts.h"
#include "localserver/social/Chat.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/lobby/SaidText.h"
#include "tables/rows_guild.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

using namespace localserver;
using namespace PROTO_ARMY_FRAME;

namespace {

constexpr std::size_t kMostShown = 100;  // guilds in a list

// `row`: of StdlegionConditions. The highest value that players can choose stands for all above it, too.
bool Within(const TSearchCondition& range, std::uint32_t value, int row) {
  // If the row is missing or its Max isn't positive, the range is closed at both ends. With a Max
  // of 50, a search for 10 to 50 also accepts 70, but one for 10 to 40 ends at 40. The `std::cmp_`
  // function compares the two numbers correctly even if one is signed and the other isn't.
  const auto* choice = GetMetaData<StdlegionConditions>(row);
  const bool isOpen = choice && choice->Max > 0 && std::cmp_greater_equal(range.max_id, choice->Max);
  return value >= range.min_id && (isOpen || value <= range.max_id);
}

bool Fits(const TCM_ARMY_SEARCH& request, const Guilds::Entry& one, Lobby& lobby) {
  // These are the rows of StdlegionConditions that hold the highest choice for each range. All
  // four ranges must fit; the three flags after them only narrow the search if they are set.
  constexpr int kLevel = 1, kMembers = 2, kPlace = 3, kVip = 4;
  return Within(*request.ArmyLevel, one.guild.level, kLevel) && Within(*request.MemberCount, one.members, kMembers) &&
         Within(*request.ArmyRank, one.place, kPlace) && Within(*request.VIPLevel, one.guild.joinVip, kVip) &&
         (!request.MemberNotFull || one.HasRoom()) && (!request.AutoAgree || one.guild.joinSet == eJoinSet_Immediate) &&
         (!request.ArmyMasterOnline || lobby.Online(one.leader));
}

// The guilds that `fits` accepts, without the first `from` ones.
template <class F>
TSM_ARMY_LIST Listed(const Guilds& guilds, F fits, std::size_t from = 0, std::size_t most = kMostShown) {
  TSM_ARMY_LIST found;
  for (const Guilds::Entry& one : guilds.All()) {
    // The request can ask for fewer guilds than kMostShown but not for more. A `most` of 0 gives
    // an empty list.
    if (found.List.size() >= std::min(most, kMostShown)) break;
    if (!fits(one)) continue;
    // Only accepted guilds use up `from`. If A, B, C and D fit, a `from` of 2 with a `most` of 1
    // gives C, however many others lie between them.
    if (from > 0)
      --from;
    else
      found.List.push_back(Guilds::Describe(one));
  }
  return found;
}

TSM_ARMY_LIST Only(const Guilds& guilds, std::int64_t id) {
  TSM_ARMY_LIST found;
  if (const auto guild = guilds.Find(id)) found.List.push_back(guilds.Describe(*guild));
  return found;
}

// An empty result is a refusal, since the game ignores an empty list.
void SendFound(const Player& player, TSM_ARMY_LIST found) {
  if (found.List.empty()) throw Refused(eGuild_NotFound);
  player.Send(std::move(found));
}

}  // namespace

// The handlers keep references to the lobby and its Guilds, so both must live as long as a handler
// can run. Most handlers only unpack the request: Guilds checks rights and conditions itself and
// throws Refused.
void GuildFeature(Lobby& lobby) {
  using namespace PROTO_CMD_TYPE;
  constexpr auto kArea = CMD_TYPE_SOCIAL_ARMY_FRAME;
  Guilds& guilds = lobby.Part<Guilds>();
  // This condition is read from the present membership and not counted up: 1 in a guild, 0 without
  // one. Guilds reports it with Did after joining as well as after leaving.
  Knows(lobby, PROTO_TASKCOND::ETaskCondType_JoinArmy,
        [&guilds](const Player& player, auto&) { return std::int64_t(guilds.Of(player.role).has_value()); });
  lobby.OnEnter([&guilds](Player& player) { guilds.SendAll(player); });
  // Sent once the lobby has opened: the game looks for its own player in the list, and must know who that is.
  lobby.OnEntered([&guilds](Player& player) {
    if (const auto guild = guilds.Of(player.role)) player.Send(guilds.ListOf(*guild));
  });
  lobby.OnNewDay([&guilds](Player& player) {
    // Goes first, so that the information sent next already reflects a change of leader.
    guilds.FollowAbsentLeader(player);
    guilds.SendInfo(player);  // with the new day's invitations
  });
  lobby.Part<Abstracts>().parts.push_back([&guilds](const Player& player, PROTO_ROLEABSTRACT::stRoleAbstract& shown) {
    // Players without a guild keep the default name and post. The member can be read without a
    // check, since a guild was found for the same role.
    if (const auto guild = guilds.Of(player.role)) {
      shown.army_name = guild->name;
      shown.army_job = std::uint32_t(guilds.MemberOf(player.role)->job);
    }
  });

  lobby.On([&guilds](Player& player, const TCM_ARMY_CREATE& request) { guilds.Found(player, request); });
  lobby.On([&guilds](Player& player, const TCM_ARMY_APPLYFOR& request) {
    // Text that isn't a number becomes 0 and is then looked up like any other id.
    guilds.Apply(player, ReadNumber<std::int64_t>(request.ArmyID).value_or(0));
  });
  lobby.On(kArea, CM_ARMY_APPLYFOR_ONEKEY, [&guilds](Player& player) { guilds.ApplyToAll(player); });
  lobby.On(kArea, CM_ARMY_EXIT, [&guilds](Player& player) { guilds.Leave(player); });
  lobby.On(kArea, CM_ARMY_DESTROY, [&guilds](Player& player) { guilds.End(player); });

  lobby.On(kArea, CM_ARMY_INFO_ASK, [&guilds](Player& player) { guilds.SendInfo(player, true); });
  lobby.On(kArea, CM_ASK_MEMBER_LIST, [&guilds](Player& player) { player.Send(guilds.ListOf(guilds.Need(player))); });

  lobby.On([&guilds](Player& player, const TCM_ARMY_LIST_ASK& request) {
    const auto any = [](const Guilds::Entry&) { return true; };
    // BeginID is used as a number of guilds to skip, not as a guild's id: 20 with a Count of 10
    // gives the 21st to the 30th.
    player.Send(Listed(guilds, any, request.BeginID, request.Count));  // also if it is empty, on a new server
  });
  lobby.On([&guilds](Player& player, const TCM_RANK_REQUEST& request) {  // `count` is the last place
    TSM_RANK_RESULT best;
    for (const Guild& guild : guilds.Best(request.from_idx, request.count)) best.List.push_back(guilds.Describe(guild));
    player.Send(std::move(best));
  });
  lobby.On([&guilds](Player& player, const TCM_ARMY_NAME_ASK& request) {
    // Both the text and the names are folded, so case doesn't matter. The text may stand anywhere
    // in the name, and an empty one is found in all names.
    const std::string part = FoldCase(request.SubName);
    const auto has = [&part](const Guilds::Entry& one) { return FoldCase(one.guild.name).find(part) != part.npos; };
    SendFound(player, Listed(guilds, has));
  });
  lobby.On([&guilds, &lobby](Player& player, const TCM_ARMY_SEARCH& request) {
    SendFound(player, Listed(guilds, [&](const Guilds::Entry& one) { return Fits(request, one, lobby); }));
  });
  lobby.On(
      [&guilds](Player& player, const TCM_ARMY_ID_ASK& request) { SendFound(player, Only(guilds, request.NameID)); });
  lobby.On([&guilds](Player& player, const TCM_ARMY_SID_ASK& request) {
    // An unknown guild gives an empty list here, while the search by NameID refuses it through
    // SendFound.
    player.Send(Only(guilds, ReadNumber<std::int64_t>(request.ArmyID).value_or(0)));
  });

  lobby.On([&lobby](Player& player, const TCM_ARMY_CHAT& said) {
    lobby.Part<Chat>().Say(player, Chat::Legion, said.Type, SaidText(said), 0, said.Number);
  });

  lobby.Cheat("guild", [&guilds](Player& player, const Lobby::Words& words) {
    const auto amount = words.Number<std::uint32_t>(1);
    // Without the word or a usable amount the answer is a sample of the command, and nothing is
    // gained.
    if (words.Text(0) != "exp" || !amount) return std::string("@guild exp 500");
    guilds.Gain(guilds.Need(player), amount);
    return std::string("Gained");
  });
}
