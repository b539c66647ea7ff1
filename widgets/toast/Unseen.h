#pragma once

#include "engine/node.h"
#include "rules/economy/Prices.h"

#include <string>
#include <string_view>

// Many screens show what a request has brought with an effect of their own, which nobody sees if the player has left
// before the answer. Call one of these when sending such a request: then the player is told another way, unless a
// toast or the window of received items does so anyway. `place` is what the player sees of the screen, such as the
// button; the balances tell when the request was granted.
namespace Unseen {

void Pays(const Ref<engine::Node>& place, const Items& price, std::string toast);
void Comes(const Ref<engine::Node>& place, const Items& rewards);

std::string Done(std::string_view caption);  // "Rank up: done": the toast for what the button with this caption does

void Told();  // something has been shown now: toasts and the window of received items call it

}  // namespace Unseen
