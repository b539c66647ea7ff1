// Server messages about the player's blueprints.
#include "base/MergeBy.h"
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/garage/blueprints/BluePrintDataManager.h"

// Each handler stores its data before it raises OnBluePrintsChanged, so that screens which read
// the manager in the callback find the new state. The table is static, so the returned span stays
// valid after the call.
std::span<const StageMessage> BluePrintMessages() {
  namespace blueprint = PROTO_BLUEPRINT;
  using PROTO_CMD_TYPE::CMD_TYPE_BLUEPRINT;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_BLUEPRINT, blueprint::SM_BLUEPRINT_RESULT,
       [](const blueprint::TSM_BLUEPRINT_RESULT& all) {
         // The full result replaces both lists, so anything it doesn't name is gone afterwards.
         // The updates below merge a single entry by its stdID instead.
         BluePrintDataManager::Ins().BluePrintData = all.bluePrintList;
         BluePrintDataManager::Ins().BluePrintSkillData = all.skillList;
         BluePrintDataManager::Ins().TakeValues(all);
         BluePrintEvents::Ins().OnBluePrintsChanged();
       }},
      {CMD_TYPE_BLUEPRINT, blueprint::SM_BLUEPRINT_UPDATE,
       [](const blueprint::TSM_BLUEPRINT_UPDATE& update) {
         // An update may come without a blueprint. Its values are taken all the same, and
         // TakeValues replaces the whole map with them.
         if (update.bluePrint)
           MergeBy(BluePrintDataManager::Ins().BluePrintData, *update.bluePrint, &BluePrints::Print::stdID);
         BluePrintDataManager::Ins().TakeValues(update);
         BluePrintEvents::Ins().OnBluePrintsChanged();
       }},
      {CMD_TYPE_BLUEPRINT, blueprint::SM_BLUEPRINT_SKILL_UPDATE,
       [](const blueprint::TSM_BLUEPRINT_SKILL_UPDATE& update) {
         if (update.skill)
           MergeBy(BluePrintDataManager::Ins().BluePrintSkillData, *update.skill, &BluePrints::ClassSkill::stdID);
         BluePrintDataManager::Ins().TakeValues(update);
         BluePrintEvents::Ins().OnBluePrintsChanged();
       }},
      {CMD_TYPE_BLUEPRINT, blueprint::SM_SEND_ERROR,
       [](const blueprint::TSM_SEND_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
