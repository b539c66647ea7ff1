#pragma once

#include "localserver/activities/Activities.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace localserver {

// A line of data/server/activity_lines.tsv: part of the content of an event in the activity centre.
struct CentreLine {
  std::string activity{};    // its name in the calendar
  int set = 0;               // the param of the runs that have it; 0: all
  std::uint32_t id = 0;      // the client's id, unique among all lines
  std::vector<int> tasks{};  // rows of StdTaskComplete, all of which must be met
  Items takes{}, gives{};    // without tasks it is for sale, or to exchange
  std::int64_t most = 0;     // so often a run; 0: as often as the player likes
  std::uint32_t after = 0;   // the task that must be done first
  std::uint32_t jump = 0;    // where it is done: StdQuickJump
  // A box that opens after this many of the event's tasks; for an exchange: it is shown as one.
  std::uint32_t box = 0;
  std::uint32_t percent = 0;  // of the price

  bool IsTaskBox() const { return box && takes.empty(); }
  bool IsTask() const { return !tasks.empty(); }
  bool IsSold() const;  // for one kind of money
  Items Price(std::int64_t count) const;
};

// The lines, with the runs that have them. Whatever event has lines takes part in the calendar by that.
class CentreLines {
public:
  explicit CentreLines(Lobby& lobby);

  using Line = std::shared_ptr<const CentreLine>;
  struct Open {
    Line line;
    Run run;
  };
  std::vector<Open> Of(const Player& player);  // of all events that are shown to the player
  std::vector<Line> OfRun(std::string_view activity, const Run& run) const;
  std::optional<Open> Find(const Player& player, std::uint32_t id);  // only while it can be played
  Line Find(std::uint32_t id) const;                                 // null: there is no such line
  std::set<std::string> Activities() const;                          // that have lines
  // Called once for each of them, also for those that get their first ones while the server runs.
  void OnActivity(std::function<void(const std::string& name)> begin);

private:
  void Read();
  void Renew();
  void BeginNew();

  Lobby& lobby_;
  std::vector<Line> lines_;
  std::function<void(const std::string& name)> begin_;
  std::set<std::string> begun_;
  std::int64_t read_ = 0;  // when
};

}  // namespace localserver
