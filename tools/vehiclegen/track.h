#pragma once

#include "tools/modelling/solid.h"

namespace vehiclegen {

// The length of track in metres that the texture covers once: its offset grows by 1 over this distance.
constexpr float kTrackTile = 10;
constexpr int kLinksInTile = 64;

// Adds a belt around circles (z, y, radius), `width` wide and centred at x = 0. The texture's v increases along the
// belt, forwards on the ground; its left half is for the outside, its right half for the rest. With `torn`, the belt is
// open at the front.
void AddTrack(modelling::Solid& solid, const std::vector<engine::Vec3>& circles, float width, float thick, int sides,
              engine::Color color, bool torn = false);

}  // namespace vehiclegen
