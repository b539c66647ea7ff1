// Falls and rams: what the clients' movement reports.
#include "localserver/battle/Battle.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

void DamageRules(Battle& battle) {
  // 5 % of the hit points for each metre beyond 5.
  battle.On([&battle](Seat& from, const TCM_FALL& fall) {
    Seat& fallen = from.Computes(fall.remoteID);
    if (!(fall.height_difference < 2000)) Battle::Refuse("a fall from beyond the sky");
    const float beyond = std::max(0.0f, fall.height_difference - 5);
    if (battle.Fighting() && beyond > 0) battle.Hurt(fallen, fallen, int(float(fallen.maxHp) * 0.05f * beyond), eDamage_Fall);
  });
  // Sent only when the other one can't be pushed: both suffer, neither more than a tenth.
  battle.On([&battle](Seat& from, const TSM_CRASH_DMG& crash) {
    Seat &rammer = from.Computes(crash.selfID), &other = battle.Need(crash.otherID);
    if (!battle.Fighting() || rammer.dead || other.dead) return;
    if (Distance(rammer.place, other.place) > 30) Battle::Refuse("a ram from afar");
    for (auto [whom, by] : {std::pair(&other, &rammer), std::pair(&rammer, &other)})
      battle.Hurt(*whom, *by, std::clamp(crash.power, 0, whom->maxHp / 10), eDamage_Crash);
  });
}
