// Fuel for players who are online at noon or in the evening: a gift of the activity centre.
#include "localserver/activities/Activities.h"
#include "localserver/economy/Fuel.h"
#include "localserver/lobby/Midnight.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/lobby/Errors.h"

#include <memory>

using namespace localserver;
using namespace PROTO_ACTIVITY;

namespace {

constexpr std::string_view kFuelGift = "fuel";
constexpr std::int64_t kGiftOfFuel = 30;

struct FuelWindow {
  std::int64_t begin = 0, end = 0;  // Unix time
  // Looks at the begin alone. That is enough for windows from WindowAfter, which hadn't ended at
  // the time it was asked about.
  bool IsOpen() const { return begin <= Clock::UnixTime(); }
};
// The open window, or else the next one.
FuelWindow WindowAfter(std::int64_t time) {
  // Local hours in order of time, with the end excluded. At 15:00 the first window is over, so 18
  // to 23 is returned although it isn't open yet. At 23:30 both of today's are over, which is why
  // day 1 is tried too.
  constexpr int kHours[][2] = {{12, 14}, {18, 23}};
  for (const int day : {0, 1})
    for (const auto& [from, until] : kHours)
      if (const FuelWindow one{LocalHour(day, from), LocalHour(day, until)}; time < one.end) return one;
  return {};
}

// The begin of the window whose fuel was taken last.
Counter FuelTaken(const Player& player) { return player.Tally("centre fuel", Period::Ever); }

void SendFuelGift(const Player& player) {
  if (!player.lobby.Part<Activities>().Now(player, kFuelGift)) return;
  const FuelWindow now = WindowAfter(Clock::UnixTime());
  const bool waits = now.IsOpen() && !HasCome(FuelTaken(player), now.begin);
  // At 13:00 this asks about 14:00, which no longer belongs to the open window, and so gets 18 to
  // 23.
  const FuelWindow next = now.IsOpen() ? WindowAfter(now.end) : now;
  player.Send(TSM_ACTIVITY_ENERGY{.count = std::uint32_t(kGiftOfFuel),
                                  .active_status = std::uint32_t(waits ? EACTIVE_STATUS_ACTIVE : EACTIVE_STATUS_END),
                                  .next_time = std::uint32_t(next.begin),
                                  .end_time = std::uint32_t(now.IsOpen() ? now.end : 0),
                                  .amount = std::uint32_t(kGiftOfFuel)});
}

}  // namespace

void DepotFuelFeature(Lobby& lobby) {
  Activities& events = lobby.Part<Activities>();
  events.On(kFuelGift);
  events.OnSend(SendFuelGift);
  // Keeps the begin of the window announced last, so that an open window is announced once,
  // however often this runs. After a restart it is 0 again, and a window that is open then is
  // announced anew.
  lobby.schedule.Every(1, [&lobby, announced = std::make_shared<std::int64_t>()] {
    const FuelWindow now = WindowAfter(Clock::UnixTime());
    if (!now.IsOpen() || std::exchange(*announced, now.begin) == now.begin) return;
    lobby.ForAll(SendFuelGift);
  });
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY, CM_ACTIVITY_ENERGY, [&events](Player& player) {
    const FuelWindow now = WindowAfter(Clock::UnixTime());
    Counter taken = FuelTaken(player);
    if (!events.Now(player, kFuelGift) || !now.IsOpen() || HasCome(taken, now.begin)) throw Refused(eSign_NotNow);
    // Storing the begin ends the claim for this window only, as the next one has a later begin.
    // SendFuelGift reads it below.
    taken = now.begin;
    player.Give({Fuel::Item(), kGiftOfFuel}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    SendFuelGift(player);
  });
}
