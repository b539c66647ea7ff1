// Server messages about the targets.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/draws/targets/TurntableDatas.h"
#include "state/garage/items/ObtainItemData.h"

using namespace PROTO_SHOOTING;

// Each handler that changes TurntableDatas does so before it raises an event. Boards and shots
// bring new counts too, but OnCounts is raised only for SM_SEND_COUNT, so a listener that shows
// counts also needs the other events.
std::span<const StageMessage> TurntableMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SHOOTING;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SHOOTING, SM_SEND_COUNT,
       [](const TSM_SEND_COUNT& count) {
         TurntableDatas::Ins().ShootCount = count.shoot_count;
         TurntableDatas::Ins().RemainObtainShootCount = count.inc_count;
         TurntableEvents::Ins().OnCounts();
       }},
      {CMD_TYPE_SHOOTING, SM_SHOOTING_RESULT,
       [](const TSM_SHOOTING_RESULT& board) {
         TurntableDatas::Ins().Take(board);
         TurntableEvents::Ins().OnBoard();
       }},
      {CMD_TYPE_SHOOTING, SM_TARGET_UPDATE,
       [](const TSM_TARGET_UPDATE& shot) {
         // Stored even if no screen listens, so that the counts and targets are right when the
         // player returns.
         TurntableDatas::Ins().Take(shot);
         // An empty callback means that nobody listens. Otherwise the listener gets the shot, and
         // the return skips the window below.
         if (const auto& fire = TurntableEvents::Ins().OnShot) return fire(shot);
         // The player has left the targets already.
         ObtainEvents::Ins().show(
             ObtainItemData::CreatObtainItemData(shot.item_list, &TItemInfo::item_id, &TItemInfo::item_count));
       }},
      {CMD_TYPE_SHOOTING, SM_LOG_ADD,
       [](const TSM_LOG_ADD& log) {
         // Entries may repeat or come out of order, since AddLogs filters and sorts them.
         TurntableDatas::Ins().AddLogs(log.log_list);
         TurntableEvents::Ins().OnLogs();
       }},
      {CMD_TYPE_SHOOTING, SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& refused) {
         Services::Ins().ShowRefusal(refused.error);
         TurntableEvents::Ins().OnRefused();
       }},
  };
  return kMessages;
}
