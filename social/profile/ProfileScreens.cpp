/*
 * Hands out the screen table, whose one row is the profile.
 */
#include "social/profile/UserInfoUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<UserInfoUILogic>()};
}  // namespace

std::span<const ScreenRow> ProfileScreens() { return kScreens; }
