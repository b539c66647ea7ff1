/*
 * Sends each entering player a list of friends, and tells the others who comes and goes. The list
 * joins those who are online, the latest of last_seen and those whom the player has added, who are
 * kept in the table friend.
 */
#include "base/Number.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_SOCIAL_MAIN.h"

#include <set>

using namespace localserver;
using namespace PROTO_FRIEND;

// On a server among friends everybody knows everybody: whoever played here lately, and whoever comes. Who was added stays.
void FriendFeature(Lobby& lobby) {
  static constexpr std::uint32_t kMost = 50;
  lobby.Tables("friends", {"CREATE TABLE friend (role INTEGER, other INTEGER, PRIMARY KEY (role, other)) WITHOUT ROWID"});
  lobby.OnEnter([](Player& player) {
    // A set, since the same role can come from several of the sources.
    std::set<RoleId> known;
    for (const Player& other : player.lobby.Online()) known.insert(other.role);
    // The join leaves out roles that have no row in role, such as deleted ones.
    for (const RoleId role : player.db.Rows<RoleId>("SELECT seen.role FROM last_seen AS seen JOIN role ON role.id = seen.role "
                                                    "ORDER BY time DESC LIMIT ?", kMost))
      known.insert(role);
    for (const RoleId added : player.db.Rows<RoleId>("SELECT other FROM friend WHERE role = ?", player.role)) known.insert(added);
    known.erase(player.role);
    TSM_FRIEND_LIST list{.MaxCount = kMost};
    for (const RoleId role : known)
      list.FriendsList.push_back({.friendRoleID = player.lobby.Of(role).Uid(),
                                  .fightingStatus = player.lobby.Online(role).has_value()});
    player.Send(std::move(list));
  });
  const auto tell = [](const Player& about, const auto& record) {
    for (const Player& other : about.lobby.Online())
      if (other.role != about.role) other.Send(record);
  };
  // The addition goes first, since the others' lists were made when they entered and may lack this
  // player.
  lobby.OnEntered([tell](Player& player) {
    tell(player, TSM_FRIEND_ADD{.FriendID = player.Uid()});
    tell(player, PROTO_SOCIAL_MAIN::TSM_SOCIAL_ONLINE{.roleid = player.Uid()});
  });
  lobby.On([](Player& player, const TCM_FRIEND_ADD& wish) {
    // Text that is no number becomes 0 and must pass the same check; a wish for a role that
    // doesn't exist gets no answer.
    const RoleId other = ReadNumber<RoleId>(wish.FriendID).value_or(0);
    if (!player.db.First<int>("SELECT COUNT(*) FROM role WHERE id = ?", other).value_or(0)) return;
    // Adding somebody twice stores nothing new but is answered again. The row counts for this
    // player only, not for the other one.
    player.db.Run("INSERT OR IGNORE INTO friend VALUES (?, ?)", player.role, other);
    player.Send(TSM_FRIEND_ADD{.FriendID = wish.FriendID});
  });
  lobby.OnLeave([tell](Player& player) { tell(player, PROTO_SOCIAL_MAIN::TSM_SOCIAL_OFFLINE{.roleid = player.Uid()}); });
}
