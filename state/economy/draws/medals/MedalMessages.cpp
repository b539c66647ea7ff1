// Server messages about the medal boards.
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/draws/medals/MedalLotteryManager.h"
#include "state/garage/items/ObtainItemData.h"

#include <algorithm>

using namespace PROTO_ACTIVITY;

// Boxes open on their board, if the player hasn't left it yet. Without a board, this is the answer that the game didn't
// receive before it was closed, and the last box is the new one.
static void ShowOpened(const TSM_ACTIVITY_MEDAL_UPDATE& now) {
  const auto* board = MedalLotteryManager::Ins().Find(now.medal_id);
  const auto items = ObtainItemData::CreatObtainItemData();
  for (const TMEDALBOX& box : now.box)
    if (board ? !std::ranges::count(board->box_list, box.client_pos, &TMEDALBOX::client_pos) : &box == &now.box.back())
      items->Add(ItemData::CreatItemData(box.item_id, box.item_count));
  ObtainEvents::Ins().show(items);
}

std::span<const StageMessage> MedalMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_MEDAL,
       [](const TSM_ACTIVITY_MEDAL& message) {
         MedalLotteryManager::Ins().all = message.medal_list;
         MedalLotteryManager::Ins().logs = message.log_list;
         for (const TMEDALDATA& board : message.medal_list) MedalLotteryEvents::Ins().OnUpdataMedal(board.medal_id);
       }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_MEDAL_UPDATE,
       [](const TSM_ACTIVITY_MEDAL_UPDATE& now) {
         if (!MedalLotteryEvents::Ins().OnUpdataMedal) ShowOpened(now);
         MedalLotteryManager::Ins().Update(now);
         MedalLotteryEvents::Ins().OnUpdataMedal(now.medal_id);
       }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_MEDAL_LOG,
       [](const TSM_ACTIVITY_MEDAL_LOG& lines) {
         if (lines.medal_log) MedalLotteryManager::Ins().AddLog(*lines.medal_log);
         MedalLotteryEvents::Ins().OnUpdataMedalLog();
       }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_MEDAL_EXPIRED,
       [](const TSM_ACTIVITY_MEDAL_EXPIRED& ended) {
         MedalLotteryManager::Ins().Remove(ended.medal_id);
         MedalLotteryEvents::Ins().OnRemoveMedal();
       }},
  };
  return kMessages;
}
