#pragma once

#include "protocol/PROTO_TITLE.h"

#include <string>

struct StdTitle;
struct StdTitlemodule;
class VehicleBase;

// The title of this kind that the vehicle's player displays, or null.
const StdTitle* ArenaTitleOf(const VehicleBase& vehicle, PROTO_TITLE::ETitleType kind);
// The banner that the player has earned for their kills, or null.
const StdTitlemodule* KillBannerOf(const VehicleBase& vehicle);
std::string KillIconOf(const VehicleBase* killer);  // in the list of kills; null: nobody's
