#include "localserver/battle/Fights.h"

using namespace localserver;

// "@win" and "@lose" end the player's battle: for trying what comes after it.
void WinFeature(Lobby& lobby) {
  const auto end = [&lobby](const char* cheat, bool wins) {
    lobby.Cheat(cheat, [wins](Player& player, const Lobby::Words&) -> std::string {
      Battle* battle = player.lobby.Part<Fights>().battles.Of(player.Uid());
      Seat* seat = battle ? battle->SeatOf(player.Uid()) : nullptr;
      if (!seat) return "not in a battle";
      battle->End(wins ? seat->camp : 1 - seat->camp % 2, BATTLEPROP::EBattleWinReasonDefaultKillCount);
      return "The battle is over";
    });
  };
  end("win", true);
  end("lose", false);
}
