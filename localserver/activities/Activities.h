#pragma once

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_ACTIVITY.h"

#include <algorithm>
#include <cstdint>
#include <filesystem>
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

  std::int64_t shown = 0;    // when the event is announced
  std::int64_t begin = 0;    // when it opens. Also the run's number for `Period`s and `Scores`
  std::int64_t end = 0;      // when it closes
  std::int64_t showEnd = 0;  // until then rewards can be claimed
  int param = 0;             // from the calendar, or the rank that the player has reached
  RoleId role = 0;           // the player whose own event it is; 0: for all players

  bool IsOn() const;  // can be played now
};
// A Unix time as clients can represent it.
inline std::uint32_t ClientTime(std::int64_t time) {
  return std::uint32_t(std::clamp<std::int64_t>(time, 0, Run::kForever));
}

// The calendar of events: data/server/activities.tsv says when each is repeated. A feature registers for an event,
// which is not held without it, unless it is only a notice:
//
//   Activities& events = lobby.Part<Activities>();
//   events.On("treasure", {.unclaimed = [](const Player& player, const Run& run) { return Items{…}; }});
//   if (const auto run = events.Now(player, "treasure"); run && run->IsOn())
//     player.Tally("treasure.luck", run->begin) += 1;
//   scores.Has(BoardId::Pageant, {.period = [&events] { return events.Period("pageant"); }, .mail = kPageantMail});
//
// A run is stored as soon as it is announced: it keeps its times even if the calendar changes.
class Activities {
public:
  explicit Activities(Lobby& lobby);

  // Called once per run, each as a request of its own, even if the server wasn't running at that time. If one throws,
  // it is called again after a while.
  struct Steps {
    std::function<void(const Run&)> begun{};  // at `begin`
    std::function<void(const Run&)> over{};   // at `end`: players can't take part any more
    std::function<void(const Run&)> ended{};  // at `showEnd`
    // After `ended`, for each player who was on the server during the event: claims what they have earned and didn't
    // claim, and returns it. They get it by mail, some of them in each turn of the loop. This is after the event's last
    // midnight: a counter for `Period::Week` already counts the new week. Use a name that contains the week, and
    // `run.begin` as its period.
    std::function<Items(const Player& player, const Run&)> unclaimed{};
    bool claimsUntilEnd = false;  // `unclaimed` is called after `over`
    // What a prize needs at least, such as ten battles, or anybody could win when few take part. The event's texts must
    // say so.
    std::int64_t least = 0;
  };
  void On(std::string_view name, Steps steps);
  void On(std::string_view name) { On(name, Steps()); }

  // The run that is shown now, from `shown` to `showEnd`.
  std::optional<Run> Now(std::string_view name) const;
  // The same for this player, whose rank must have unlocked it; also personal events, such as their first week.
  std::optional<Run> Now(const Player& player, std::string_view name) const;
  // Offers for newcomers begin with each rank, and can overlap: all of them, the latest first.
  std::vector<Run> AllNow(const Player& player, std::string_view name) const;
  // For requests: refuses them unless the event runs for the player. `plays` = false also allows the last days, when
  // rewards can still be claimed.
  Run Need(const Player& player, std::string_view name, bool plays = true) const;
  // For leaderboards: the number of the run. Between two runs it is the current time, so that prizes don't wait for the
  // next run.
  std::int64_t Period(std::string_view name) const;
  // `Steps::least`, as it was when this run began: an update doesn't change the rules of an event that is running.
  std::int64_t LeastFor(std::string_view name, const Run& run) const;
  std::uint32_t IdOf(std::string_view name) const;  // the client's id; 0: there is no such event
  // How many players have the event's rank, and have been online since that time.
  std::int64_t PeopleFor(std::string_view name, std::int64_t since) const;
  // "nochat" and "norename" close a part of the game while they run.
  bool IsClosed(std::string_view closing) const;
  void NeedOpen(std::string_view closing) const;  // refuses requests that belong to the closed part

  void Send(const Player& player) const;  // sends all events that are shown now
  // Sends an event's content after the list of events: on entering, after a promotion, and when any event begins or
  // ends.
  void OnSend(std::function<void(const Player& player)> send) { senders_.push_back(std::move(send)); }
  void Rose(const Player& player);  // the player has reached a higher rank
  void Came(const Player& player);  // the player has entered the server

  static constexpr std::int64_t kLook = 30;  // s
  void Turn();                               // begins and ends events that are due
  void BeginDay();                           // the same at midnight, for all players together
  // For tests: gives the event new times. The current run ends for the players.
  void Put(std::string_view name, const Run& run);
  // Starts the event now, with the calendar's first param unless another is given. False: the calendar has no such
  // event.
  bool Start(std::string_view name, std::int64_t seconds, int param = 0);

private:
  struct Line {
    std::string name, text, page, tag, picture;
    std::vector<std::string> when;  // the words of the calendar's column `when`
    double days = 0, after = 0, before = 0;
    std::uint32_t rank = 0, id = 0, type = 0;
    std::int64_t people = 0;
    std::vector<std::int32_t> params;
    bool Is(std::string_view word) const { return when[0] == word; }
    bool GoesWith(std::string_view other) const { return Is("with") && when.back() == other; }
    Run At(std::int64_t begin) const;
  };
  void Read();
  const Line* Find(std::string_view name) const;
  const Line* FindLeader(std::string_view name) const;
  bool IsHeld(const Line& line) const;  // a feature is registered for it, or it needs none
  std::vector<Run> ShownTo(RoleId role, std::string_view name) const;  // the latest first
  std::optional<Run> ShownTo(const Player& player, const Line& line) const;

  bool CanBegin(const Line& line, const Run& run) const;
  bool Store(const Line& line, Run run, std::string_view ring = {});
  bool TurnRing(const std::string& ring);  // true: a new event is shown
  bool TurnDates(const Line& line);
  void TurnOwn(const Player& player, std::int64_t lastSeen);
  void Step(const std::string& name, RoleId role, std::int64_t begin);
  void MailUnclaimed();  // of all runs that have ended
  bool MailNext();       // false: there is nothing left
  void MailUnclaimed(const Player& player, std::string_view name, const Run& run, int told) const;
  void Changed();  // notifies all players

  Lobby& lobby_;
  std::filesystem::file_time_type read_{};     // when the calendar that was last read had been written
  std::vector<Line> lines_;                    // of that calendar
  std::set<std::string, std::less<>> always_;  // events that never end
  std::int64_t turned_ = 0;
  bool changed_ = false;  // all players will be notified
  bool mails_ = false;    // unclaimed rewards
  std::multimap<std::string, Steps, std::less<>> steps_;
  std::vector<std::function<void(const Player&)>> senders_;
};

}  // namespace localserver
