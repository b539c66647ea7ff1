/*
 * Mails players the rewards they left unclaimed when a day ends. Each book adds a source, a
 * function that claims what is due; the handler runs them all and sends one mail with the summed
 * items.
 */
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
    std::string from;
    Items all;
    for (const Source& source : sources_)  // a fault in one feature must not cost the others' rewards
      Guard("unclaimed rewards", [&] {
        const Items rewards = source.claim(player);
        // Only sources that gave something are named, joined as "a&b"; the last "&" is removed
        // below.
        if (!rewards.empty()) from += source.from + "&";
        std::ranges::copy(rewards, std::back_inserter(all));
      });
    if (!from.empty()) from.pop_back();
    Mail(player, from, all);
  });
}

void UnclaimedRewards::Mail(const Player& player, std::string_view from, const Items& rewards) {
  if (rewards.empty()) return;
  player.lobby.Part<Mails>().Send(
      player.role, {.template_ = kUnclaimedMail, .params = {std::string(from)}, .items = Summed(rewards)});
}

void UnclaimedRewards::Add(const TaskBook& book) {
  if (book.unclaimed) return Add(book.from, book.unclaimed);
  // The book is captured by value, as this runs long after Add returns.
  Add(book.from, [book](const Player& player) {
    std::vector<TaskBook::Task> ended = book.tasks(player);
    std::erase_if(ended, [&player](const TaskBook::Task& task) { return !Ends(player, task.period); });
    return book.Settle(player, ended);
  });
}

bool UnclaimedRewards::Ends(const Player& player, Period period) {
  if (period == Period::Day) return true;
  // The week is over once the start of the next one has passed. Tasks with Period::Ever reach the
  // last line and never end.
  if (period == Period::Week) return Scores::WeekBegins(player.lobby.Week() + 1) <= Clock::UnixTime();
  return period == Period::Month && Scores::MonthOf(player.lobby.Time()) < Scores::Month();
}

}  // namespace localserver
