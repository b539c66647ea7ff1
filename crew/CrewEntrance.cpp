/*
 * Puts the crew's two buttons, officers and skills, into the main screen's menu. An entry carries
 * its function, the screen it opens and a callback for its red point, so the crew's state is read
 * whenever the callback runs and not when the button is added.
 */
#include "base/Enum.h"
#include "crew/school/MemberSchoolMainUILogic.h"
#include "lobby/main/MainEntrances.h"
#include "state/crew/club/MemberClubManager.h"
#include "state/crew/commanders/CommanderDataManager.h"
#include "state/crew/members/MemberDataManager.h"
#include "state/crew/science/SkillDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/row_names.h"

class MemberMainUILogic;
class SkillMainUILogic;

namespace {
// Adds up everything behind the officer button. The club's part is a bool, so it adds at most 1,
// and while the club is locked its manager isn't asked at all.
int CrewWaits() {
  const bool club = FunctionUnlockManager::QueryFunctionUnlockState(Num(FunctionType::MemberClub));
  return int(MemberDataManager::Ins().MemberRedPoint()) + MemberSchoolMainUILogic::HasFreeDraw() +
         CommanderDataManager::Ins().CountWaiting() + (club && MemberClubManager::Ins().G_IsShowMemberClubRedPoint());
}
}  // namespace

void CrewEntrance(MainEntrances& main) {
  main.Add({.name = "OfficerButton",
            .place = MainPlace::Menu,
            .order = 50,
            .text = "ID_Office",
            .function = FunctionType::MemberSystem,
            .locks = {FunctionType::Commander, FunctionType::MemberClub},
            .open = Opens<MemberMainUILogic>(),
            .red = &CrewWaits,
            .reminds = true});
  main.Add({.name = "SkillButton",
            .place = MainPlace::Menu,
            .order = 70,
            .text = "ID_Skill",
            .function = FunctionType::Skill,
            .open = Opens<SkillMainUILogic>(),
            .red = [] { return SkillDatas::Ins().RedPoint(); },
            .reminds = true,
            .marksNew = true});
}
