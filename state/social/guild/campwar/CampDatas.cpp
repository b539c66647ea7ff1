#include "state/social/guild/campwar/CampDatas.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "rules/social/CampRules.h"
#include "state/activities/ActivityDatas.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

const PROTO_ACTIVITY::TACTIVITY* CampDatas::Schedule() {
  constexpr std::uint32_t kCampWar = 14;
  // Servers may list the last one and the next one, too.
  const PROTO_ACTIVITY::TACTIVITY* first = nullptr;
  for (const auto* war : ActivityDatas::Ins().GetShieldActivityListData(kCampWar))
    if (GlobalDatas::Datas().CurServerTime() < std::max(war->end_time, war->show_end_time) &&
        (!first || war->end_time < first->end_time))
      first = war;
  return first;
}

CampDatas::Phase CampDatas::PhaseNow() {
  const auto* war = Schedule();
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  if (!war) return Phase::None;
  if (now < war->start_time) return now < war->show_start_time ? Phase::None : Phase::Announced;
  if (now < war->end_time) return Phase::Running;  // whenever it is shown
  return now < war->show_end_time ? Phase::Over : Phase::None;
}

std::int64_t CampDatas::EndOfPhase() {
  const auto* war = Schedule();
  switch (PhaseNow()) {
    case Phase::Announced: return war->start_time;
    case Phase::Running: return war->end_time;
    case Phase::Over: return war->show_end_time;
    default: return 0;
  }
}

bool CampDatas::IsSale() const {
  const Phase phase = PhaseNow();
  // Other servers also take pennants while the result is shown.
  if (phase != Phase::Running && (phase != Phase::Over || raisesAlways)) return false;
  return Schedule()->end_time - mCampBuyCountdown < GlobalDatas::Datas().CurServerTime();
}

bool CampDatas::CanRaise() const { return IsSale() || (raisesAlways && PhaseNow() == Phase::Running); }

std::string CampDatas::Standing(const char* oneLeads, const char* level) const {
  const std::uint32_t leader = SoleLeader(mCampIntegrals);
  return leader ? Format(L(oneLeads), Name(leader)) : L(level);
}

std::string CampDatas::Name(std::uint32_t camp) {
  constexpr const char* kNames[] = {"ID_Camp_One", "ID_Camp_Tow", "ID_Camp_Three"};
  return IsCamp(camp) ? L(kNames[camp - 1]) : "";
}

std::string CampDatas::Emblem(std::uint32_t camp) {
  return GamePathHelper::GetVehicleTexturePath(Format("tp_zy_biaozhi{0}_t", camp));
}
