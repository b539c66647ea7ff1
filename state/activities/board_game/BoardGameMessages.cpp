/*
 * Routes the server's messages about the board game to MonoplyGameManager. Board, move, cell and
 * progress messages go through the template Take, the two task messages go straight to the
 * manager's TaskList, and cell rewards go to its static Show. Refusals don't touch the manager and
 * are shown by Services.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/board_game/MonoplyGameManager.h"

using namespace PROTO_RICHMAN;
using PROTO_CMD_TYPE::CMD_TYPE_RICHMAN;

namespace {
// The message's type selects the overload of the manager's Take, so a further message type needs
// an overload there before it can be listed below.
template <class T> void Take(const T& message) { MonoplyGameManager::Ins().Take(message); }
}  // namespace

std::span<const StageMessage> BoardGameMessages() {
  // It is static because the caller gets a span into this array, not a copy.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_RICHMAN, SM_RICHMAN_INFO, [](const TSM_RICHMAN_INFO& message) { Take(message); }},
      {CMD_TYPE_RICHMAN, SM_RICHMAN_MOVE_RESULT, [](const TSM_RICHMAN_MOVE_RESULT& message) { Take(message); }},
      {CMD_TYPE_RICHMAN, SM_RICHMAN_CELL_UPDATE, [](const TSM_RICHMAN_CELL_UPDATE& message) { Take(message); }},
      {CMD_TYPE_RICHMAN, SM_RICHMAN_PROGRESS, [](const TSM_RICHMAN_PROGRESS& message) { Take(message); }},
      {CMD_TYPE_RICHMAN, SM_RICHMAN_TASK_LIST,
       [](const TSM_RICHMAN_TASK_LIST& message) { MonoplyGameManager::Ins().TaskList.Replace(message.TaskList); }},
      {CMD_TYPE_RICHMAN, SM_RICHMAN_TASK_UPDATE,
       [](const TSM_RICHMAN_TASK_UPDATE& message) { MonoplyGameManager::Ins().TaskList.Update(*message.Task); }},
      {CMD_TYPE_RICHMAN, SM_RICHMAN_CELL_REWARD,
       [](const TSM_RICHMAN_CELL_REWARD& reward) { MonoplyGameManager::Show(reward); }},
      {CMD_TYPE_RICHMAN, SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
