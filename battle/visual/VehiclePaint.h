#pragma once

#include <cstdint>
#include <span>

class VehicleBase;

// Paints a vehicle, once its model is there and the picture has come. Ids of StdPaint; who chose no paint for the whole
// vehicle gets the one that it was built with.
void PaintingVehicle(VehicleBase& vehicle, std::span<const std::uint32_t> paints);
