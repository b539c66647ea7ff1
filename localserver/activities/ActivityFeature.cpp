#include "base/Clock.h"
#include "localserver/activities/Activities.h"
#include "localserver/lobby/Midnight.h"

using namespace localserver;

// Runs the events of the calendar, and sends them to the players.
void ActivityFeature(Lobby& lobby) {
  Activities& events = lobby.Part<Activities>();
  for (const char* closing : {"nochat", "norename"}) events.On(closing);
  // Events of the calendar begin at whole hours, but a run can end in any second. The timer starts after the lobby's
  // own, which begins the day: only then is settled what players left unclaimed.
  lobby.schedule.After(0, [&lobby, &events] {
    lobby.schedule.Every(1, [&lobby, &events, last = Clock::UnixTime() - kBehind]() mutable {
      const std::int64_t before = last, now = last = Clock::UnixTime() - kBehind;
      if (before / Activities::kLook != now / Activities::kLook ||
          lobby.db.First<int>("SELECT 1 FROM activity_run WHERE told < 3 AND CASE told WHEN 0 THEN begin WHEN 1 THEN "
                              "end ELSE show_end END BETWEEN ? AND ?",
                              before + 1, now))
        events.Turn();
    });
  });
  // Runs before other features handle the new day, so that it is the first day of events that begin now.
  lobby.OnNewDay([&events](Player&) { events.BeginDay(); });
  lobby.BeforeEnter([&events](Player& player) { events.Came(player); });
  lobby.OnEnter([&events](Player& player) { events.Send(player); });
  // "@run ranking 600 202": duration in seconds (default: ten minutes), and one of the calendar's params.
  lobby.Cheat("run", [&events](Player&, const Lobby::Words& words) {
    constexpr std::int64_t kTenMinutes = 600, kYear = 365 * Clock::kDay;
    const std::int64_t seconds = std::clamp<std::int64_t>(words.Number<std::int64_t>(1, kTenMinutes), 1, kYear);
    return events.Start(words.Text(0), seconds, words.Number(2))
               ? words.Text(0) + " has begun"
               : "There is no such event in data/server/activities.tsv";
  });
}
