#pragma once

#include "protocol/PROTO_VEHICLE.h"
#include "rules/economy/Prices.h"

#include <span>

struct StdVehicle;

// The requirements of a vehicle's next rank. Each of its four parts must have passed the vehicle's rank first. From
// rank 0, of a vehicle that the player doesn't own yet, this is research.
struct RankUp {
  std::vector<std::uint32_t> parts{};  // those that are still due (StdFightparts), once for each rank that they lack
  std::optional<Items> price{};  // for these and the rank together. Empty: there is no such rank, or it isn't for sale
};
RankUp NextRankOf(std::uint32_t vehicle, int rank, std::span<const PROTO_VEHICLE::stBasePart> parts);

// Of one that is sold for gold. The discount is what is left to pay, in ten-thousandths; 0: all of it.
std::optional<Items> GoldPriceOf(const StdVehicle& vehicle, std::uint32_t discount);
