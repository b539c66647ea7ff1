// Messages about the player's skills.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/crew/science/SkillDatas.h"
#include "state/crew/science/SkillPageManager.h"

using namespace PROTO_SCIENCE;

// Passes the server's science messages to SkillPageManager, which holds the pages, and SkillDatas,
// which holds skills and research. The events follow once both are up to date, since screens need
// the page in use to find its skills.
std::span<const StageMessage> ScienceMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SCIENCE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SCIENCE, SM_SCIENCE,
       [](const TSM_SCIENCE& science) {
         for (const TPAGE& page : science.page_list) SkillPageManager::Ins().UpdateSciencePage(page);
         SkillPageManager::Ins().UsePages(science);
         SkillDatas::Ins().Take(science);
         ScienceEvents::Ins().OnReceiveSkillDataCallback();
       }},
      {CMD_TYPE_SCIENCE, SM_EXPSTORE_UPDATE,
       [](const TSM_EXPSTORE_UPDATE& store) {
         SkillDatas::Ins().SetSkillExpstore(store.exp_store);
         // More experience counts as changed data, so both events are fired, the general one
         // first.
         ScienceEvents::Ins().OnReceiveSkillDataCallback();
         ScienceEvents::Ins().OnReceiveSkilExpUpdate();
       }},
      {CMD_TYPE_SCIENCE, SM_SCIENCE_PAGE_UPDATE,
       [](const TSM_SCIENCE_PAGE_UPDATE& update) {
         SkillPageManager::Ins().UpdateSciencePage(*update.page);
         ScienceEvents::Ins().OnReceiveSkillPageUpdate();
       }},
      {CMD_TYPE_SCIENCE, SM_SCIENCE_PAGE_SET_UPDATE,
       [](const TSM_SCIENCE_PAGE_SET_UPDATE& used) {
         SkillPageManager::Ins().UsePages(used);
         // Another page in use means other skills in effect, so this is announced as changed data
         // and not as a page update.
         ScienceEvents::Ins().OnReceiveSkillDataCallback();
       }},
      {CMD_TYPE_SCIENCE, SM_ERROR,
       [](const TSM_ERROR& refused) {
         Services::Ins().ShowRefusal(refused.error);
         // Fired although no data has changed, so that screens learn of the refusal.
         ScienceEvents::Ins().OnReceiveSkillError();
       }},
  };
  return kMessages;
}
