// Messages about the commanders' strategy skills.
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/crew/commanders/StrategyDatas.h"

// Turns the server's commander messages into changes of StrategyDatas. Each handler stores first
// and fires OnStrategyChanged last, so a screen that reads the data during the event sees the new
// state. The table is static, so the returned span stays valid after the call.
std::span<const StageMessage> StrategyMessages() {
  using namespace PROTO_COMMANDER;
  using PROTO_CMD_TYPE::CMD_TYPE_COMMANDER;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_COMMANDER, SM_COMMANDER_SCIENCE_LIST,
       [](const TSM_COMMANDER_SCIENCE_LIST& all) {
         StrategyDatas::Ins().Take(all);
         StrategyEvents::Ins().OnStrategyChanged();
       }},
      {CMD_TYPE_COMMANDER, SM_COMMANDER_SCIENCE_UNLOCK,
       [](const TSM_COMMANDER_SCIENCE_UNLOCK& learned) {
         StrategyDatas::Ins().AddSkillData(*learned.science);
         // Stored before the event too, so no screen shows the new skill with the old points.
         StrategyDatas::Ins().AddSkillPoint(*learned.point);
         StrategyEvents::Ins().OnStrategyChanged();
       }},
      {CMD_TYPE_COMMANDER, SM_COMMANDER_RESET_PAGE,
       [](const TSM_COMMANDER_RESET_PAGE& reset) {
         StrategyDatas::Ins().ResetSkills(int(reset.page_idx));
         // The server's count replaces the old one: with 3 points left and 10 in the message, the
         // page has 10, not 13.
         StrategyDatas::Ins().AddSkillPoint(*reset.point);
         StrategyEvents::Ins().OnStrategyChanged();
       }},
      {CMD_TYPE_COMMANDER, SM_COMMANDER_UNLOCK_PAGE,
       [](const TSM_COMMANDER_UNLOCK_PAGE& bought) {
         // The page in use stays the same until SM_COMMANDER_CHOOSE_PAGE.
         StrategyDatas::Ins().UnlockStrategyPage_Index = int(bought.page_idx);
         StrategyDatas::Ins().AddSkillPoint(*bought.point);
         StrategyEvents::Ins().OnStrategyChanged();
       }},
      {CMD_TYPE_COMMANDER, SM_COMMANDER_UPDATE_SKILL,
       [](const TSM_COMMANDER_UPDATE_SKILL& more) {
         // Several pages can change here, with a single event after the last.
         for (const TCommandSkillPoint& point : more.point) StrategyDatas::Ins().AddSkillPoint(point);
         StrategyEvents::Ins().OnStrategyChanged();
       }},
      {CMD_TYPE_COMMANDER, SM_COMMANDER_CHOOSE_PAGE,
       [](const TSM_COMMANDER_CHOOSE_PAGE& chosen) {
         StrategyDatas::Ins().CurSelectStrategyPage_Index = int(chosen.page_idx);
         StrategyEvents::Ins().OnStrategyChanged();
       }},
  };
  return kMessages;
}
