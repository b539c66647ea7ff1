#include "base/Number.h"
#include "localserver/lobby/Errors.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/Themes.h"
#include "protocol/PROTO_TITLE.h"
#include "tables/rows_social.h"
#include "tables/store.h"

using namespace localserver;
using namespace PROTO_TITLE;

std::uint32_t localserver::ThemeOf(const Player& player) {
  return player.db.First<std::uint32_t>("SELECT id FROM theme WHERE role = ?", player.role).value_or(0);
}

namespace {

void Equip(const Player& player, std::uint32_t id) {
  const StdTitle* row = GetMetaData<StdTitle>(id);
  if (!row || row->Type != eTitleType_Theme) throw Refused(eRoom_NotForSale);
  player.db.Run("INSERT OR REPLACE INTO theme VALUES (?, ?)", player.role, id);
  player.Send(TSM_TITLE{.equip_list = {id}});
}

}  // namespace

// The hall's looks, which everybody has.
void ThemeFeature(Lobby& lobby) {
  lobby.Tables("theme", {"CREATE TABLE theme (role INTEGER PRIMARY KEY, id INTEGER)"});
  lobby.On([](Player& player, const TCM_TITLE_EQUIP& wish) {
    for (const std::uint32_t id : wish.equip_list)
      if (id) Equip(player, id);
  });
  lobby.Cheat("theme", [](Player& player, const Lobby::Words& words) {
    Equip(player, words.empty() ? 0 : ReadNumber<std::uint32_t>(words[0]).value_or(0));
    return std::string("The hall changes");
  });
}
