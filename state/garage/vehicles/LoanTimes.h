#pragma once

#include "core/state/RunDatas.h"
#include "protocol/PROTO_VEHICLE.h"

#include <cstdint>

// Servers say how many seconds after the login a loan ends.
struct LoanTimes : RunDatas<LoanTimes> {
  std::int64_t login = 0;  // Unix time of the server

  // Unix time; 0: never, 1: it has ended.
  std::uint32_t EndOf(const PROTO_VEHICLE::stVehicle& record) const {
    constexpr std::uint32_t kDates = 1'000'000'000;  // of older servers, which send the end itself
    return record.DueTime + (record.DueTime > 1 && record.DueTime < kDates ? std::uint32_t(login) : 0);
  }
};
