/*
 * Lists the screens for the daily calendar and the New Year presents.
 */
#include "activities/sign/NewYearSignUILogic.h"
#include "activities/sign/SignUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<SignUILogic>(), Add<NewYearSignUILogic>()};
}  // namespace

std::span<const ScreenRow> SignScreens() { return kScreens; }
