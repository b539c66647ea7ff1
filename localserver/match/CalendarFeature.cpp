/*
 * Sends players the calendar's week, their remaining runs and their victories. Send does it on
 * entry, on a new day and when the calendar file changes, and ends with SendRuns, which also runs
 * alone after a player's release from a battle. Both take today's missions from MissionsOfToday,
 * so the single mission named in the week is the one whose victories are sent. The feature also
 * adds the victories to the player's abstract.
 */
#include "localserver/battle/Fights.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/match/Calendar.h"
#include "localserver/social/Abstracts.h"
#include "protocol/PROTO_ENDLESS_FIGHT.h"

#include <algorithm>
#include <vector>

using namespace localserver;
using namespace PROTO_TEAM;

namespace {

// The two modes that count as the mission of the day. Other modes in the calendar are still sent,
// but stay out of the totals.
constexpr EMatchMode kMissions[] = {EMatchMode::EMatchModePVEEscort, EMatchMode::EMatchModePVEDefend};

// Keeps the order of the calendar's lines, and callers take the first as the mission of the day. A
// mode with two lines for today appears twice.
std::vector<std::uint32_t> MissionsOfToday(const Calendar& calendar) {
  const auto today = std::uint32_t(Clock::LocalDate().tm_wday);
  std::vector<std::uint32_t> missions;
  for (const TDayModel& day : calendar.Week())
    if (day.DayID == today && std::ranges::count(kMissions, EMatchMode(day.Model))) missions.push_back(day.Model);
  return missions;
}

void Send(const Player& player) {
  const int today = Clock::LocalDate().tm_wday;
  TSM_TEAM_PVEMODEL week;
  const std::vector<std::uint32_t> missions = MissionsOfToday(player.lobby.Part<Calendar>());
  if (!missions.empty()) week.Model = missions.front();
  // Week returns a fresh list, so its entries can be moved from. DayID and Model have to be read
  // before the move.
  for (TDayModel& day : player.lobby.Part<Calendar>().Week()) {
    if (int(day.DayID) == today) week.OpenModel.push_back(day.Model);
    week.DayModel.push_back(std::move(day));
  }
  player.Send(std::move(week));
  SendRuns(player);
}

}  // namespace

// Games may know only one mission a day: whether battles are left, and which difficulties the player has won.
void localserver::SendRuns(const Player& player) {
  // The totals cover only today's missions, while PveDate lists every mode of the calendar. With 1
  // of 3 used in one mission and 2 of 3 in the other, the totals are 3 of 6.
  const Calendar& calendar = player.lobby.Part<Calendar>();
  const std::vector<std::uint32_t> missions = MissionsOfToday(calendar);
  TSM_TEAM_PVECOUNT runs{.PveDate = calendar.Runs(player)};
  for (const TPVEDATE& one : runs.PveDate) {
    if (!std::ranges::count(missions, one.Model)) continue;
    runs.UsedCount += one.UsedCount;
    runs.MaxCount += one.MaxCount;
  }
  player.Send(std::move(runs));
  TSM_TEAM_STARS_COUNT won;
  // On a day without a mission Count stays empty, but StarData still has both missions.
  if (!missions.empty()) won.Count = Calendar::Victories(player, missions.front());
  for (const EMatchMode mode : kMissions)
    won.StarData.push_back({.Model = std::uint32_t(mode), .Count = Calendar::Victories(player, std::uint32_t(mode))});
  player.Send(std::move(won));
  player.Send(PROTO_ENDLESS_FIGHT::TSM_ENDLESS_FIGHT_INFO{.best_round = std::uint32_t(Calendar::BestWave(player))});
}

// When the special modes are open, and how many battles are left in them today.
void CalendarFeature(Lobby& lobby) {
  lobby.Part<Abstracts>().parts.push_back([](const Player& player, PROTO_ROLEABSTRACT::stRoleAbstract& shown) {
    for (const EMatchMode mode : kMissions) {
      const std::vector<std::uint32_t> victories = Calendar::Victories(player, std::uint32_t(mode));
      shown.pve_count_d1 += victories[0];
      shown.pve_count_d2 += victories[1];
      shown.pve_count_d3 += victories[2];
    }
  });
  lobby.OnEnter(Send);
  lobby.OnNewDay(Send);
  OnServerFileChange(lobby, Calendar::kFile, [&lobby] { lobby.ForAll(Send); });
  // Players who are offline by then are skipped, and get the numbers from Send when they enter.
  lobby.Part<Fights>().OnReleased([&lobby](const std::string& role, const std::string&) {
    if (const auto player = lobby.Online(RoleOf(role))) SendRuns(*player);
  });
}
