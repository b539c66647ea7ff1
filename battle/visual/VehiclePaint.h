#pragma once

#include <cstdint>
#include <span>

class VehicleBase;

// Paints and decorates a vehicle, once its model is there and the pictures have come. Ids of StdPaint; who chose no paint
// for the whole vehicle gets the one that it was built with, and what isn't in the list any more goes.
void PaintingVehicle(VehicleBase& vehicle, std::span<const std::uint32_t> paints);
