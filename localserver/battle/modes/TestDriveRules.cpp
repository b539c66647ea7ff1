// During a test drive the player can call a target: a destroyed one, or the one farthest away, appears in front of
// them.
#include "localserver/battle/Battle.h"

#include <cmath>

using namespace localserver;

namespace {

Place Before(const Place& at) {
  constexpr float kAhead = 40;  // metres
  Place place = Ahead(at, kAhead);
  place.heading = std::fmod(at.heading + 90, 360.f);  // its side faces the player
  return place;
}

}  // namespace

void TestDriveRules(Battle& battle) {
  if (battle.plan.mode != EBattleMode::EBattleModeTestDrive) return;
  constexpr int kPause = 25 * Battle::kFramesPerSecond;  // the button's own pause is a little longer
  battle.On(PROTO_ARENA_LOGIC::CM_TESTDRIVE_CHANGE_VEHICLE, [&battle, next = 0](Seat& from) mutable {
    if (battle.Frame() < next) return;
    Seat* called = nullptr;
    const auto rank = [&from](const Seat& seat) { return std::pair(seat.dead, Distance(seat.place, from.place)); };
    for (Seat& seat : battle.Seats())
      if (seat.role.empty() && seat.camp != from.camp && (!called || rank(seat) > rank(*called))) called = &seat;
    if (!called) return;
    next = battle.Frame() + kPause;
    if (called->dead)
      battle.Relive(*called, Before(from.place));
    else
      battle.MoveTo(*called, Before(from.place));
  });
}
