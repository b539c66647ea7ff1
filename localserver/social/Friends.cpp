/*
 * Stores friendships, requests and blocked players, and tells players what their friends are
 * doing. A friendship is two rows, one for each direction, which are inserted together and deleted
 * together, so that a search by role finds all friends. Ask leads to Agree or Refuse, or directly
 * to Join if both have asked. SendState schedules SendStateNow, which compares a player's state
 * with states_ and tells online friends only about changes. Block ends the friendship, drops
 * requests in both directions and calls the functions registered by other parts.
 */
#include "localserver/social/Friends.h"

#include "localserver/World.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/match/Teams.h"
#include "localserver/social/Abstracts.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_ERROR.h"
#include "rules/battle/ModeFunctions.h"

#include <algorithm>
#include <cstdlib>

namespace localserver {

using namespace PROTO_FRIEND;
using namespace PROTO_ERROR;

namespace {

constexpr std::size_t kMostRequests = 100;  // requests to one player
constexpr std::size_t kMostBlocked = 200;
// The table definitions below contain the same number as LIMIT 20, which doesn't follow this
// constant.
constexpr std::int64_t kFirst = 20;  // the first players of a server are friends
constexpr std::uint32_t kWaits = 1, kFights = 2;

bool AreInOneGuild(Lobby& lobby, RoleId one, RoleId other) {
  const auto guild = lobby.Part<Guilds>().Of(one), others = lobby.Part<Guilds>().Of(other);
  return guild && others && guild->id == others->id;
}

}  // namespace

Friends::Friends(Lobby& lobby) : lobby_(lobby) {
  // The second entry adds the mirrored row to each friendship, as the code relies on both
  // directions, and pairs up the first 20 players by creation. The indexes serve searches by the
  // other player, for which primary keys that start with role are no help.
  lobby.Tables(
      "friends",
      {"CREATE TABLE friend (role INTEGER, other INTEGER, PRIMARY KEY (role, other)) WITHOUT ROWID",
       "INSERT OR IGNORE INTO friend SELECT other, role FROM friend;"
       "INSERT OR IGNORE INTO friend SELECT a.id, b.id FROM (SELECT id FROM role ORDER BY created, id LIMIT 20) AS a, "
       "(SELECT id FROM role ORDER BY created, id LIMIT 20) AS b WHERE a.id <> b.id;"
       "CREATE TABLE friend_request (asks INTEGER, role INTEGER, PRIMARY KEY (role, asks)) WITHOUT ROWID;"
       "CREATE TABLE blocked (role INTEGER, other INTEGER, PRIMARY KEY (role, other)) WITHOUT ROWID",
       "CREATE INDEX friend_request_asks ON friend_request (asks); CREATE INDEX blocked_other ON blocked (other)"});
  // Friends are only told here; their rows aren't deleted by this handler, and Of hides them
  // through its join with role. Requests the player has sent are deleted.
  lobby.OnDelete([this](Player& player) {
    for (const RoleId role : Of(player.role)) lobby_.Of(role).Send(TSM_FRIEND_DEL{.FriendID = player.Uid()});
    for (const RoleId role : lobby_.db.Rows<RoleId>("SELECT role FROM friend_request WHERE asks = ?", player.role))
      DropRequest(player.role, role);
  });
}

// ---- lists. Deleted players are left out.

bool Friends::Are(RoleId a, RoleId b) const {
  return lobby_.db.First<int>("SELECT 1 FROM friend WHERE role = ? AND other = ?", a, b).has_value();
}
bool Friends::Blocks(RoleId role, RoleId other) const {
  return lobby_.db.First<int>("SELECT 1 FROM blocked WHERE role = ? AND other = ?", role, other).has_value();
}
std::vector<RoleId> Friends::Of(RoleId role) const {
  return lobby_.db.Rows<RoleId>("SELECT other FROM friend JOIN role ON role.id = other WHERE role = ?", role);
}
std::vector<RoleId> Friends::Asking(RoleId role) const {
  return lobby_.db.Rows<RoleId>("SELECT asks FROM friend_request JOIN role ON role.id = asks WHERE role = ?", role);
}
std::vector<RoleId> Friends::BlockedBy(RoleId role) const {
  return lobby_.db.Rows<RoleId>("SELECT other FROM blocked JOIN role ON role.id = other WHERE role = ?", role);
}

std::uint32_t Friends::StateOf(const Player& player) const {
  Matchmaker& matchmaker = lobby_.Part<Matchmaker>();
  return lobby_.Part<Fights>().IsFighting(player) ? kFights : matchmaker.UnitOf(player.role) ? kWaits : 0;
}

// The battle of a player, for a friend who may watch it. Not in ranked battles, where a friend could reveal the
// enemies' positions.
proto::One<TFightInfo> Friends::FightOf(const Player& player, const Player& watcher) const {
  Battles& battles = lobby_.Part<Fights>().battles;
  Battle* battle = battles.Of(player.Uid());
  if (!battle || battle->SeatOf(watcher.Uid())) return {};
  const EMatchMode mode = battle->plan.matchMode;
  if (mode == EMatchMode::EMatchModeLadder || mode == EMatchMode::EMatchModeTestDrive) return {};
  if (FunctionOfMode(mode) == FunctionType::LegionWar && !AreInOneGuild(lobby_, player.role, watcher.role)) return {};
  if (mode == EMatchMode::EMatchModeCustom && !lobby_.Part<Teams>().AdmitsGuests(player.role)) return {};
  // Asked for last, so that no ticket is requested for a battle that the rules above withhold. The
  // ticket and the host below are chosen for the watcher, not for the player who fights.
  const auto ticket = battles.WatchTicketOf(watcher.Uid(), player.Uid());
  if (!ticket) return {};
  TFightInfo fight{.fighting = kFights, .fightBattleID = ticket->battle, .fightToken = ticket->code};
  fight.gateway.push_back({.unID = 1,
                           .szAddress = lobby_.HostFor(watcher.role),
                           .unPort = std::uint32_t(lobby_.world.BattlePort()),
                           .unType = lobby_.world.BattleAddressType()});
  return fight;
}

// State 2 with an empty fightInfo means that the friend is fighting but can't be watched by this
// receiver. The news must therefore be built for each receiver separately.
TSM_FRIEND_FIGHTINFO_UPDATE Friends::NewsOf(const Player& player, const Player& to) const {
  const std::uint32_t state = lobby_.Online(player.role) ? StateOf(player) : 0;
  return {.friendRoleID = player.Uid(),
          .fightingStatus = state,
          .fightInfo = state == kFights ? FightOf(player, to) : proto::One<TFightInfo>()};
}

// ---- messages

void Friends::SendSummary(const Player& player) {
  // The player is copied, because the function may run after this call has ended. Friends and team
  // are read only when it runs.
  lobby_.schedule.TellOthers("summary of " + player.Uid(), [this, player] {
    const std::vector<RoleId> friends = Of(player.role);
    // A set, so that a friend in the same team gets the summary once.
    std::set<RoleId> others(friends.begin(), friends.end());
    if (const Teams::Team* team = lobby_.Part<Teams>().Of(player.role))
      for (const Teams::Member& member : team->members) others.insert(member.role);
    others.erase(player.role);
    const auto summary = lobby_.Part<Abstracts>().Of(player);
    for (const RoleId role : others)
      if (const auto here = lobby_.Online(role)) here->Send(summary);
  });
}

void Friends::SendState(const Player& player) {
  lobby_.schedule.TellOthers("state of " + player.Uid(), [this, player] { SendStateNow(player); });
}

void Friends::SendStateNow(const Player& player) {
  // states_ holds only states other than 0, so a missing entry means 0. For example, joining a
  // queue stores and sends 1, a further call with 1 sends nothing, a fight sends 2, and the return
  // to 0 erases the entry and sends 0.
  const std::uint32_t state = lobby_.Online(player.role) ? StateOf(player) : 0;
  const auto known = states_.find(player.role);
  if (state == (known == states_.end() ? 0 : known->second)) return;
  if (state)
    states_[player.role] = state;
  else
    states_.erase(known);
  for (const RoleId role : Of(player.role))
    if (const auto here = lobby_.Online(role)) here->Send(NewsOf(player, *here));
}

// Repeats the fights of friends for a player whose right to watch may have changed, since
// SendStateNow reacts only to changes in the friends' own state.
void Friends::SendFights(const Player& player) const {
  if (!lobby_.Online(player.role)) return;
  for (const RoleId role : Of(player.role))
    if (const auto one = lobby_.Online(role); one && StateOf(*one) == kFights) player.Send(NewsOf(*one, player));
}

TSM_FRIEND_LIST Friends::ListOf(const Player& player) const {
  TSM_FRIEND_LIST list{.MaxCount = kMost};
  for (const RoleId role : Of(player.role)) {
    const Player one = lobby_.Of(role);
    const TSM_FRIEND_FIGHTINFO_UPDATE news = NewsOf(one, player);
    list.FriendsList.push_back(
        {.friendRoleID = one.Uid(), .fightingStatus = news.fightingStatus, .fightInfo = news.fightInfo});
  }
  return list;
}

void Friends::SendLists(const Player& player) const {
  const Abstracts& abstracts = lobby_.Part<Abstracts>();
  // The summaries go out before the list, which names friends only by ID. Join keeps the same
  // order.
  for (const RoleId role : Of(player.role)) player.Send(abstracts.Of(lobby_.Of(role)));
  player.Send(ListOf(player));
  TSM_FRIEND_APPLY_LIST asking;
  for (const RoleId role : Asking(player.role)) asking.Applys.push_back(lobby_.Of(role).Uid());
  player.Send(std::move(asking));
  TSM_FRIEND_BLACK_LIST blocked;
  for (const RoleId role : BlockedBy(player.role)) blocked.Blacks.push_back(lobby_.Of(role).Uid());
  player.Send(std::move(blocked));
}

// The first players of a server become friends. Their games get the whole list again, since they would announce a
// single new friend.
void Friends::Introduce(const Player& newcomer) const {
  // One row more than 20 is enough to see that the limit is passed: with 20 players in the table
  // the newcomer is still introduced, with 21 nobody is.
  const std::vector<RoleId> all = lobby_.db.Rows<RoleId>("SELECT id FROM role LIMIT ?", kFirst + 1);
  if (std::int64_t(all.size()) > kFirst) return;
  for (const RoleId role : all) {
    if (role == newcomer.role || !HasRoom(role)) continue;
    lobby_.db.Run("INSERT OR IGNORE INTO friend VALUES (?, ?), (?, ?)", role, newcomer.role, newcomer.role, role);
    if (const auto here = lobby_.Online(role)) {
      here->Send(ListOf(*here));
      Did(*here, PROTO_TASKCOND::ETaskCondType_Friends);
    }
  }
}

// ---- requests

void Friends::Join(const Player& a, const Player& b) const {
  // Callers have to check the room and remove the requests first. An existing pair adds no rows,
  // but both players would still get the messages.
  lobby_.db.Run("INSERT OR IGNORE INTO friend VALUES (?, ?), (?, ?)", a.role, b.role, b.role, a.role);
  const auto send = [this](const Player& to, const Player& other) {
    to.Send(lobby_.Part<Abstracts>().Of(other));
    to.Send(TSM_FRIEND_ADD{.FriendID = other.Uid()});
    if (lobby_.Online(other.role) && lobby_.Online(to.role) && StateOf(other)) to.Send(NewsOf(other, to));
  };
  send(a, b);
  send(b, a);
  for (const Player& one : {a, b}) Did(one, PROTO_TASKCOND::ETaskCondType_Friends);
}

bool Friends::Sever(const Player& a, const Player& b) const {
  // False if they weren't friends, which End refuses and Block ignores. The functions in ended_
  // run when the rows are gone, so Are is already false for them.
  if (!lobby_.db.Run("DELETE FROM friend WHERE (role = ? AND other = ?) OR (role = ? AND other = ?)", a.role, b.role,
                     b.role, a.role))
    return false;
  a.Send(TSM_FRIEND_DEL{.FriendID = b.Uid()});
  b.Send(TSM_FRIEND_DEL{.FriendID = a.Uid()});
  for (const auto& ended : ended_) ended(a, b);
  for (const Player& one : {a, b}) Did(one, PROTO_TASKCOND::ETaskCondType_Friends);
  return true;
}

// Only the receiver of the request is told. The player who asked gets no message, not even after a
// refusal.
bool Friends::DropRequest(RoleId from, RoleId to) const {
  if (!lobby_.db.Run("DELETE FROM friend_request WHERE asks = ? AND role = ?", from, to)) return false;
  lobby_.Of(to).Send(TSM_FRIEND_APPLY_DEL{.ApplyID = lobby_.Of(from).Uid()});
  return true;
}

void Friends::Ask(Player& player, RoleId role) {
  const Player other = lobby_.Of(role);
  if (role == player.role || other.Name().empty()) throw Refused(eRoom_Friend_IDInvalid);
  if (Are(player.role, role)) throw Refused(eRoom_Friend_Existent);
  if (Blocks(player.role, role)) throw Refused(eRoom_Friend_BlackCantAddFriend);
  if (!HasRoom(player.role)) throw Refused(eRoom_Friend_NumMax);
  if (!HasRoom(role)) throw Refused(eRoom_Friend_NumMax_CantAdd);
  // Error 0 answers stored requests as well as those to somebody who has blocked the player, so
  // the two look the same.
  const auto sent = [&player] { player.Send(TSM_FRIEND_ERROR{.Error = 0}); };
  if (Blocks(role, player.role)) return sent();  // players aren't told that they are blocked
  // Two requests that meet count as agreement. Both have to go, or one would remain in a list
  // after Join.
  if (DropRequest(role, player.role)) {          // the other player has asked, too
    DropRequest(player.role, role);
    return Join(player, other);
  }
  if (Asking(role).size() >= kMostRequests) throw Refused(eRoom_Friend_NumMax_CantAdd);
  if (lobby_.db.Run("INSERT OR IGNORE INTO friend_request (asks, role) VALUES (?, ?)", player.role, role)) {
    if (lobby_.Online(role)) other.Send(lobby_.Part<Abstracts>().Of(player));
    other.Send(TSM_FRIEND_APPLY{.ApplyID = player.Uid()});
  }
  sent();
}

void Friends::Agree(Player& player, RoleId role) {
  const Player other = lobby_.Of(role);
  // Room is checked before DropRequest, so that a request isn't used up while one of the two lists
  // is full.
  if (!HasRoom(player.role)) throw Refused(eRoom_Friend_NumMax);
  if (!HasRoom(role)) throw Refused(eRoom_Friend_NumMax_CantAdd);
  if (!DropRequest(role, player.role) || other.Name().empty()) throw Refused(eRoom_Friend_ApplyNonExistent);
  Join(player, other);
}
void Friends::Refuse(Player& player, RoleId other) {
  if (!DropRequest(other, player.role)) throw Refused(eRoom_Friend_ApplyNonExistent);
}
void Friends::End(Player& player, RoleId other) {
  if (!Sever(player, lobby_.Of(other))) throw Refused(eRoom_Friend_NonExistent);
}

void Friends::Block(Player& player, RoleId role) {
  const Player other = lobby_.Of(role);
  if (role == player.role || other.Name().empty()) throw Refused(eRoom_Friend_IDInvalid);
  if (BlockedBy(player.role).size() >= kMostBlocked) throw Refused(eRoom_Friend_NumMax);
  // The results don't matter here, as strangers can be blocked, too. The functions in blocked_ run
  // before the row is inserted, so Blocks doesn't report a new block to them yet. They also run if
  // the player was blocked before.
  Sever(player, other);
  DropRequest(player.role, role);
  DropRequest(role, player.role);
  for (const auto& blocked : blocked_) blocked(player, other);
  if (lobby_.db.Run("INSERT OR IGNORE INTO blocked VALUES (?, ?)", player.role, role))
    player.Send(TSM_FRIEND_BLACK_ADD{.BlackID = other.Uid()});
}
void Friends::Unblock(Player& player, RoleId other) {
  if (!lobby_.db.Run("DELETE FROM blocked WHERE role = ? AND other = ?", player.role, other))
    throw Refused(eRoom_Friend_IDInvalid);
  player.Send(TSM_FRIEND_BLACK_DEL{.BlackID = lobby_.Of(other).Uid()});
}

// Online players first, then recent ones; of these those with a similar rank. Players who were proposed before are left
// out, or the game's list would never fill.
void Friends::Propose(Player& player, std::size_t count) {
  constexpr std::size_t kWhole = 5, kLookedAt = 100;
  std::set<RoleId>& proposed = proposed_[player.role];
  // A request for 5 or more starts a whole new list and forgets earlier proposals. A smaller one
  // keeps them, so that it doesn't repeat anybody.
  if (count >= kWhole) proposed.clear();
  std::set<RoleId> out = proposed;
  out.insert(player.role);
  // Left out are friends, blocks in either direction and players already asked. Those who have
  // asked this player can still be proposed.
  for (const RoleId role : lobby_.db.Rows<RoleId>(
           "SELECT other FROM friend WHERE role = ?1 UNION SELECT other FROM blocked WHERE role = ?1 "
           "UNION SELECT role FROM blocked WHERE other = ?1 UNION SELECT role FROM friend_request WHERE asks = ?1",
           player.role))
    out.insert(role);

  std::vector<RoleId> found;
  // Looks at the first 100 candidates that aren't excluded and appends those nearest in rank. For
  // rank 12 and candidates of 20, 9 and 12 the distances are 8, 3 and 0, so the last one comes
  // first. The stable sort keeps the given order for equal distances: random for online players,
  // latest first for the others.
  const auto take = [&](std::vector<RoleId> from) {
    std::erase_if(from, [&](RoleId role) { return out.contains(role); });
    from.resize(std::min(from.size(), kLookedAt));
    std::vector<std::pair<int, RoleId>> byRank;
    // Ranks are converted to int, since a difference of unsigned numbers would wrap below 0.
    for (const RoleId role : from)
      byRank.emplace_back(std::abs(int(lobby_.Of(role).Level()) - int(player.Level())), role);
    std::ranges::stable_sort(byRank, {}, &std::pair<int, RoleId>::first);
    for (const auto& [distance, role] : byRank)
      if (found.size() < std::min(count, kWhole) && out.insert(role).second) found.push_back(role);
  };
  std::vector<RoleId> here;
  for (const Player& one : lobby_.Online()) here.push_back(one.role);
  std::ranges::shuffle(here, lobby_.Random);
  take(std::move(here));
  // Only fills places that online players have left free. 300 rows are read, because exclusions
  // are removed before the cut to 100.
  take(lobby_.db.Rows<RoleId>(
      "SELECT role.id FROM last_seen JOIN role ON role.id = last_seen.role ORDER BY time DESC LIMIT 300"));

  TSM_FRIEND_RECOMMEND answer;
  for (const RoleId role : found) answer.RecommendID.push_back(lobby_.Of(role).Uid());
  proposed.insert(found.begin(), found.end());
  player.Send(std::move(answer));
}

}  // namespace localserver
