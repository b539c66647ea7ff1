#include "activities/sign/SignUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<SignUILogic>()};
}  // namespace

std::span<const ScreenRow> SignScreens() { return kScreens; }
