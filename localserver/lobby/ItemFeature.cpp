/*
 * Sends the player's bag during the entry into the lobby, one stItem for each row of the table
 * item.
 */
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_CMD_TYPE.h"

using namespace localserver;
using namespace PROTO_ITEMPACK;

// What lies in the player's bag; Player::Give and Pay tell him each change.
void ItemFeature(Lobby& lobby) {
  lobby.OnEnter([](Player& player) {
    std::vector<stItem> items;
    for (const auto& [id, item, count, due] : player.db.Rows<std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t>(
             "SELECT id, item, count, due FROM item WHERE role = ? ORDER BY id", player.role))
      items.push_back({.ItemID = id, .ItemStdID = item, .Num = count, .DueTime = due});
    // The begin and end commands enclose the list, which may go out in several parts; they are
    // sent for an empty bag too.
    player.Send(PROTO_CMD_TYPE::CMD_TYPE_ITEM, SM_ITEMPACK_BEGIN);
    player.SendInParts(TSM_ITEMPACK_INIT(), &TSM_ITEMPACK_INIT::Item, items);
    player.Send(PROTO_CMD_TYPE::CMD_TYPE_ITEM, SM_ITEMPACK_END);
  });
}
