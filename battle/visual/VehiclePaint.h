#pragma once

#include <cstdint>
#include <span>
#include <string>

struct StdVehicle;
class VehicleBase;

// The vehicle's model under these paints: a theme or a whole suit may bring its own, which wears no other paint.
std::string PaintedModel(const StdVehicle& row, std::span<const std::uint32_t> paints);

// Paints and decorates a vehicle, once its model is there and the pictures have come. Ids of StdPaint; who chose no paint
// for the whole vehicle gets the one that it was built with, and what isn't in the list any more goes.
void PaintingVehicle(VehicleBase& vehicle, std::span<const std::uint32_t> paints);
