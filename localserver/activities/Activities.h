#pragma once

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_ACTIVITY.h"

#include <cstdint>
#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

// One run of an event. Times are Unix times.
struct Run {
  // The latest time that clients can represent.
  static constexpr std::int64_t kForever = std::numeric_limits<std::uint32_t>::max();

  std::int64_t shown = 0;    // from then on it is announced
  std::int64_t begin = 0;    // from then on it can be played. It is also the run's number: `Period`s, `Scores`
  std::int64_t end = 0;      // from then on it can't be played any more
  std::int64_t showEnd = 0;  // until then rewards can be claimed
  int param = 0;             // from the calendar, or the rank that the player has reached
  RoleId role = 0;           // its player; 0: everybody

  bool IsOn() const;  // can be played now
};

// The calendar of events: data/server/activities.tsv says when each is repeated. A feature registers for an event,
// which is not held without it:
//
//   Activities& events = lobby.Part<Activities>();
//   events.On("treasure", {.ended = [&lobby](const Run& run) { … }});  // mails what wasn't claimed
//   if (const auto run = events.Now(player, "treasure"); run && run->IsOn()) player.Tally("treasure.luck", run->begin)
//   += 1; scores.Has(107, {.period = [&events] { return events.Period("pageant"); }, .mail = kPageantMail});
//
// A run is stored as soon as it is announced: it keeps its times, whatever becomes of the calendar.
class Activities {
public:
  explicit Activities(Lobby& lobby);

  // Called once per run, each as a request of its own, even if the server wasn't running at that time. If one throws,
  // it is called again after a while.
  struct Steps {
    std::function<void(const Run&)> begun{};  // at `begin`
    std::function<void(const Run&)> over{};   // at `end`: nobody can play any more
    std::function<void(const Run&)> ended{};  // at `showEnd`: what wasn't claimed goes out by mail
  };
  void On(std::string_view name, Steps steps);
  void On(std::string_view name) { On(name, Steps()); }

  // The run that is shown now, from `shown` to `showEnd`.
  std::optional<Run> Now(std::string_view name) const;
  // The same for this player, whose rank must have unlocked it; also personal events, such as their first week.
  std::optional<Run> Now(const Player& player, std::string_view name) const;
  // For what players ask for: refused unless it runs for them. Not `plays`: its last days, when rewards are claimed,
  // do.
  Run Need(const Player& player, std::string_view name, bool plays = true) const;
  // For leaderboards: the number of the run, and between two runs the time, so that prizes don't wait for the next one.
  std::int64_t Period(std::string_view name) const;
  std::uint32_t IdOf(std::string_view name) const;  // the client's id; 0: there is no such event
  // "nochat" and "norename" close a part of the game while they run.
  bool IsClosed(std::string_view closing) const;
  void NeedOpen(std::string_view closing) const;  // refuses what belongs to it

  // At an event's end: mails unclaimed rewards to everybody who was on the server during the event.
  void MailUnclaimed(std::string_view name, const Run& run,
                     const std::function<std::vector<ItemCount>(const Player& player)>& claim) const;

  void Tell(const Player& player) const;  // all that is shown now
  // Sends an event's content after the list of events: on entering, after a promotion, and when any event begins or
  // ends.
  void OnTell(std::function<void(const Player& player)> tell) { tells_.push_back(std::move(tell)); }
  void Rose(const Player& player);  // to a higher rank
  void Came(const Player& player);  // to the server

  static constexpr std::int64_t kLook = 30;  // s
  void Turn();                               // begins and ends events that are due
  void BeginDay();                           // the same at midnight, once for all players
  // For tests: gives the event new times. The current run ends for the players.
  void Put(std::string_view name, const Run& run);
  // At once, with the calendar's first param unless another is given. False: the calendar has no such event.
  bool Start(std::string_view name, std::int64_t seconds, int param = 0);

private:
  struct Line {
    std::string name, text, page;
    std::vector<std::string> when;  // its words
    double days = 0, after = 0, before = 0;
    std::uint32_t rank = 0, id = 0, type = 0;
    std::int64_t people = 0;
    std::vector<std::int32_t> params;
    bool Is(std::string_view word) const { return when[0] == word; }
    Run At(std::int64_t begin) const;
  };
  void Read();
  const Line* Find(std::string_view name) const;
  std::optional<Run> ShownTo(RoleId role, std::string_view name) const;
  std::optional<Run> ShownTo(const Player& player, const Line& line) const;

  bool CanBegin(const Line& line, const Run& run, std::int64_t people) const;
  bool Store(const Line& line, Run run, std::string_view ring = {});
  bool TurnRing(const std::string& ring, std::int64_t people);  // true: something new is shown
  bool TurnDates(const Line& line, std::int64_t people);
  void TurnOwn(const Player& player, std::int64_t lastSeen);
  void Step(const std::string& name, RoleId role, std::int64_t begin);
  void Changed() const;  // notifies everybody

  Lobby& lobby_;
  std::vector<Line> lines_;                    // of the calendar, when it was last read
  std::set<std::string, std::less<>> always_;  // those that run without end
  std::int64_t turned_ = 0;
  std::multimap<std::string, Steps, std::less<>> steps_;
  std::vector<std::function<void(const Player&)>> tells_;
};

}  // namespace localserver
