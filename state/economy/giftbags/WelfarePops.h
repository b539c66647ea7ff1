#pragma once

#include <string_view>

// Offers a card once to players who could use it: the month card to those who need fuel, the card with a vehicle to
// those who test-drive vehicles, and the card with weapons to those who look at weapons.
namespace WelfarePops {

inline constexpr std::string_view kOpenedFuel = "isOpenMedalEdPrefs", kTriedVehicle = "isTestDrivePrefs",
                                  kSawWeapon = "isLookWeaponPrefs", kSawWeaponDetails = "isLookWeaponDetailsPrefs";

void SaveState(std::string_view flag);  // records that the player has done something; saved with the settings
bool TakeTurn(std::string_view card);   // returns true once, when the offer should open

}  // namespace WelfarePops
