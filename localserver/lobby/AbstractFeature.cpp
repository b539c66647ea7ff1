/*
 * Answers requests for a player's summary and searches by name. Lookups by id and by number both
 * end in `Tell`, which fills in the basics and then runs the parts that features have added to
 * Abstracts. One part comes from here: the time of the last leave, kept in a table of its own.
 */
#include "base/Clock.h"
#include "base/Number.h"
#include "localserver/lobby/Abstracts.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_ERROR.h"

using namespace localserver;
using namespace PROTO_ROLEABSTRACT;

namespace {

void Tell(Player& asking, RoleId role) {
  const Player player = asking.lobby.Of(role);
  TSM_ROLEABSTRACT_REQUEST answer{.RoleID = player.Uid(), .Time = std::uint32_t(Clock::UnixTime())};
  stRoleAbstract& shown = answer.Abstract.Make();
  shown.RoleName = player.Name();
  // A role without a name counts as nonexistent, and is refused before any part runs.
  if (shown.RoleName.empty()) throw Refused(PROTO_ERROR::eRoom_RoleAbstractNonExistent);
  shown.Level = player.Level();
  shown.online = player.lobby.Online(role).has_value();
  for (const auto& part : player.lobby.Part<Abstracts>().parts) part(player, shown);
  asking.Send(std::move(answer));
}

}  // namespace

// Summaries of other players, by id, number, or a part of the name.
void AbstractFeature(Lobby& lobby) {
  lobby.Tables("abstracts", {"CREATE TABLE last_seen (role INTEGER PRIMARY KEY, time INTEGER)"});
  lobby.OnLeave([](Player& player) {
    player.db.Run("INSERT OR REPLACE INTO last_seen VALUES (?, ?)", player.role, Clock::UnixTime());
  });
  lobby.Part<Abstracts>().parts.push_back([](const Player& player, stRoleAbstract& shown) {
    // Stays 0 for a player with no recorded leave.
    shown.logouttime = player.db.First<std::uint32_t>("SELECT time FROM last_seen WHERE role = ?", player.role).value_or(0);
  });
  lobby.On([](Player& player, const TCM_ROLEABSTRACT_REQUEST& wish) {
    // Text that isn't a number becomes role 0.
    Tell(player, ReadNumber<RoleId>(wish.RoleID).value_or(0));
  });
  lobby.On([](Player& player, const TCM_ROLEABSTRACT_NUM_ID& wish) { Tell(player, RoleId(wish.RoleNumID)); });
  lobby.On([](Player& player, const TCM_ROLEABSTRACT_NAME& wish) {
    TSM_ROLEABSTRACT_NAME answer{.src = wish.src};
    // Shorter names are closer matches, so they come first and survive the limit: "an" finds "Dan"
    // before "Roland".
    for (const auto& [id, name] : player.db.Rows<std::string, std::string>(
             "SELECT id, name FROM role WHERE instr(lower(name), lower(?)) ORDER BY length(name) LIMIT 20", wish.Name))
      answer.list.push_back({.RoleName = name, .RoleID = id});
    if (answer.list.empty()) throw Refused(PROTO_ERROR::eAbstract_Query_NameID_No);
    player.Send(std::move(answer));
  });
}
