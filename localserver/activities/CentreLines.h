#pragma once

#include "localserver/activities/Activities.h"

#include <cstdint>
#include <filesystem>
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
  int set = 0;               // the param of the runs that have this line; 0: all runs
  std::uint32_t id = 0;      // the client's id, unique among all lines
  std::vector<int> tasks{};  // rows of StdTaskComplete, all of which must be met
  Items takes{}, gives{};    // without tasks: the price and the goods of a sale or an exchange
  std::int64_t most = 0;     // limit per run; 0: unlimited
  std::uint32_t after = 0;   // another line that must be done first
  std::uint32_t jump = 0;    // the screen for the task: StdQuickJump
  // For tasks: a box that opens after this many of the event's tasks. For exchanges: 1 shows the line as a box.
  std::uint32_t box = 0;
  std::uint32_t percent = 0;  // of the price

  bool IsTaskBox() const { return box && takes.empty(); }
  bool IsTask() const { return !tasks.empty(); }
  bool IsSold() const;  // the price is one kind of money
  Items Price(std::int64_t count) const;
};

// All lines, with the runs that have them. An event that has lines is held automatically.
class CentreLines {
public:
  static constexpr char kFile[] = "activity_lines.tsv";
  explicit CentreLines(Lobby& lobby);

  using Line = std::shared_ptr<const CentreLine>;
  struct Open {
    Line line;
    Run run;
  };
  std::vector<Open> Of(const Player& player);  // of all events that are shown to the player
  std::vector<Line> OfRun(std::string_view activity, const Run& run) const;
  std::optional<Open> Find(const Player& player, std::uint32_t id);  // only while the event can be played
  Line Find(std::uint32_t id) const;                                 // null: there is no such line
  std::set<std::string> Activities() const;                          // that have lines
  // Calls `begin` once for each event with lines, also for events that get their first lines while the server runs.
  void OnActivity(std::function<void(const std::string& name)> begin);

private:
  void Read();
  void Renew();
  void BeginNew();

  Lobby& lobby_;
  std::vector<Line> lines_;
  std::function<void(const std::string& name)> begin_;
  std::set<std::string> begun_;
  std::filesystem::file_time_type read_{};  // when the file that was last read had been written
};

}  // namespace localserver
