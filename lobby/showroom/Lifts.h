#pragma once

#include "base/Callback.h"

// Devices that rise out of the hall's floor around the vehicle: a ring of lamps when it has been upgraded, and arms
// with tools behind it while the player works on it. They do nothing in scenes without them.
namespace UICommonUtil {

// `Finished` is called when the ring has stopped. The next call of either function replaces it.
void ControlDepotDizuo(bool up, const VoidFunctionCallback& Finished = {});
void ControlDepotDizuoSec(bool up, const VoidFunctionCallback& Finished = {});
void PLayVehicleRankParticle();  // the ring shines for 3 s

}  // namespace UICommonUtil
