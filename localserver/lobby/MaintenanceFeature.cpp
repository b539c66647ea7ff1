/*
 * Turns the first line of maintenance.txt into a closing time and warns players as it approaches.
 * Two timers ask for the lines every five seconds, so an edit takes effect while the server runs.
 * One logs an unreadable line, the other sends the countdown; each remembers its last report in
 * its own lambda, so nothing repeats on every run.
 */
#include "localserver/lobby/Maintenance.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "localserver/FoldCase.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/ServerData.h"
#include "tables/helpers.h"

#include <string>
#include <string_view>
#include <utility>

using namespace localserver;

namespace {
// Closing the server at once, when "tomorrow" was meant, would end everybody's evening.
bool IsMistyped(std::string_view line) { return !ReadDate(std::string(line) + ":00") && FoldCase(line) != "now"; }
}  // namespace

std::optional<std::int64_t> localserver::MaintenanceBegin(const Lobby& lobby) {
  const std::vector<std::string> lines = ServerLines(lobby, "maintenance.txt");
  if (lines.empty()) return {};
  if (const auto begin = ReadDate(lines[0] + ":00")) return begin;
  if (IsMistyped(lines[0])) return {};
  // Zero lies before any current time, so closing counts as already begun.
  return 0;  // "now"
}

// Tells everybody in the hall before the server closes. AccountFeature then admits nobody.
void MaintenanceFeature(Lobby& lobby) {
  constexpr double kInterval = 5;  // s
  lobby.schedule.Every(kInterval, [&lobby, reported = std::string()]() mutable {
    const std::vector<std::string> lines = ServerLines(lobby, "maintenance.txt");
    const std::string line = lines.empty() || !IsMistyped(lines[0]) ? "" : lines[0];
    // A valid or missing line resets `reported`, so the same typo is logged again if it returns.
    if (std::exchange(reported, line) != line && !line.empty())
      ReportException("maintenance.txt",
                      Format("\"{0}\" is no time like 2027-01-31 22:30, so the server stays open", line));
  });
  lobby.schedule.Every(kInterval, [&lobby, told = std::pair<std::int64_t, std::int64_t>()]() mutable {
    constexpr std::uint32_t kRestart = 5;                 // the row of StdNotice
    constexpr std::int64_t kWarnings[] = {1, 5, 15, 30};  // minutes before
    // No closing time and "now" both give 0, so `left` is negative and no warning is sent.
    const std::int64_t begin = MaintenanceBegin(lobby).value_or(0), left = begin - Clock::UnixTime();
    // Ascending order picks the narrowest window: with 14 minutes left, 1 and 5 are skipped and 15
    // matches.
    for (const std::int64_t minutes : kWarnings) {
      if (left <= 0 || left > minutes * Clock::kMinute) continue;
      // `begin` is part of the key, so a changed closing time is announced afresh. Minutes are
      // rounded up: 61 seconds are shown as 2.
      if (std::exchange(told, {begin, minutes}) != std::pair(begin, minutes))
        lobby.Bulletin(kRestart, {std::to_string((left + Clock::kMinute - 1) / Clock::kMinute)});
      return;
    }
  });
}
