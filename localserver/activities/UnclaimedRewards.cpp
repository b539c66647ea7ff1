#include "localserver/activities/UnclaimedRewards.h"

#include "base/Clock.h"
#include "base/Guard.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "rules/economy/ItemSums.h"

#include <algorithm>
#include <iterator>

namespace localserver {

UnclaimedRewards::UnclaimedRewards(Lobby& lobby) {
  lobby.OnDayEnded([this](Player& player) {
    Items all;
    for (const Claim& claim : claims_)  // a fault in one feature must not cost the others' rewards
      Guard("unclaimed rewards", [&] { std::ranges::copy(claim(player), std::back_inserter(all)); });
    Mail(player, all);
  });
}

void UnclaimedRewards::Mail(const Player& player, const Items& rewards) {
  if (rewards.empty()) return;
  player.lobby.Part<Mails>().Send(player.role, {.template_ = kUnclaimedMail, .items = Summed(rewards)});
}

void UnclaimedRewards::Add(const TaskBook& book) {
  if (book.unclaimed) return Add(Claim(book.unclaimed));
  Add([book](const Player& player) {
    std::vector<TaskBook::Task> ended = book.tasks(player);
    std::erase_if(ended, [&player](const TaskBook::Task& task) { return !Ends(player, task.period); });
    return book.Settle(player, ended);
  });
}

bool UnclaimedRewards::Ends(const Player& player, Period period) {
  if (period == Period::Day) return true;
  if (period == Period::Week) return Scores::WeekBegins(player.lobby.Week() + 1) <= Clock::UnixTime();
  return period == Period::Month && Scores::MonthOf(player.lobby.Time()) < Scores::Month();
}

}  // namespace localserver
