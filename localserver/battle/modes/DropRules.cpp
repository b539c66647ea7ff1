// In melees drones drop boxes with repairs or fuel, for the first player to reach them.
#include "localserver/battle/Traps.h"

using namespace localserver;

namespace {

constexpr int kEvery = 40 * Battle::kFramesPerSecond;
constexpr std::uint32_t kBoxes[] = {10031, 10032};  // StdTrap, which says how long they lie there

}  // namespace

void DropRules(Battle& battle) {
  if (!battle.plan.IsMelee()) return;
  battle.EachFrame([&battle] {
    if (battle.Frame() % kEvery != 0) return;
    const auto& places = battle.plan.map.born[battle.Random(2)];
    if (places.empty()) return;
    const Place& at = places[battle.Random(std::uint32_t(places.size()))];
    LayTrap(battle.Seats().front(), kBoxes[battle.Random(2)], PositionOf(at));
  });
}
