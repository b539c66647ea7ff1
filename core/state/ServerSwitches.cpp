/*
 * Merges single switch updates into the stored list by id and answers lookups from that list.
 */
#include "core/state/ServerSwitches.h"

void ServerSwitches::OnSwitchUpdate(const PROTO_SWITCH::TSM_SWITCH_UPDATE& update) {
  if (!update.switch_param) return;
  const PROTO_SWITCH::TSwitch& changed = *update.switch_param;
  bool known = false;
  for (PROTO_SWITCH::TSwitch& one : switches_)
    if (one.switch_id == changed.switch_id) {
      known = true;
      one = changed;
    }
  if (!known) switches_.push_back(changed);
}

ServerSwitches::State ServerSwitches::Get(std::uint32_t id) const {
  State state;
  // An on_off of 0 means open; an id that isn't in the list keeps the defaults, closed and 0.
  for (const PROTO_SWITCH::TSwitch& one : switches_)
    if (one.switch_id == id) state = {one.on_off == 0, one.due_time};
  return state;
}
