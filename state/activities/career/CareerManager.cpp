/*
 * Keeps the list of ladder seasons and finds seasons by time, year and month. All fills the list
 * from the StdRecord table on first use, and AddCareerData then writes the server's dates and the
 * player's results into it. The queries go through All, so they work in any order and before an
 * answer has arrived. The list has to stay sorted by start time, because the search by year
 * depends on it. RequestData asks the server, and BeginLogin makes its once-per-login part due
 * again.
 */
#include "state/activities/career/CareerManager.h"

#include "core/util/ServerCalendar.h"
#include "core/util/TimeText.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TASK_BATTLEPASS.h"
#include "state/activities/pass/BattlePassManager.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

using namespace PROTO_CAREER;

namespace {

// The calendar counts years from 1900 and months from 0, so both are shifted to the usual numbers.
int YearOf(std::int64_t time) { return ServerCalendar::Date(time).tm_year + 1900; }
int MonthOf(std::int64_t time) { return ServerCalendar::Date(time).tm_mon + 1; }
int ThisYear() { return YearOf(GlobalDatas::Datas().CurServerTime()); }
// Tables may leave open when a season ends.
bool HadJoined(const Seasons& season) {
  // An end of 0 stands for an open season, which counts as joined. Otherwise the season must have
  // ended after the account was created.
  return season.SeasonEnd == 0 || season.SeasonEnd > std::int64_t(GlobalDatas::Datas().CreateTime);
}

}  // namespace

int Seasons::Year() const { return YearOf(SeasonBegin); }
int Seasons::Month() const { return MonthOf(SeasonBegin); }

void CareerManager::RequestData() {
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_CAREER, CM_CAREER_REQUEST);
  // exchange returns the old flag while setting it, so the first call goes on and later ones stop
  // here.
  if (std::exchange(IsRequest, true)) return;
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_CAREER, CM_CAREER_TASK_REQUEST);
  NetSubsystem::Send(
      PROTO_TASK_BATTLEPASS::TCM_TASK_BATTLEPASS{.battlepass_type = PROTO_TASK_BATTLEPASS::emBattlePassType_Career});
}

void CareerManager::BeginLogin() {
  // The next RequestData sends the task and pass requests again. The old tasks are cleared because
  // the server's list is merged into this log and doesn't replace it.
  IsRequest = false;
  BattlePassManager::Of(PassKind::Career).Tasks.tasks.Clear();
}

const std::vector<Seasons>& CareerManager::All() {
  // The table is read just once. Reading it again would add each season twice, beside the entries
  // that AddCareerData has already updated.
  if (std::exchange(IsInitMetaData, true)) return SeasonsList;
  for (const StdRecord& row : GetMetaDataMap<StdRecord>())
    SeasonsList.push_back({.SeasonID = std::uint32_t(row.ID),
                           .SeasonName = row.SeasonName,
                           .DisplayName = row.Thedisplayname,
                           .SeasonBegin = GameUtil::ConvertStringToUnix(row.StartTime),
                           .SeasonEnd = GameUtil::ConvertStringToUnix(row.SettlementTime)});
  std::ranges::sort(SeasonsList, {}, &Seasons::SeasonBegin);
  return SeasonsList;
}

// Several seasons, or a single one that has changed.
void CareerManager::AddCareerData(const TSM_CAREER& message) {
  // Called for its effect: the message may arrive before anything has asked for the seasons, and
  // then the search below would find none.
  All();
  for (const TCareerData& data : message.CareerList) {
    const auto season = std::ranges::find(SeasonsList, data.SeasonID, &Seasons::SeasonID);
    // Seasons that the table doesn't have and modes beyond TEAM are skipped, and the other entries
    // are still taken.
    if (season == SeasonsList.end() || data.ModeID > std::uint32_t(HighLadderRankType::TEAM)) continue;
    season->SeasonBegin = data.SeasonBegin;
    season->SeasonEnd = data.SeasonEnd;
    CareerPropData& props = HighLadderRankType(data.ModeID) == HighLadderRankType::TEAM ? season->TeamRankPropData
                                                                                        : season->SingleRankPropData;
    // Values are merged by id, so one that the message leaves out keeps its earlier value.
    for (const TPropData& one : data.PropList) props.props[one.prop_id] = one.prop_value;
    props.VehicleId = data.VehicleID;
  }
  // The server may have moved a start time. Sorting moves the elements, so pointers to seasons
  // handed out earlier may now lead to a different season.
  std::ranges::sort(SeasonsList, {}, &Seasons::SeasonBegin);
  changed();
}

const Seasons* CareerManager::GetCurSeason() {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  // All returns SeasonsList itself, which is why the result can be compared with that list's end
  // below.
  const auto found =
      std::ranges::find_if(All(), [now](const Seasons& one) { return one.SeasonBegin < now && now < one.SeasonEnd; });
  return found == SeasonsList.end() ? nullptr : &*found;
}

bool CareerManager::IsPreSeason(const Seasons& season) {
  const Seasons* now = GetCurSeason();
  // The current season counts too, and while no season is running the answer is true for each one.
  return !now || now->SeasonBegin >= season.SeasonBegin;
}

std::vector<int> CareerManager::ColletionYears() {
  std::vector<int> years;
  for (const Seasons& one : All())
    if (one.Year() <= ThisYear() && HadJoined(one)) years.push_back(one.Year());
  // unique removes only neighbours that are equal, which is enough because the seasons are sorted:
  // 2021, 2021, 2022 becomes 2021, 2022.
  years.erase(std::ranges::unique(years).begin(), years.end());
  return years;
}

std::vector<const Seasons*> CareerManager::GetSeasonsByYear(int year) {
  std::vector<const Seasons*> seasons;
  // A season belongs only to the year in which it begins. The pointers lead into SeasonsList and
  // are subject to its next sorting.
  for (const Seasons& one : All())
    if (one.Year() == year && year <= ThisYear() && HadJoined(one)) seasons.push_back(&one);
  return seasons;
}

// The season that begins in that month, or else one that covers it.
const Seasons* CareerManager::FindSeason(int year, int month) {
  const std::vector<const Seasons*> seasons = GetSeasonsByYear(year);
  const auto begins = std::ranges::find_if(seasons, [month](const Seasons* one) { return one->Month() == month; });
  if (begins != seasons.end()) return *begins;
  // For December 2021, a season from November 2021 to February 2022 matches, because 11 is less
  // than 12 and its end lies in a later year. Within one year the month of the end still counts as
  // covered.
  const auto covers = std::ranges::find_if(seasons, [year, month](const Seasons* one) {
    const int endYear = YearOf(one->SeasonEnd), endMonth = MonthOf(one->SeasonEnd);
    return one->Month() < month && (endYear > year || endMonth >= month);
  });
  return covers == seasons.end() ? nullptr : *covers;
}
