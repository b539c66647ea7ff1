#include "localserver/lobby/Maintenance.h"

#include "base/Clock.h"
#include "base/Guard.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/ServerData.h"
#include "tables/helpers.h"

#include <string>
#include <utility>

using namespace localserver;

std::optional<std::int64_t> localserver::MaintenanceBegin(const Lobby& lobby) {
  const std::vector<std::string> lines = ServerLines(lobby, "maintenance.txt");
  if (lines.empty()) return {};
  return ReadDate(lines[0] + ":00").value_or(0);  // whoever writes anything else wants it closed now
}

// Tells everybody in the hall before the server closes. AccountFeature then admits nobody.
void MaintenanceFeature(Lobby& lobby) {
  constexpr double kInterval = 5;  // s
  lobby.Every(kInterval, [&lobby, told = std::pair<std::int64_t, std::int64_t>()]() mutable {
    constexpr std::uint32_t kRestart = 5;                 // the row of StdNotice
    constexpr std::int64_t kWarnings[] = {1, 5, 15, 30};  // minutes before
    const std::int64_t begin = MaintenanceBegin(lobby).value_or(0), left = begin - Clock::UnixTime();
    for (const std::int64_t minutes : kWarnings) {
      if (left <= 0 || left > minutes * Clock::kMinute) continue;
      if (std::exchange(told, {begin, minutes}) != std::pair(begin, minutes))
        lobby.Bulletin(kRestart, {std::to_string((left + Clock::kMinute - 1) / Clock::kMinute)});
      return;
    }
  });
}
