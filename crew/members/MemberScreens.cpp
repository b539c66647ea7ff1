/*
 * Lists the crew's four screen classes in one constant table and hands it out as a span, which
 * stays valid because the table has static storage.
 */
#include "crew/club/ClubPanels.h"
#include "crew/members/screens/MemberMainUILogic.h"
#include "crew/school/MemberSchoolMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kCrewScreens[] = {Add<MemberMainUILogic>(), Add<MemberSchoolMainUILogic>(),
                                      Add<MemberClubMainUILogic>(), Add<MemberClubLotteryUILogic>()};
}  // namespace

std::span<const ScreenRow> MemberScreens() { return kCrewScreens; }
