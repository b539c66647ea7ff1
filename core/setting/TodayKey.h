#pragma once

#include "base/Clock.h"
#include "base/Format.h"
#include "core/state/GlobalDatas.h"

#include <string>
#include <string_view>

// The key of a setting that counts for this player and for today: "10007" + "20260201" + "PrefsType_PopWelfare".
//
//   GamePrefs::SetIntValue(TodayKey("PrefsType_PopWelfare"), 1);
inline std::string TodayKey(std::string_view name) {
  const std::tm day = Clock::LocalDate();
  const int date = (day.tm_year + 1900) * 10000 + (day.tm_mon + 1) * 100 + day.tm_mday;
  return Format("{0}{1}{2}", GlobalDatas::Datas().Uid, date, name);
}
