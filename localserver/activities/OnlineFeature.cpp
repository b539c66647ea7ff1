/*
 * Counts the minutes that players spend online and feeds them, with their login days, to the task
 * conditions. A job that runs each minute raises the tallies in Count and reports the deed;
 * Minutes later reads the same tallies.
 */
#include "base/Clock.h"
#include "localserver/activities/Online.h"
#include "localserver/activities/TaskCounts.h"

#include <stdexcept>

using namespace localserver;

namespace {

// Count and Minutes both find the tallies by these names, so a renamed one starts again from zero.
constexpr struct {
  Period period;
  const char* name;
} kOnline[] = {{Period::Day, "online today"}, {Period::Week, "online this week"}, {Period::Ever, "online"}};

}  // namespace

Online::Online(Lobby& lobby) {
  lobby.schedule.Every(Clock::kMinute,
                       [this, &lobby] { lobby.ForAll([this](const Player& player) { Count(player); }); });
}

void Online::Count(const Player& player) const {
  for (const auto& one : kOnline) ++player.Tally(one.name, one.period);
  Did(player, PROTO_TASKCOND::ETaskCondType_Online);
}

std::int64_t Online::Minutes(const Player& player, Period period) const {
  for (const auto& one : kOnline)
    if (one.period == period) return player.Tally(one.name, period);
  // Period::Month, for one, has no tally here, and an exception shows that more clearly than 0
  // minutes would.
  throw std::invalid_argument("the minutes of this period aren't counted");
}

// On how many days players log in, and how long they are online.
void OnlineFeature(Lobby& lobby) {
  using namespace PROTO_TASKCOND;
  lobby.Part<Online>();
  // Once for each day on which the player is online.
  lobby.OnNewDay([](Player& player) { Did(player, {ETaskCondType_LoginDaySum, ETaskCondType_LoginDay}); });
  // The first 24 hours are day 1: a role created 30 hours ago gives 30 / 24 + 1 = 2. A role
  // without a row gives 0.
  Knows(lobby, ETaskCondType_CreateTime, [](const Player& player, auto&) {
    const auto created = player.db.First<std::int64_t>("SELECT created FROM role WHERE id = ?", player.role);
    return created ? (Clock::UnixTime() - *created) / Clock::kDay + 1 : 0;
  });
}
