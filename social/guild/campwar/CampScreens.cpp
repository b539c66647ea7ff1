/*
 * Hands out the camp war's list of screens, which lives in static storage, so the span stays
 * valid.
 */
#include "social/guild/campwar/WarCampEnterUILogin.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kCampScreens[] = {Add<WarCampEnterUILogin>()};
}  // namespace

std::span<const ScreenRow> CampScreens() { return kCampScreens; }
