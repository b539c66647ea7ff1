/*
 * Hands out the table of crew screens, one row for each screen class. The table is constant, so
 * the span stays valid.
 */
#include "social/crew/club/ClubPanels.h"
#include "social/crew/school/MemberSchoolMainUILogic.h"
#include "social/crew/screens/MemberMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kCrewScreens[] = {Add<MemberMainUILogic>(), Add<MemberSchoolMainUILogic>(),
                                      Add<MemberClubMainUILogic>(), Add<MemberClubLotteryUILogic>()};
}  // namespace

std::span<const ScreenRow> MemberScreens() { return kCrewScreens; }
