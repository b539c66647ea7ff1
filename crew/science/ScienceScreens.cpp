/*
 * Hands out a static table whose single row is the skills' main screen.
 */
#include "crew/science/screens/SkillMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScienceScreens[] = {Add<SkillMainUILogic>()};
}  // namespace

std::span<const ScreenRow> ScienceScreens() { return kScienceScreens; }
