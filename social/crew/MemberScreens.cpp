#include "social/crew/screens/MemberMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kCrewScreens[] = {Add<MemberMainUILogic>()};
}  // namespace

std::span<const ScreenRow> MemberScreens() { return kCrewScreens; }
