#pragma once

#include <string_view>

// Editions for the stores of two phone makers, who reward their customers.
namespace PhoneMakers {

inline constexpr std::string_view kOppoBuild = "com.morvath.pvrn.nearme.gamecenter", kVivoBuild = "com.qzmt.pvrn.vivo",
                                  kVivoCentre = "com.vivo.game";  // the app that may have started the game

// From 1 for Monday to 7 for Sunday, as the daily rewards are numbered. `day` is std::tm::tm_wday.
constexpr int DayOfWeek(int day) { return day ? day : 7; }

enum DailyStatus : unsigned { kNothing, kClaimable, kTaken };  // also of a member's tier: not reached, and so on

}  // namespace PhoneMakers
