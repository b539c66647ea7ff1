/*
 * Hands out the first credit on entry, then moves it with battles: leaving costs up to 10, and
 * being present at the end gives up to 2, with 100 as the ceiling. A desertion is charged at the
 * release, while the battle still runs, and other forfeits are charged when it ends.
 */
#include "localserver/battle/Fights.h"

#include <algorithm>

using namespace localserver;

static std::uint32_t Credit() { return MoneyItem(PROTO_ITEMPACK::CurrencyType_Credit); }

// Leaving ranked battles costs credit, and without credit there are no ranked battles. Finished battles restore it.
void CreditFeature(Lobby& lobby) {
  static constexpr std::int64_t kMost = 100, kForFinished = 2, kForLeft = 10;
  lobby.OnEnter([](Player& player) {
    // The tally marks that the first credit was given. Without it, a player who has lost all
    // credit would be refilled on the next entry.
    if (Counter begun = player.Tally("credit", Period::Ever); begun == 0) {
      ++begun;
      player.Give({Credit(), kMost}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    }
  });
  // Takes no more than the player has: with 4 left, the price is 4.
  const auto lose = [](const Player& player) { player.Pay({Credit(), std::min(kForLeft, player.Count(Credit()))}); };
  Fights& fights = lobby.Part<Fights>();
  fights.OnEnded([&lobby, lose](BattleResult& result) {
    for (const BattleResult::Of& of : result.seats) {
      if (of.role.empty()) continue;
      const Player player = lobby.Of(RoleOf(of.role));
      if (result.Forfeits(of) && !of.deserted) lose(player);  // deserters have lost it already
      if (!of.present) continue;
      // At 99 only 1 is given, so that the sum stops at 100.
      player.Give({Credit(), std::min(kForFinished, kMost - player.Count(Credit()))},
                  {.show = PROTO_ITEMPACK::emItemShowType_None});
    }
  });
  fights.OnReleased([&lobby, &fights, lose](const std::string& role, const std::string& id) {
    Battle* battle = fights.battles.Find(id);
    // Once the battle is over, leaving it costs nothing here.
    if (!battle || battle->Over()) return;
    for (const Seat& seat : battle->Seats())
      if (seat.deserted && seat.earns == role) lose(lobby.Of(RoleOf(role)));
  });
}
