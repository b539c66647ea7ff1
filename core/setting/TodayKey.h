#pragma once

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/ServerCalendar.h"

#include <string>
#include <string_view>

// The key of a setting that counts for this player and for today on the server: "10007" + "20260201" +
// "PrefsType_PopWelfare".
//
//   GamePrefs::SetIntValue(TodayKey("PrefsType_PopWelfare"), 1);
inline std::string TodayKey(std::string_view name) {
  return Format("{0}{1}{2}", GlobalDatas::Datas().Uid, ServerCalendar::Today(), name);
}
