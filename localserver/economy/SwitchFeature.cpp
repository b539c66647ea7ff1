// Switches that enable offers in the game, each while an event runs.
#include "localserver/activities/Activities.h"
#include "localserver/economy/Charges.h"
#include "protocol/PROTO_SWITCH.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_SWITCH;

namespace {

struct Switch {
  std::uint32_t id;  // SwitchID in charge.tsv
  std::string_view event;
};
constexpr Switch kSwitches[] = {{1, "carddiscount"}};

TSwitch StateOf(Lobby& lobby, const Switch& one) {
  // The message has 0 for on and 1 for off, the reverse of a bool. The callback given to
  // SetSwitches compares with 0 for this reason.
  constexpr std::uint32_t kOn = 0, kOff = 1;
  const auto run = lobby.Part<Activities>().Now(one.event);
  // Now can return a run that isn't on, so its presence alone doesn't turn the switch on.
  const bool on = run && run->IsOn();
  return {.switch_id = one.id, .on_off = on ? kOn : kOff, .due_time = on ? std::uint64_t(run->end) : 0};
}

}  // namespace

void SwitchFeature(Lobby& lobby) {
  lobby.OnEnter([](Player& player) {
    TSM_SWITCH_LIST list;
    for (const Switch& one : kSwitches) list.param_list.push_back(StateOf(player.lobby, one));
    player.Send(std::move(list));
  });
  for (const Switch& one : kSwitches) {
    // Serves both the beginning and the end of a run: it ignores the run passed in and works out
    // the state afresh.
    const auto send = [&lobby, one](const Run&) {
      TSM_SWITCH_UPDATE update;
      update.switch_param.Make() = StateOf(lobby, one);
      lobby.ForAll([update](const Player& player) { player.Send(update); });
    };
    lobby.Part<Activities>().On(one.event, {.begun = send, .over = send});
  }
  lobby.Part<Charges>().SetSwitches([&lobby](std::uint32_t id) {
    const auto* one = std::ranges::find(kSwitches, id, &Switch::id);
    // An id that isn't in the list counts as off, and the first test keeps the end pointer from
    // being read.
    return one != std::end(kSwitches) && StateOf(lobby, *one).on_off == 0;
  });
}
