/*
 * Picks at most one offer to show after a login and stores the answer, even "no offer", for the
 * player's session. Choose looks for a stored answer and asks ChooseNew if there is none;
 * ChooseNew takes the first offer in order that passes its conditions and that Open allows. Open
 * also serves offers during a visit, so both kinds share the same pauses.
 */
#include "localserver/economy/Offers.h"

#include "base/Clock.h"
#include "localserver/economy/Charges.h"
#include "localserver/lobby/Accounts.h"

#include <algorithm>

namespace localserver {

Offers::Offers(Lobby& lobby) {
  lobby.Tables("offers", {"CREATE TABLE offered (role INTEGER PRIMARY KEY, session TEXT, function INTEGER)"});
}

void Offers::Add(Offer offer) {
  all_.push_back(std::move(offer));
  std::ranges::stable_sort(all_, {}, &Offer::order);
}

bool Offers::Open(const Player& player, std::string_view name) {
  constexpr std::int64_t kPause = 600, kWeek = 7 * Clock::kDay;  // s
  const std::int64_t now = Clock::UnixTime();
  // With a last offer at 1000, Open refuses up to 1599 and allows another name from 1600; the same
  // name waits 604800 s.
  Counter last = player.Tally("offer", Period::Ever), same = player.Tally("offer." + std::string(name), Period::Ever);
  // The clock was ahead if the last one is still to come.
  const auto waits = [now](std::int64_t before, std::int64_t pause) { return before <= now && now < before + pause; };
  if (none || waits(last, kPause) || waits(same, kWeek)) return false;
  last = now;
  same = now;
  return true;
}

FunctionType Offers::Choose(const Player& player) {
  const std::string session = player.lobby.Part<Accounts>().SessionOf(player.role);
  if (const auto chosen =
          player.db.First<int>("SELECT function FROM offered WHERE role = ? AND session = ?", player.role, session))
    return FunctionType(*chosen);
  const FunctionType chosen = ChooseNew(player);
  player.db.Run("INSERT OR REPLACE INTO offered VALUES (?, ?, ?)", player.role, session, int(chosen));
  return chosen;
}

FunctionType Offers::ChooseNew(const Player& player) {
  // Open comes last because it records the offer as shown: one that fails another condition must
  // not start the pauses.
  for (const Offer& one : all_)
    if (player.MayUse(one.function) && (!one.due || one.due(player)) &&
        player.lobby.Part<Charges>().CanPay(player, one.tag) && Open(player, std::to_string(int(one.function))))
      return one.function;
  return FunctionType::None;
}

}  // namespace localserver
