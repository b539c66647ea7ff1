#include "localserver/economy/Offers.h"

#include "base/Clock.h"
#include "localserver/economy/Charges.h"

#include <algorithm>

namespace localserver {

void Offers::Add(Offer offer) {
  all_.push_back(std::move(offer));
  std::ranges::stable_sort(all_, {}, &Offer::order);
}

bool Offers::Open(const Player& player, std::string_view name) {
  constexpr std::int64_t kPause = 600, kWeek = 7 * 86400;  // s
  const std::int64_t now = Clock::UnixTime();
  Counter last = player.Tally("offer", Period::Ever), same = player.Tally("offer." + std::string(name), Period::Ever);
  if (none || now < last + kPause || now < same + kWeek) return false;
  last = now;
  same = now;
  return true;
}

FunctionType Offers::Choose(const Player& player) {
  for (const Offer& one : all_)
    if (player.MayUse(one.function) && (!one.due || one.due(player)) &&
        player.lobby.Part<Charges>().CanPay(player, one.tag) && Open(player, std::to_string(int(one.function))))
      return one.function;
  return FunctionType::None;
}

}  // namespace localserver
