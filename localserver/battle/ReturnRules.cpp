// Destroyed players can respawn without waiting, once per battle. In modes without respawning they pay for it.
#include "localserver/battle/Battle.h"

using namespace localserver;

void ReturnRules(Battle& battle) {
  battle.On(PROTO_ARENA_LOGIC::CM_RELIVE, [&battle](Seat& from) {
    const bool offered =
        from.dead && from.standby.empty() && from.atOnce > 0 && !from.lives && battle.Frame() < from.relivesAt;
    if (!offered || (battle.plan.buyReturn && !battle.plan.buyReturn(from.role))) return;
    --from.atOnce;
    battle.Relive(from);
  });
}
