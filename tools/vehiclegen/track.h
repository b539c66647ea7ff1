#pragma once

#include "tools/modelling/solid.h"

namespace vehiclegen {

// Metres of track that the texture covers once: its offset grows by 1 while a vehicle drives so far.
constexpr float kTrackTile = 10;
constexpr int kLinksInTile = 64;

// A belt around circles (z, y, radius), `width` wide and centred at x = 0. Along it the texture's v grows forwards on
// the ground; its left half is for the outside, its right half for the rest. A torn one is open in front.
void AddTrack(modelling::Solid& solid, const std::vector<engine::Vec3>& circles, float width, float thick, int sides,
              engine::Color color, bool torn = false);

}  // namespace vehiclegen
