/*
 * Keeps the state of the board game and answers the screens' questions about it. Server messages
 * enter through the Take overloads, which store the data and then run the callbacks, so that
 * listeners read the new state. The queries work out everything else on demand from the stored
 * times, cells, score and claimed boxes, together with the server's clock and the tables. Requests
 * go out through DepotStageEvent as bare commands, and their results come back as further
 * messages. ClientCellList is the shared core: a cell's index in it equals its Idx, and CurPos
 * points into it.
 */
#include "state/activities/board_game/MonoplyGameManager.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/board_game/BoardLayout.h"
#include "state/economy/RewardBox.h"
#include "state/garage/items/ItemData.h"
#include "state/garage/items/ObtainItemData.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/RankBoard.h"
#include "tables/constants.h"
#include "tables/enums.h"
#include "tables/helpers.h"
#include "tables/rows_activity.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace PROTO_RICHMAN;

// Event 12 of board 3 has the row ID 30012, and dividing by this number gives back the board. The
// 64-bit type makes the product in RowOf 64 bits wide too.
constexpr std::int64_t kEvents = 10000;  // StdRichmanCell::ID: the board's number times this, and the event

// ---- server messages

void MonoplyGameManager::Take(const TSM_RICHMAN_INFO& info) {
  // The score has a message of its own, which may come first.
  if (ActivityBeginTime && ActivityBeginTime != info.BeginTime) RichmanTotalScore = 0;
  // This is set only after the check above, which needs the start time of the previous run. While
  // that is still 0, no run is known, and a score that has already arrived is kept.
  ActivityBeginTime = info.BeginTime;
  ActivityEndTime = info.EndTime;
  ActivityShowBegin = info.ShowBegin;
  ActivityShowEnd = info.ShowEnd;
  ProgressRewardList.assign(info.RewardList.begin(), info.RewardList.end());
  // A message without a map leaves the board, the token and the layout as they were.
  if (info.Map) {
    RichmanMapID = info.Map->MapID;
    CurPos = info.Map->CurPos;
    // A drawn event belongs to one place, so it lapses if the token stands elsewhere. CurPos must
    // already be the new one here.
    if (drawn != CurPos) drawn = 0;            // the next board may have come while the connection was lost
    constexpr std::uint32_t kMaxCells = 1000;  // a larger number from the server would freeze the game
    ClientCellList.clear();
    // Each place first gets a default cell with its own index, and the cells that were sent then
    // overwrite theirs. Places that the server leaves out thus still exist, and the index in the
    // list stays equal to Idx.
    for (std::uint32_t i = 0; i < std::min(info.Map->MaxCellNum, kMaxCells); ++i) ClientCellList.push_back({.Idx = i});
    for (const TRichmanCell& cell : info.Map->CellList)
      if (cell.Idx < ClientCellList.size()) ClientCellList[cell.Idx] = cell;
    std::string board;
    // Only the event types on show count, so the token's position and the tasks don't alter the
    // layout. The space keeps different boards apart: without it, both 1, 12 and 11, 2 would read
    // 112.
    for (const TRichmanCell& cell : ClientCellList) board += std::to_string(cell.EventTypeShow) + " ";
    layout = BoardLayout::For(board);  // after the next login it still looks the same
  }
  // The activity and its start time are copied into the function, so later requests for ranks
  // still name the run of this message.
  RankBoards::Ins().AskBy(BoardId::BoardGame, [run = std::vector{info.ActivityID, info.BeginTime}](auto from, auto to) {
    NetSubsystem::Send(
        PROTO_RANK::TCM_RANK_REQUEST{.rank_id = BoardId::BoardGame, .from_idx = from, .to_idx = to, .param_list = run});
  });
  // This runs after all fields are set, because its listeners may read the new board at once.
  if (info.Reset == 1) onNewBoard();
  changed();
}

void MonoplyGameManager::Take(const TSM_RICHMAN_CELL_UPDATE& update) {
  // An update can't add places: without a cell, or with an index beyond the board, it is dropped.
  if (!update.Cell || update.Cell->Idx >= ClientCellList.size()) return;
  auto& task = ClientCellList[update.Cell->Idx].Task;
  // Only the task is taken over, and only if the place had one and the update brings one. The
  // update's other fields are not used, and onCellUpdate runs whether or not the task was
  // replaced.
  if (task && update.Cell->Task) task = update.Cell->Task;
  onCellUpdate();
}

void MonoplyGameManager::Take(const TSM_RICHMAN_PROGRESS& progress) {
  // The total and the list replace the old ones, so the message has to carry the full state and
  // not just what was added.
  RichmanTotalScore = progress.TotalScore;
  ProgressRewardList.assign(progress.RewardList.begin(), progress.RewardList.end());
  changed();
}

// The board moves the token itself, step by step. If the player has left it meanwhile, the token is there at once.
void MonoplyGameManager::Take(const TSM_RICHMAN_MOVE_RESULT& move) {
  // A set handler takes over completely. CurPos, the place's event and the changed callback are
  // then left to it.
  if (onMoveResult) return onMoveResult(move);
  CurPos = move.CurPos;
  // TriggerEvent looks at CurPos, so the position must be set first. After a transfer no event is
  // requested.
  if (move.MoveType != emMoveType_Transfer) TriggerEvent();
  changed();
}

void MonoplyGameManager::TriggerEvent() const {
  const TRichmanCell* cell = GetTRCellInfoByIndex(CurPos);
  // The range test relies on the order of the enumerators: those from GoForward to ThrowAgain have
  // to stay together. The second case is a reward that is shown as a random event, so the player
  // doesn't know yet what it is.
  const auto waits = [](const TRichmanCell& place) {
    return (place.EventType >= emEventType_GoForward && place.EventType <= emEventType_ThrowAgain) ||
           (place.EventType == emEventType_Reward && place.EventTypeShow == emEventType_Random);
  };
  // If CurPos lies outside the board, for example because no board has arrived, nothing is sent.
  if (cell && !waits(*cell)) DepotStageEvent::SendToServerRichManTriggerEvent();
}

void MonoplyGameManager::Show(const TSM_RICHMAN_CELL_REWARD& reward) {
  ObtainEvents::Ins().show(
      ObtainItemData::CreatObtainItemData(reward.ItemList, &TItemInfo::ItemID, &TItemInfo::ItemCount));
}

// ---- queries for screens

bool MonoplyGameManager::IsShowRichman() const {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  // The end is exclusive: at ActivityShowEnd itself this turns false and IsOver turns true. Before
  // the first info message both times are 0, and the result is false.
  return ActivityShowBegin <= now && now < ActivityShowEnd;
}
std::int64_t MonoplyGameManager::Ends() const {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  // With a start at 100, an end at 200 and a display until 300, time 50 gives 100, time 150 gives
  // 200, and from 200 on the result stays 300, even after the display has ended.
  return now < ActivityBeginTime ? ActivityBeginTime : now < ActivityEndTime ? ActivityEndTime : ActivityShowEnd;
}

bool MonoplyGameManager::IsOpenRichman() const {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  return ActivityBeginTime <= now && now < ActivityEndTime &&
         FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::RichMan));
}

bool MonoplyGameManager::IsOver() const {
  // An end of 0 means that no times have arrived. Without this check the event would count as over
  // until they do.
  return ActivityShowEnd && GlobalDatas::Datas().CurServerTime() >= ActivityShowEnd;
}

// Other publishers' tables go on with those of further boards.
std::vector<RewardBox> MonoplyGameManager::Boxes() const {
  constexpr std::int64_t kBoxes = 5;
  std::vector<RewardBox> boxes;
  for (const StdRichmanProgress& row : GetMetaDataMap<StdRichmanProgress>()) {
    // This skips the row and doesn't end the loop, so the table's rows may come in any order.
    if (row.ID > kBoxes) continue;
    boxes.push_back({.id = std::uint32_t(row.ID),
                     .needs = row.Integral,
                     .rewards = ReadPairs(row, "item{}", "number{}", PairRule::StopAtEmptyPair),
                     .claimed = std::ranges::count(ProgressRewardList, std::uint32_t(row.ID)) > 0,
                     .name = L(row.describe)});
  }
  // The screens get the boxes by rising score, whatever their IDs are.
  std::ranges::sort(boxes, {}, &RewardBox::needs);
  return boxes;
}

bool MonoplyGameManager::PlaceWaits() const {
  const TRichmanCell* cell = GetTRCellInfoByIndex(CurPos);
  // IsGoOn must be asked before the cell is used: it is true only if the cell and its task exist,
  // which makes both dereferences valid. Places of the reward type don't count here, even when
  // complete.
  return IsOpenRichman() && IsGoOn() && cell->Task->EventStatus == emEventStatus_Complete &&
         cell->EventType != emEventType_Reward;
}
bool MonoplyGameManager::RedActive() const {
  return PlaceWaits() || RewardBox::Waits(Boxes(), RichmanTotalScore) || TaskList.Waits();
}

const TRichmanCell* MonoplyGameManager::GetTRCellInfoByIndex(std::uint32_t index) const {
  // The pointer leads into ClientCellList, so it must not be kept: the next info message with a
  // map rebuilds that list. While the list is empty, each index gives null.
  return index < ClientCellList.size() ? &ClientCellList[index] : nullptr;
}

bool MonoplyGameManager::HasEvent() const {
  const TRichmanCell* cell = GetTRCellInfoByIndex(CurPos);
  // Only the statuses None and Complete count. With any other status the place doesn't hold the
  // token by this test.
  return cell && cell->Task &&
         (cell->Task->EventStatus == emEventStatus_None || cell->Task->EventStatus == emEventStatus_Complete);
}
bool MonoplyGameManager::IsGoOn() const {
  // HasEvent guarantees that the cell exists, so the second lookup needs no null check.
  return HasEvent() && GetTRCellInfoByIndex(CurPos)->CellType == emCellType_Event;
}

bool MonoplyGameManager::IsAtGoal() const {
  const TRichmanCell* cell = GetTRCellInfoByIndex(CurPos);
  return cell && cell->CellType == emCellType_End;
}

const StdRichmanCell* MonoplyGameManager::RowOf(std::uint32_t event) const {
  // Board 2 and event 7 give row 20007.
  return GetMetaData<StdRichmanCell>(RichmanMapID * kEvents + event);
}

std::vector<const StdRichmanCell*> MonoplyGameManager::GetAllRandomEventList() const {
  // The division by kEvents picks the rows of the current board, and rows without a name are left
  // out. Sorting by ID then orders them by event number, since the board's part is the same in all
  // of them.
  std::vector<const StdRichmanCell*> rows;
  for (const StdRichmanCell& row : GetMetaDataMap<StdRichmanCell>())
    if (!row.StdRichmanCellName.empty() && row.ID / kEvents == RichmanMapID) rows.push_back(&row);
  std::ranges::sort(rows, {}, &StdRichmanCell::ID);
  return rows;
}

// A type that isn't listed gives an empty name, while emEventType_None has a sprite of its own.
std::string MonoplyGameManager::GetCellSpriteNameByEvnetType(std::uint32_t event) {
  switch (event) {
    case emEventType_None: return "adventure_unit_0";
    case emEventType_BattleCommon: return "adventure_unit_9";
    case emEventType_BattleRank: return "adventure_unit_8";
    case emEventType_GoForward: return "adventure_unit_1";
    case emEventType_FallBack: return "adventure_unit_2";
    case emEventType_BackToStart: return "adventure_unit_5";
    case emEventType_ThrowAgain: return "adventure_unit_3";
    case emEventType_Reward: return "adventure_unit_10";
    case emEventType_CostGold: return "adventure_unit_7";
    case emEventType_CostSilver: return "adventure_unit_6";
    case emEventType_Random: return "adventure_unit_4";
    default: return "";
  }
}

std::uint32_t MonoplyGameManager::GetRichManExpendItemID() { return std::uint32_t(Constant(OtherRow::BoardGameDie)); }
int MonoplyGameManager::GetMaxCountByFastBuy() { return Constant(OtherRow::BoardGameDiceAtOnce, 1000); }

// ---- requests

namespace {
// The command goes alone, without a position or an item, so callers can't choose the place a
// request is for.
void Send(CLT_CMD command) { NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_RICHMAN, command); }
}  // namespace

void DepotStageEvent::SendToServerRichManMove() { Send(CM_RICHMAN_MOVE); }
void DepotStageEvent::SendToServerRichManTriggerEvent() { Send(CM_RICHMAN_EVENT); }
void DepotStageEvent::SendToServerRichManGetCellReward() { Send(CM_RICHMAN_CELL_REWARD); }
void DepotStageEvent::SendToServerRichManGiveUpCellReward() { Send(CM_RICHMAN_GIVE_UP); }
void DepotStageEvent::SendToServerRichManCellTaskJump() { Send(CM_RICHMAN_CELLTASK_JUMP); }
void DepotStageEvent::SendToServerRichManRequestProgress() { Send(CM_RICHMAN_PROGRESS_REQUEST); }
void DepotStageEvent::SendToServerRichManRequestTask() { Send(CM_RICHMAN_TASK_REQUEST); }
