#pragma once

#include "base/Callback.h"

// What rises out of the hall's floor around the vehicle: a ring of lamps when that gets better, and arms with tools
// behind it while somebody works on it. Nothing in a scene without them.
namespace UICommonUtil {

// `Finished` comes when the ring is up, or down again. The next order, to either of them, takes its place.
void ControlDepotDizuo(bool up, const VoidFunctionCallback& Finished = {});
void ControlDepotDizuoSec(bool up, const VoidFunctionCallback& Finished = {});
void PLayVehicleRankParticle();  // the ring shines for 3 s

}  // namespace UICommonUtil
