#include "battle/results/pve/MissionMarks.h"

#include "base/Format.h"
#include "ui/language/StringMessageLoc.h"

#include <iterator>

const char* MarkOf(std::uint32_t star) {
  constexpr const char* kMarks[] = {nullptr, "pve_report__assess_c", "pve_report__assess_b", "pve_report__assess_a",
                                    "pve_report__assess_s"};
  return star < std::size(kMarks) ? kMarks[star] : nullptr;
}

std::pair<std::string, std::string> PurposeText(std::uint32_t id, std::uint32_t limit) {
  switch (id) {
    case 1: return {L("ID_PvePingjiaTip1"), Format(L("ID_UnitTimes"), limit)};
    case 2: return {L("ID_PvePingjiaTip2"), Format(L("ID_Seconds"), limit)};
    case 3: return {L("ID_PvePingjiaTip3"), Format("{0}%", limit)};
    default: return {};
  }
}
