#pragma once

#include "localserver/garage/Garage.h"

// Vehicles that players have for a limited time. They can't be upgraded or modified.
namespace localserver::Garage {

constexpr std::uint32_t kOver = 1;  // Owned::due of an expired loan

bool IsLent(std::uint32_t vehicle);            // this row is only available as a loan
std::uint32_t LentFor(std::uint32_t vehicle);  // the row that is lent in its place; 0: there is none
// Lends it for a number of seconds or battles, or extends an existing loan.
void Lend(const Player& player, std::uint32_t vehicle, std::uint32_t seconds, std::uint32_t uses);
// Replaces Owned::due and Owned::uses. Battles are only counted once the time is over, so `due` is 0 then.
void SetLoan(const Player& player, std::uint32_t vehicle, std::uint32_t due, std::uint32_t uses);

}  // namespace localserver::Garage
