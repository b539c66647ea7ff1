/*
 * Turns the star and condition numbers of a mission into sprite names, effect names and texts;
 * unknown numbers give null or empty results instead of reading past a table.
 */
#include "battle/results/pve/MissionMarks.h"

#include "base/Format.h"
#include "ui/language/StringMessageLoc.h"

#include <iterator>

const char* MarkOf(std::uint32_t star) {
  constexpr const char* kMarks[] = {nullptr, "pve_report__assess_c", "pve_report__assess_b", "pve_report__assess_a",
                                    "pve_report__assess_s"};
  return star < std::size(kMarks) ? kMarks[star] : nullptr;
}

// Must stay parallel to kMarks: star 4 gives the S mark there and the S effect here.
std::string_view MarkEffectOf(std::uint32_t star) {
  constexpr std::string_view kEffects[] = {"", "razi_ui_pve_jiesuan_C", "razi_ui_pve_jiesuan_B",
                                           "razi_ui_pve_jiesuan_A", "razi_ui_pve_jiesuan_S"};
  return star < std::size(kEffects) ? kEffects[star] : "";
}

// Id 3 with value 80 gives "80%" as its second part.
std::pair<std::string, std::string> PurposeText(std::uint32_t id, std::uint32_t value) {
  switch (id) {
    case 1: return {L("ID_PvePingjiaTip1"), Format(L("ID_UnitTimes"), value)};
    case 2: return {L("ID_PvePingjiaTip2"), Format(L("ID_Seconds"), value)};
    case 3: return {L("ID_PvePingjiaTip3"), Format("{0}%", value)};
    default: return {};
  }
}
