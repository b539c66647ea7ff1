#include "social/crew/school/MemberSchoolMainUILogic.h"
#include "social/crew/screens/MemberMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kCrewScreens[] = {Add<MemberMainUILogic>(), Add<MemberSchoolMainUILogic>()};
}  // namespace

std::span<const ScreenRow> MemberScreens() { return kCrewScreens; }
