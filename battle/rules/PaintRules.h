#pragma once

#include "battle/rules/Prices.h"
#include "protocol/PROTO_PAINTING.h"

#include <cstdint>
#include <vector>

constexpr int kPaintsOfParts = 100;  // StdPaint.type: from there on, for the part of type - 100

struct StdPaint;
struct StdPaintingSuit;
struct StdVehicle;

// Whether this vehicle may wear it: some paints are made for one class, or for single vehicles, and those for weapons need
// such a weapon.
bool PaintFits(const StdPaint& paint, const StdVehicle& vehicle);

std::vector<std::uint32_t> PaintsOf(const StdPaintingSuit& suit);
// All paints of the suit that this one belongs to: worn together, they give some vehicles another model. Else itself.
std::vector<std::uint32_t> SuitOf(const StdPaint& paint);

// The ways to buy it, as its row tells them. Without any, everybody has it.
std::vector<PROTO_PAINTING::TBuyMode> BuyModesOf(const StdPaint& paint);
ItemCount PaintPrice(const PROTO_PAINTING::TBuyMode& mode);  // less its discount
