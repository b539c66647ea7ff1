#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_RICHMAN.h"
#include "state/activities/tasks/TaskLog.h"
#include "state/economy/RewardBox.h"

#include <cstdint>
#include <string>
#include <vector>

struct StdRichmanCell;

// The board game's data from the server: the player's board and token, coins, boxes and tasks.
struct MonoplyGameManager : LoginDatas<MonoplyGameManager> {
  std::uint32_t ActivityBeginTime = 0, ActivityEndTime = 0;  // Unix time of the event's start and end
  // It is visible between these; at the end coins can only be spent, and rewards claimed.
  std::uint32_t ActivityShowBegin = 0, ActivityShowEnd = 0;
  std::uint32_t RichmanTotalScore = 0;  // coins earned during the event
  std::uint32_t RichmanMapID = 0;
  std::uint32_t CurPos = 0;  // position of the token
  std::uint32_t drawn = 0;   // the hidden place whose event the player has drawn; 0: none
  std::vector<PROTO_RICHMAN::TRichmanCell> ClientCellList;  // all places of the board, by index
  std::vector<std::uint32_t> ProgressRewardList;            // claimed reward boxes
  TaskLog TaskList;
  std::string layout;  // name of the current board's layout

  VoidFunctionCallback changed;     // any of this data has changed
  VoidFunctionCallback onNewBoard;  // the board is finished, and the server has sent a new one
  VoidFunctionCallback onCellUpdate;
  Callback<void(const PROTO_RICHMAN::TSM_RICHMAN_MOVE_RESULT&)> onMoveResult;

  void Take(const PROTO_RICHMAN::TSM_RICHMAN_INFO& info);
  void Take(const PROTO_RICHMAN::TSM_RICHMAN_CELL_UPDATE& update);
  void Take(const PROTO_RICHMAN::TSM_RICHMAN_PROGRESS& progress);
  void Take(const PROTO_RICHMAN::TSM_RICHMAN_MOVE_RESULT& move);
  static void Show(const PROTO_RICHMAN::TSM_RICHMAN_CELL_REWARD& reward);
  // The token has arrived: the server gives the place's reward, or begins to count what has to be done there. Moves and
  // hidden rewards wait until the player has seen what they are.
  void TriggerEvent() const;

  bool IsShowRichman() const;  // it has begun, and is still visible
  std::int64_t Ends() const;   // Unix time of the next change: the game's start, its end, then the end of its display
  bool IsOpenRichman() const;  // it can be played now
  bool IsOver() const;         // the rest comes by mail
  bool PlaceWaits() const;     // the token is free again: what held it is done
  bool RedActive() const;      // that, or a box or a task reward can be claimed
  std::vector<RewardBox> Boxes() const;

  const PROTO_RICHMAN::TRichmanCell* GetTRCellInfoByIndex(std::uint32_t index) const;  // null if the index is invalid
  bool HasEvent() const;  // something happens at the token's place, or is to be done there
  bool IsGoOn() const;    // the token can't leave it before
  bool IsAtGoal() const;
  const StdRichmanCell* RowOf(std::uint32_t event) const;
  std::vector<const StdRichmanCell*> GetAllRandomEventList() const;  // of this board
  static std::string GetCellSpriteNameByEvnetType(std::uint32_t event);

  static std::uint32_t GetRichManExpendItemID();  // the die: the item that a throw costs
  static int GetMaxCountByFastBuy();
};

// The player's requests. The answers arrive as messages (BoardGameMessages.cpp).
namespace DepotStageEvent {

void SendToServerRichManMove();          // throws the die
void SendToServerRichManTriggerEvent();  // the token has arrived
void SendToServerRichManGetCellReward();
void SendToServerRichManGiveUpCellReward();
void SendToServerRichManCellTaskJump();  // pays gold instead of doing the place's task
void SendToServerRichManRequestProgress();
void SendToServerRichManRequestTask();

}  // namespace DepotStageEvent
