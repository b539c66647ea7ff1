/*
 * Connects the game's requests about comrades to the lobby's Comrades: asking with an invitation
 * code, agreeing, refusing, parting and collecting rewards. The handlers only unpack the fields,
 * and the rules are left to Comrades. Lists are sent when a player enters, and once more to a lone
 * player when a second one appears. The cheat "people" makes up players whose requests take the
 * same way through Friends and Comrades as real ones.
 */
#include "base/Format.h"
#include "localserver/lobby/Accounts.h"
#include "localserver/social/Comrades.h"
#include "localserver/social/Friends.h"
#include "localserver/social/InviteCode.h"
#include "tables/rows_social.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_SOLDER;

namespace {

// Creates players of all ranks and countries, for testing alone with full lists. Some send friend requests, and one
// asks for guidance.
std::string AddTestPlayers(Comrades& comrades, const Player& player, int count) {
  Lobby& lobby = player.lobby;
  constexpr const char* kNames[] = {"Fox", "Okafor", "Lindqvist", "Hammer", "Marta", "Otter", "Varga", "Heron"};
  std::vector<int> countries;
  for (const StdCountryFlag& country : GetMetaDataMap<StdCountryFlag>()) countries.push_back(country.id);
  // Gives 0 to most - 1, so names end in 1000 to 9999 and levels are 1 to 20. It divides by
  // `most`, which must not be 0; hence the check for an empty list of countries below.
  const auto any = [&lobby](std::uint32_t most) { return std::uint32_t(lobby.Random() % most); };
  bool led = false;
  for (int i = 0; i < count; ++i) {
    const std::string name = Format("{0}{1}", kNames[any(std::size(kNames))], 1000 + any(9000)),
                      secret = Accounts::RandomText();
    // A name that is taken uses up its turn, so fewer than `count` players may be created.
    if (lobby.db.First<int>("SELECT 1 FROM role WHERE name = ?", name)) continue;
    Player one = lobby.Of(lobby.Part<Accounts>().Login("made up " + secret, secret));
    lobby.CreateRole(one, name);
    const std::uint32_t battles = any(400);
    lobby.db.Run("UPDATE role SET level = ? WHERE id = ?", 1 + any(20), one.role);
    if (!countries.empty())
      lobby.db.Run("UPDATE role_facts SET country = ? WHERE role = ?", countries[any(std::uint32_t(countries.size()))],
                   one.role);
    // The numbers fit together: 301 battles give 150 wins and 602 kills.
    one.Tally("career.battles", Period::Ever) = battles;
    one.Tally("career.wins", Period::Ever) = battles / 2;
    one.Tally("career.kills", Period::Ever) = battles * 2;
    // Turns 0, 5, 10 and so on ask for friendship, at most 8 of 40.
    if (i % 5 == 0 && !lobby.Part<Friends>().Are(one.role, player.role)) lobby.Part<Friends>().Ask(one, player.role);
    // The level set above decides here. Only the first newcomer below kNewBelow asks, and only if
    // the player is at least at kVeteranFrom; `led` then stops all later ones.
    if (led || one.Level() >= Comrades::kNewBelow || player.Level() < Comrades::kVeteranFrom) continue;
    comrades.Ask(one, InviteCode::Of(player.role));
    led = true;
  }
  return Format("{0} people more", count);
}

}  // namespace

// Veterans, and the newcomers that they guide.
void ComradeFeature(Lobby& lobby) {
  Comrades& comrades = lobby.Part<Comrades>();
  lobby.OnEnter([&comrades](Player& player) { comrades.SendAll(player); });
  // With a second player on the server, the first one can have comrades.
  lobby.OnNewRole([&comrades](Player& player) {
    // Two rows are enough to tell a single other player from several. With none or several, or if
    // the single one is offline, nothing is sent.
    const auto others = player.db.Rows<RoleId>("SELECT id FROM role WHERE id <> ? LIMIT 2", player.role);
    if (const auto first = others.size() == 1 ? player.lobby.Online(others[0]) : std::nullopt) comrades.SendAll(*first);
  });

  lobby.On(
      [&comrades](Player& player, const TCM_SOLDER_ADD& request) { comrades.Ask(player, request.invitation_code); });
  lobby.On(
      [&comrades](Player& player, const TCM_SOLDER_DEL& request) { comrades.LetGo(player, RoleOf(request.RoleID)); });
  lobby.On(
      [&comrades](Player& player, const TCM_SOLDER_AGREE& request) { comrades.Agree(player, RoleOf(request.RoleID)); });
  lobby.On([&comrades](Player& player, const TCM_SOLDER_REFUSE& request) {
    comrades.Refuse(player, RoleOf(request.RoleID));
  });
  lobby.On([&comrades](Player& player, const TCM_SOLDER_AWARD& request) {
    comrades.PayVeteran(player, RoleOf(request.RoleID), request.TaskID);
  });
  lobby.On([&comrades](Player& player, const TCM_SOLDER_PROGRESS_AWARD& request) {
    comrades.OpenBox(player, request.Progress);
  });
  lobby.On([&comrades](Player& player, const PROTO_TASKSOLDER::TCM_TASKSOLDER_GETREWARD& request) {
    comrades.PayNewcomer(player, request.taskstdid);
  });
  lobby.Cheat("people", [&comrades](Player& player, const Lobby::Words& words) {
    return AddTestPlayers(comrades, player, std::clamp(words.Number(0, 40), 0, 200));
  });
}
