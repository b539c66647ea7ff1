#include "state/match/pve/OpeningTimes.h"

#include "base/Format.h"
#include "core/util/TimeText.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <set>

using namespace PROTO_TEAM;

std::optional<std::int64_t> OpeningTimes::Next(std::span<const TDayModel> week, std::uint32_t mode, std::int64_t now) {
  const std::tm today = GameUtil::GetTime(now);
  std::optional<std::int64_t> next;
  for (const TDayModel& day : week) {
    if (day.Model != mode || day.DayID > 6) continue;
    for (int ahead = (int(day.DayID) - today.tm_wday + 7) % 7; ahead <= 7; ahead += 7)
      for (const TDayOpenTime& window : day.OpenTime) {
        std::tm begin{};
        begin.tm_year = today.tm_year;
        begin.tm_mon = today.tm_mon;
        begin.tm_mday = today.tm_mday + ahead;
        begin.tm_hour = int(window.BeginTime);
        begin.tm_isdst = -1;
        const std::int64_t at = GameUtil::ConvertDateTimeInt(begin);
        if (at > now && (!next || at < *next)) next = at;
      }
  }
  return next;
}

std::string OpeningTimes::Days(std::span<const TDayModel> week, std::uint32_t mode) {
  constexpr const char* kDays[] = {"ID_Sunday",   "ID_Monday", "ID_Tuesday", "ID_Wednesday",
                                   "ID_Thursday", "ID_Friday", "ID_Saturday"};
  std::set<std::uint32_t> open;
  for (const TDayModel& day : week)
    if (day.Model == mode && day.DayID < std::size(kDays)) open.insert(day.DayID);
  if (open.size() == std::size(kDays)) return L("ID_EveryDay");
  std::string text;
  for (const std::uint32_t day : open) AppendAnd(text, L(kDays[day]));
  return text;
}

std::string OpeningTimes::Hours(const TDayModel& day) {
  const auto text = [](const auto& windows, const char* what) {
    std::string hours;
    for (const TDayOpenTime& window : windows)
      if (window.BeginTime && window.EndTime)
        hours += Format(hours.empty() ? "{0}:00–{1}:00" : " {0}:00–{1}:00", window.BeginTime, window.EndTime);
    return hours.empty() ? hours : Format(L(what), hours);
  };
  const std::string hot = text(day.HotTime, "ID_HotActiveOpen");
  return hot.empty() ? text(day.OpenTime, "ID_item_use") : hot;
}
