#pragma once

#include "protocol/PROTO_TITLE.h"

struct StdTitle;
struct StdTitlemodule;
class VehicleBase;

// The title of this kind that the vehicle's player displays, or null.
const StdTitle* ArenaTitleOf(const VehicleBase& vehicle, PROTO_TITLE::ETitleType kind);
// The banner of the player's kills, or null.
const StdTitlemodule* KillBannerOf(const VehicleBase& vehicle);
