#pragma once

#include "base/Format.h"
#include "protocol/PROTO_TEAM.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/HasText.h"
#include "ui/language/StringMessageLoc.h"

#include <string>

// The text id of the mode's name. Not all tables have one here: then it is called like its match mode.
inline std::string NameOfMode(const StdTeamMode& mode) {
  if (HasText(mode.dis_name)) return mode.dis_name;
  if (const auto* page = GetMetaData<StdPveMode>(mode.battle_mode)) return page->name;
  const auto* card = GetMetaData<StdRoomMatchMode>(mode.battle_mode);
  return card ? card->name : mode.dis_name;
}

// Some modes only admit vehicles of similar strength.

// Adds the scores of these vehicles to the mode's name.
inline std::string WithRange(std::string name, const StdTeamMode& mode, const char* gap = "   ") {
  if (mode.max_vehicle_score > 0) name += Format("{0}{1}–{2}", gap, mode.min_vehicle_score, mode.max_vehicle_score);
  return name;
}

// Whether the member has chosen a vehicle, and the mode admits it.
inline bool HasVehicleFor(const StdTeamMode& mode, const PROTO_TEAM::stTeamMember& member) {
  const std::int64_t score = member.VehicleScore;  // in tenths
  return member.VehicleID != 0 && (mode.max_vehicle_score == 0 ||
                                   (score >= 10 * mode.min_vehicle_score && score <= 10 * mode.max_vehicle_score));
}
