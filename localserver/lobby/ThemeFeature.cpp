/*
 * Stores one theme for each role, and tells the client which themes StdTitle has and which one is
 * in use. The request for the list, the request to equip and the cheat end in the same message, so
 * the client gets the whole state after a change. A role without a row has the default theme.
 */
#include "base/Number.h"
#include "localserver/lobby/Errors.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/Themes.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TITLE.h"
#include "tables/rows_social.h"
#include "tables/store.h"

using namespace localserver;
using namespace PROTO_TITLE;

std::uint32_t localserver::ThemeOf(const Player& player) {
  constexpr std::uint32_t kDefault = 40000;
  return player.db.First<std::uint32_t>("SELECT id FROM theme WHERE role = ?", player.role).value_or(kDefault);
}

namespace {

void Tell(const Player& player) {
  TSM_TITLE titles{.equip_list = {ThemeOf(player)}};
  for (const StdTitle& row : GetMetaDataMap<StdTitle>())
    if (row.Type == eTitleType_Theme) titles.title_list.push_back({.title_id = std::uint32_t(row.ID)});
  player.Send(titles);
}

// An id whose row is of another type is refused like an unknown one, before anything is stored.
void Equip(const Player& player, std::uint32_t id) {
  const StdTitle* row = GetMetaData<StdTitle>(id);
  if (!row || row->Type != eTitleType_Theme) throw Refused(eRoom_NotForSale);
  player.db.Run("INSERT OR REPLACE INTO theme VALUES (?, ?)", player.role, id);
  Tell(player);
}

}  // namespace

// The hall's looks, which everybody has.
void ThemeFeature(Lobby& lobby) {
  lobby.Tables("theme", {"CREATE TABLE theme (role INTEGER PRIMARY KEY, id INTEGER)"});
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_TITLE, CM_TITLE, [](Player& player) { Tell(player); });
  lobby.On([](Player& player, const TCM_TITLE_EQUIP& wish) {
    // Zeros are passed over. Of several ids, each replaces the one before it, so the last one
    // stays.
    for (const std::uint32_t id : wish.equip_list)
      if (id) Equip(player, id);
  });
  lobby.Cheat("theme", [](Player& player, const Lobby::Words& words) {
    Equip(player, words.empty() ? 0 : ReadNumber<std::uint32_t>(words[0]).value_or(0));
    return std::string("The hall changes");
  });
}
