#pragma once

#include <string_view>

// A card is offered once ever to players who have met what it is good for: whoever wants fuel hears of the month card,
// whoever tries vehicles of the card that brings one, and whoever looks at weapons of the card with weapons.
namespace WelfarePops {

inline constexpr std::string_view kOpenedFuel = "isOpenMedalEdPrefs", kTriedVehicle = "isTestDrivePrefs",
                                  kSawWeapon = "isLookWeaponPrefs", kSawWeaponDetails = "isLookWeaponDetailsPrefs";

void SaveState(std::string_view flag);  // the player has done it; kept with the settings
bool TakeTurn(std::string_view card);   // true once, when it is to open now

}  // namespace WelfarePops
