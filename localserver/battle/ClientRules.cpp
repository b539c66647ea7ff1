// Answers to requests that every client sends.
#include "localserver/battle/Battle.h"

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

void ClientRules(Battle& battle) {
  const auto gears = [&battle](Seat& from) { battle.To(from, TSM_USE_MUTIPLY_GEAR{.mutiply_gear_use_state = 1}); };
  battle.On(CM_MUTIPLY_GEAR_CHECK, gears);
  // Spectators have no vehicle for this request, but they need the gears in the others' orders, too.
  battle.OnJoin([gears](Seat& seat) {
    if (seat.Watches()) gears(seat);
  });
  battle.On([gears](Seat& from, const TCM_VEHICLE_SIZE_INFO& size) {
    from.size = size;
    gears(from);
  });
  battle.On([&battle](Seat& from, const TCM_PINGPONG& ping) { battle.To(from, TSM_PINGPONG{.Time = ping.Time}); });
}
