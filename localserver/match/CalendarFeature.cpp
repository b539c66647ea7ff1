#include "localserver/battle/Fights.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/match/Calendar.h"
#include "localserver/social/Abstracts.h"
#include "protocol/PROTO_ENDLESS_FIGHT.h"

using namespace localserver;
using namespace PROTO_TEAM;

namespace {

void SendRuns(const Player& player) {
  TSM_TEAM_PVECOUNT runs{.UsedCount = 0, .MaxCount = 0};
  for (TPVEDATE& one : player.lobby.Part<Calendar>().Runs(player)) {
    runs.UsedCount += one.UsedCount;
    runs.MaxCount += one.MaxCount;
    runs.PveDate.push_back(std::move(one));
  }
  player.Send(std::move(runs));
  player.Send(PROTO_ENDLESS_FIGHT::TSM_ENDLESS_FIGHT_INFO{.best_round = std::uint32_t(Calendar::BestWave(player))});
}

void Send(const Player& player) {
  const int today = Clock::LocalDate().tm_wday;
  TSM_TEAM_PVEMODEL week{.Model = 0};
  for (TDayModel& day : player.lobby.Part<Calendar>().Week()) {
    if (int(day.DayID) == today) week.OpenModel.push_back(day.Model);
    week.DayModel.push_back(std::move(day));
  }
  player.Send(std::move(week));
  SendRuns(player);
}

}  // namespace

// When the special modes are open, and how many battles are left in them today.
void CalendarFeature(Lobby& lobby) {
  lobby.Part<Abstracts>().parts.push_back([](const Player& player, PROTO_ROLEABSTRACT::stRoleAbstract& shown) {
    for (const EMatchMode mode : {EMatchMode::EMatchModePVEEscort, EMatchMode::EMatchModePVEDefend}) {
      const std::vector<std::uint32_t> victories = Calendar::Victories(player, std::uint32_t(mode));
      shown.pve_count_d1 += victories[0];
      shown.pve_count_d2 += victories[1];
      shown.pve_count_d3 += victories[2];
    }
  });
  lobby.OnEnter(Send);
  lobby.OnNewDay(Send);
  OnServerFileChange(lobby, Calendar::kFile, [&lobby] { lobby.ForAll(Send); });
  lobby.Part<Fights>().OnReleased([&lobby](const std::string& role, const std::string&) {
    if (const auto player = lobby.Online(RoleOf(role))) SendRuns(*player);
  });
}
