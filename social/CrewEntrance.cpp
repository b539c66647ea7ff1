/*
 * Adds the crew and skill buttons to the main screen's menu, at orders 50 and 70.
 */
#include "garage/commanders/CommanderDataManager.h"
#include "lobby/main/MainEntrances.h"
#include "social/crew/MemberDataManager.h"
#include "social/crew/school/MemberSchoolMainUILogic.h"

class MemberMainUILogic;
class SkillMainUILogic;

void CrewEntrance(MainEntrances& main) {
  main.Add({.name = "OfficerButton", .place = MainPlace::Menu, .order = 50, .text = "ID_Office",
            .function = FunctionType::MemberSystem, .open = Opens<MemberMainUILogic>(),
            .red = [] {
              // One reason is enough for the red dot: news about the crew, a free draw in the
              // member school or a commander who can be promoted. Later checks are skipped once
              // one holds.
              return MemberDataManager::Ins().MemberRedPoint() || ShopLotteries::Ins().HasFree(kMemberSchool) ||
                     CommanderDataManager::Ins().GetCommandersCanRankup();
            }});
  main.Add({.name = "SkillButton", .place = MainPlace::Menu, .order = 70, .text = "ID_Skill",
            .function = FunctionType::Skill, .open = Opens<SkillMainUILogic>()});
}
