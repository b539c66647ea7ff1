// The board game, an event: a token walks over 50 places. Battles and payments hold it until they are done, other
// places act at once. Coins are the score, which opens boxes and ranks the players.
#include "base/ChooseByWeight.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/Board.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Score.h"
#include "localserver/garage/QuickBuys.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/activities/OwnTaskConditions.h"
#include "rules/economy/ItemSums.h"
#include "rules/lobby/Errors.h"
#include "tables/constants.h"
#include "tables/helpers.h"
#include "tables/row_names.h"
#include "tables/rows_activity.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>

using namespace localserver;
using namespace PROTO_RICHMAN;

namespace {

constexpr std::string_view kBoardGame = "boardgame";
constexpr std::uint32_t kCoin = 2017;
constexpr std::uint32_t kMap = 1;  // all boards have the same rows of StdRichmanCell

std::uint32_t Die() { return std::uint32_t(Constant(OtherRow::BoardGameDie)); }

// ---- a player's board

struct Game {
  std::int64_t run = 0;  // the run in which it was last played
  // `boards` counts the boards finished in this run, and makes the ids of holding places differ
  // from board to board.
  std::uint32_t seed = 0, boards = 0;
  int at = 0;
  std::uint64_t used = 0;
  // Returns a copy: after a move, `at` and `used` must be copied back from it and stored.
  Board Now() const { return Board(seed, at, used); }
};

std::optional<Run> Shown(const Player& player) { return player.lobby.Part<Activities>().Now(player, kBoardGame); }

// The row can belong to an earlier run. Use `GameOf` where the current run matters.
std::optional<Game> Stored(const Player& player) {
  const auto row = player.db.First<std::int64_t, std::uint32_t, std::uint32_t, int, std::int64_t>(
      "SELECT run, seed, boards, place, used FROM board_game WHERE role = ?", player.role);
  if (!row) return std::nullopt;
  const auto& [run, seed, boards, at, used] = *row;
  return Game{run, seed, boards, at, std::uint64_t(used)};
}

// The values have no column names, so their order must match CREATE TABLE in `BoardGameFeature`.
// The table has one row per player, which each new run overwrites.
void Store(const Player& player, const Game& game) {
  player.db.Run("INSERT OR REPLACE INTO board_game VALUES (?, ?, ?, ?, ?, ?)", player.role, game.run, game.seed,
                game.boards, game.at, std::int64_t(game.used));
}

// Each run begins with a new board.
Game GameOf(const Player& player, const Run& run) {
  if (const auto game = Stored(player); game && game->run == run.begin) return *game;
  // `boards`, `at` and `used` start at 0. Storing the game at once keeps the seed, or the next
  // request would draw another board.
  const Game game{.run = run.begin, .seed = std::uint32_t(player.lobby.Random())};
  Store(player, game);
  return game;
}

Counter ScoreOf(const Player& player, std::int64_t run) { return player.Tally("board.score", run); }

// ---- places that hold the token. Each place of each board has its own count, which begins when the token arrives.

int ConditionOf(emEventType event) {
  // These are ids of `StdTaskComplete` rows. The four events must be the same as in
  // `Board::Holds`: one that holds the token but is missing here would get a task with condition
  // 0.
  switch (event) {
    case emEventType_BattleCommon: return 5401;
    case emEventType_BattleRank: return 5402;
    case emEventType_CostGold: return 5403;
    case emEventType_CostSilver: return 5404;
    default: return 0;
  }
}

// Returns one task or none: only the place under the token can hold it, and only until it is used.
// Counting for a battle or payment therefore can't start before the token arrives.
std::vector<TaskBook::Task> HoldingTasks(const Player& player) {
  const auto game = Stored(player);
  if (!game) return {};
  const Board board = game->Now();
  const emEventType event = board.At(game->at).event;
  if (!board.Waits() || !Board::Holds(event)) return {};
  // On the third board (`boards` = 2), place 17 has id 217. Places stay below 100, so ids of
  // different boards don't meet, and the run as period separates them from the same ids in another
  // run.
  return {
      {.id = game->boards * 100 + std::uint32_t(game->at), .conditions = {ConditionOf(event)}, .period = game->run}};
}
// Returns no items, because `ClaimPlace` gives them itself through `Reward`, which also adds coins
// to the score.
constexpr TaskBook kHoldingPlaces{"board place", HoldingTasks, [](const Player&, std::uint32_t) { return Items(); }};

// ---- tasks and boxes

std::vector<TaskBook::Task> TasksOf(std::int64_t run) {
  std::vector<TaskBook::Task> tasks;
  // Rows with `accumulation` count for the whole run, the others start again every day. The run is
  // passed in because `End` needs these tasks when the event is no longer shown and `BoardTasks`
  // is empty.
  for (const StdRichmanTask& row : GetMetaDataMap<StdRichmanTask>())
    tasks.push_back({.id = std::uint32_t(row.ID),
                     .conditions = {int(row.StdTaskComplete)},
                     .period = row.accumulation ? Period(run) : Period::Day});
  return tasks;
}
std::vector<TaskBook::Task> BoardTasks(const Player& player) {
  const auto run = Shown(player);
  return run ? TasksOf(run->begin) : std::vector<TaskBook::Task>();
}
// Declared ahead because `kBoardTasks` refers to it and its body uses `kBoardTasks`.
Items EndDailyTasks(const Player& player);
constexpr TaskBook kBoardTasks{"board", BoardTasks,
                               [](const Player&, std::uint32_t id) {
                                 return ReadPairs(*GetMetaData<StdRichmanTask>(id), "item{}", "number{}",
                                                  PairRule::StopAtEmptyPair);
                               },
                               EndDailyTasks, "ID_SourceName_88"};

// After the event dice are worth silver.
Items ExchangeDice(Items items) {
  constexpr std::int64_t kSilverEach = 1000;
  // Three dice become 3,000 silver, and other items stay as they are. The list can then have
  // several entries of silver, so `End` sums them up.
  for (ItemCount& one : items)
    if (one.id == Die()) one = {MoneyItem(PROTO_ITEMPACK::CurrencyType_Silver), one.count * kSilverEach};
  return items;
}

Items EndDailyTasks(const Player& player) {
  const auto run = Shown(player);
  std::vector<TaskBook::Task> daily = BoardTasks(player);
  // Tasks that count for the whole run aren't settled at midnight: they can go on, and be claimed,
  // until the event is no longer shown.
  std::erase_if(daily, [](const TaskBook::Task& task) { return task.period != Period::Day; });
  Items rest = kBoardTasks.Settle(player, daily);
  // In the last days, when rewards can be claimed but nobody can throw, dice would be of no use.
  return run && run->IsOn() ? rest : ExchangeDice(std::move(rest));
}

// Lists only boxes that the score has reached: with 120 coins, those for 50 and 100 are there and
// the one for 200 isn't. This is what keeps a player from claiming a box too early.
std::vector<TaskBook::Task> BoxesOf(const Player& player, std::int64_t run) {
  std::vector<TaskBook::Task> boxes;
  for (const StdRichmanProgress& row : GetMetaDataMap<StdRichmanProgress>())
    if (ScoreOf(player, run) >= row.Integral) boxes.push_back({.id = std::uint32_t(row.ID), .period = run});
  return boxes;
}
std::vector<TaskBook::Task> BoardBoxes(const Player& player) {
  const auto run = Shown(player);
  return run ? BoxesOf(player, run->begin) : std::vector<TaskBook::Task>();
}
constexpr TaskBook kBoardBoxes{"board box", BoardBoxes, [](const Player&, std::uint32_t id) {
                                 return ReadPairs(*GetMetaData<StdRichmanProgress>(id), "item{}", "number{}",
                                                  PairRule::StopAtEmptyPair);
                               }};

// ---- messages

std::uint32_t RewardOf(const Board::Place& place) {
  // Nothing is drawn here: the place's `luck` decides, so the reward that the client sees is the
  // one that `RewardAt` gives later. With weights 30 and 70, a luck of 245 always yields 245 % 100
  // = 45. Changing the weights during an event changes the rewards of boards in play.
  std::vector<const StdRichmanCellReward*> rows;
  for (const StdRichmanCellReward& row : GetMetaDataMap<StdRichmanCellReward>())
    if (row.StdRichmanCell == place.event) rows.push_back(&row);
  const auto drawn =
      ChooseByWeight(rows, &StdRichmanCellReward::Weight, [&](std::uint64_t sum) { return place.luck % sum; });
  // 0 means that the table has no reward for this kind of place. `RewardAt` then gives nothing.
  return drawn == rows.end() ? 0 : std::uint32_t((*drawn)->ID);
}

TRichmanCell CellOf(const Player& player, const Game& game, const Board& board, int index) {
  const Board::Place& place = board.At(index);
  TRichmanCell cell{.Idx = std::uint32_t(index),
                    .EventType = std::uint32_t(place.event),
                    .EventTypeShow = std::uint32_t(place.shown),
                    .RewardID = RewardOf(place),
                    .CellType = std::uint32_t(index == 0                        ? emCellType_Start
                                              : index == Board::kGoal           ? emCellType_End
                                              : place.event == emEventType_None ? emCellType_None
                                                                                : emCellType_Event)};
  // Start, goal and empty places have no task, so the rest is only for places with an event.
  if (cell.CellType != emCellType_Event) return cell;
  TRichmanCellTask& task = cell.Task.Make();
  task.NeedProgress = place.steps ? place.steps : 1;
  // The order matters: a used place counts as rewarded whatever its event is. A reward place that
  // isn't used is complete from the start, since the player has nothing to do for it.
  task.EventStatus = board.IsUsed(index)                 ? emEventStatus_Reward
                     : place.event == emEventType_Reward ? emEventStatus_Complete
                                                         : emEventStatus_None;
  // Only places that hold the token have such a row. It replaces the steps by the number of
  // battles or the amount to pay.
  if (const auto* row = GetMetaData<StdTaskComplete>(ConditionOf(place.event))) {
    task.NeedProgress = std::int32_t(row->ConditionP1);
    // Other places can't have any progress: the task exists only where the token stands.
    const auto held = index == game.at ? HoldingTasks(player) : std::vector<TaskBook::Task>();
    if (!held.empty()) {
      task.CurProgress = std::int32_t(kHoldingPlaces.Reached(player, held.front(), int(row->protoID)));
      if (kHoldingPlaces.StatusOf(player, held.front()) == kTaskWaits) task.EventStatus = emEventStatus_Complete;
    }
  }
  return cell;
}

// The board only knows that a place is used, and `CellOf` shows every used place as rewarded. With
// `status`, `Leave` can tell the client that this one was given up.
void SendPlace(const Player& player, const Game& game, int index, std::optional<emEventStatus> status = {}) {
  TRichmanCell cell = CellOf(player, game, game.Now(), index);
  if (status) cell.Task.Make().EventStatus = *status;
  TSM_RICHMAN_CELL_UPDATE message;
  message.Cell.Make() = std::move(cell);
  player.Send(std::move(message));
}

std::vector<std::uint32_t> ClaimedBoxes(const Player& player) {
  std::vector<std::uint32_t> claimed;
  for (const TaskBook::Task& box : BoardBoxes(player))
    if (kBoardBoxes.IsClaimed(player, box)) claimed.push_back(box.id);
  return claimed;
}

// Sends nothing to a player who hasn't got a board yet.
void SendProgress(const Player& player) {
  const auto game = Stored(player);
  if (!game) return;
  player.Send(TSM_RICHMAN_PROGRESS{.RewardList = ClaimedBoxes(player),
                                   .TotalScore = std::uint32_t(std::int64_t(ScoreOf(player, game->run)))});
}

void SendTasks(const Player& player) {
  player.Send(TSM_RICHMAN_TASK_LIST{.TaskList = kBoardTasks.Records<stTask>(player)});
}

// `reset` is true only when a finished board is replaced by a new one. The list always holds all
// 50 places in their order, starting with place 0.
TSM_RICHMAN_INFO InfoOf(const Player& player, const Run& run, const Game& game, bool reset) {
  TSM_RICHMAN_INFO info{.ShowBegin = ClientTime(run.shown),
                        .ShowEnd = ClientTime(run.showEnd),
                        .BeginTime = ClientTime(run.begin),
                        .EndTime = ClientTime(run.end),
                        .RewardList = ClaimedBoxes(player),
                        .Reset = reset,
                        .TotalScore = std::uint32_t(std::int64_t(ScoreOf(player, game.run))),
                        .ActivityID = EventId::BoardGame};
  TRichmanMap& map = info.Map.Make();
  map.MapID = kMap;
  map.CurPos = std::uint32_t(game.at);
  map.MaxCellNum = Board::kPlaces;
  const Board board = game.Now();
  for (int i = 0; i < Board::kPlaces; ++i) map.CellList.push_back(CellOf(player, game, board, i));
  return info;
}

// Gives the day's first three dice, and sends everything that the screens of the game show.
void Welcome(const Player& player) {
  constexpr std::int64_t kADay = 3;
  const auto run = Shown(player);
  if (!run) return player.Send(TSM_RICHMAN_INFO{.Map = TRichmanMap{}});  // it may have been closed early
  if (!player.MayUse(FunctionType::RichMan)) return;
  // Creates the board if this run has none yet. From then on the player has a row for the run,
  // without which `End` does nothing for them.
  const Game game = GameOf(player, *run);
  // This function runs on entering, at midnight, when events change and at the client's request,
  // so the day's counter makes sure that the dice are given once. There are none while the event
  // is only announced, nor in its last days.
  if (Counter given = player.Tally("board.dice", Period::Day); given == 0 && run->IsOn()) {
    ++given;
    player.Give({Die(), kADay}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  }
  player.Send(InfoOf(player, *run, game, false));
  SendProgress(player);
  SendTasks(player);
}

// ---- playing

Run Need(const Player& player) {
  // Asks for an event that can be played, not merely one that is shown. Throwing, triggering,
  // claiming a place, giving up and buying off therefore all stop at the run's end.
  player.Need(FunctionType::RichMan);
  return player.lobby.Part<Activities>().Need(player, kBoardGame);
}

// Gives the items. Coins among them count for the score.
void Reward(const Player& player, const Game& game, const Items& items) {
  TSM_RICHMAN_CELL_REWARD message;
  std::int64_t coins = 0;
  // Counts what `Give` reports as received, not what was asked for.
  for (const GotItem& one : player.Give(items, {.show = PROTO_ITEMPACK::emItemShowType_None})) {
    message.ItemList.push_back({.ItemID = one.item, .ItemCount = std::uint32_t(one.count)});
    if (one.item == kCoin) coins += one.count;
  }
  if (coins) {
    Counter score = ScoreOf(player, game.run);
    // The leaderboard gets the new total, not the gain: with a score of 40, ten coins set it to
    // 50. It is the same counter that opens the boxes, so both must change together.
    score += coins;
    player.lobby.Part<Scores>().Set(BoardId::BoardGame, player.role, score);
    SendProgress(player);
  }
  player.Answer(std::move(message));
}

Items RewardAt(const Board::Place& place) {
  // The row can be absent, and the place then gives an empty list.
  const auto* row = GetMetaData<StdRichmanCellReward>(RewardOf(place));
  return row ? ReadPairs(*row, "Reward{}", "ItemNum{}", PairRule::StopAtEmptyId) : Items();
}

int ThrowDie(const Player& player) { return 1 + int(player.lobby.Random() % 6); }

void Throw(Player& player) {
  const Run run = Need(player);
  Game game = GameOf(player, run);
  Board board = game.Now();
  // Checked before the die is paid for. A pending place must take effect first, and at the goal
  // `Trigger` has to start the next board.
  if (board.Waits() || game.at == Board::kGoal) throw Refused(eBoard_Waits);
  player.Pay({Die(), 1});
  const int die = ThrowDie(player);
  board.Walk(die);
  // Only the position changes here. The effect of the new place has to wait for `Trigger`, and
  // until then `Waits` blocks another throw if the place has one.
  game.at = board.Token();
  Store(player, game);
  player.Send(TSM_RICHMAN_MOVE_RESULT{
      .Move = std::uint32_t(die), .CurPos = std::uint32_t(game.at), .MoveType = emMoveType_ThrowDice});
}

Items RewardAtGoal() {
  const auto* map = GetMetaData<StdRichmanMap>(kMap);
  return map ? ReadPairs(*map, "item{}", "number{}", PairRule::StopAtEmptyId) : Items();
}

void FinishBoard(Player& player, const Run& run, Game game) {
  // Leaving out `at` and `used` sets them to 0. The new board is stored before the reward is
  // given, so the token is no longer at the goal and another request can't finish the same board
  // again.
  game = {.run = game.run, .seed = std::uint32_t(player.lobby.Random()), .boards = game.boards + 1};
  Store(player, game);
  Reward(player, game, RewardAtGoal());
  player.Send(InfoOf(player, run, game, true));
}

// The token has arrived. The game sends this after every move, even if nothing happens there.
void Trigger(Player& player) {
  const Run run = Need(player);
  Game game = GameOf(player, run);
  if (game.at == Board::kGoal) return FinishBoard(player, run, game);
  Board board = game.Now();
  // Empty and used places end here, so a repeated request doesn't give a reward twice.
  if (!board.Waits()) return;
  const int from = game.at;
  const Board::Place& place = board.At(from);
  // The place stays unused, and the token is stuck until `ClaimPlace` or `GiveUp` calls `Leave`.
  if (Board::Holds(place.event)) return SendPlace(player, game, from);
  // The die is thrown only if the place says "throw again". `place` remains valid afterwards,
  // because `MoveOn` changes the token and the used places but not the places themselves.
  const auto move = board.MoveOn([&] { return ThrowDie(player); });
  // `MoveOn` marks the place as used only if it moves the token, so places with a reward are
  // marked here.
  if (!move) board.Use();
  game.at = board.Token();
  game.used = board.Used();
  Store(player, game);
  // Shows the place that took effect, not the one that the token has reached. That one needs a
  // `Trigger` of its own, so a chain of moves takes one request per place.
  SendPlace(player, game, from);
  if (!move) return Reward(player, game, RewardAt(place));
  // The client gets the distance without a sign and the new position: from place 12 back to the
  // start is `Move` 12 and `CurPos` 0.
  player.Send(TSM_RICHMAN_MOVE_RESULT{.Move = std::uint32_t(std::abs(move->steps)),
                                      .CurPos = std::uint32_t(game.at),
                                      .MoveType = std::uint32_t(move->how)});
}

// The task of the place that holds the token. Refused if there is none.
TaskBook::Task NeedHoldingTask(const Player& player) {
  const auto held = HoldingTasks(player);
  if (held.empty()) throw Refused(eSign_NotNow);
  return held.front();
}

// Frees the token without moving it: once the place is used, `Waits` is false and the player can
// throw again. Callers must have checked that there is a holding task, which also proves that the
// board is stored.
void Leave(const Player& player, emEventStatus status) {
  Game game = *Stored(player);
  Board board = game.Now();
  board.Use();
  game.used = board.Used();
  Store(player, game);
  SendPlace(player, game, game.at, status);
}

void ClaimPlace(Player& player) {
  Need(player);
  const TaskBook::Task held = NeedHoldingTask(player);
  const Game game = *Stored(player);
  // Must come before `Leave`, after which the place no longer has a task to claim. The reward
  // comes last, when the place is already used.
  kHoldingPlaces.Claim(player, held.id);
  Leave(player, emEventStatus_Reward);
  // `game` was read before `Leave`, but the seed and position are the same, so this is still the
  // right place.
  Reward(player, game, RewardAt(game.Now().At(game.at)));
}

void GiveUp(Player& player) {
  Need(player);
  // Only while the task is unfinished: when it is complete, the player has to claim the reward
  // instead.
  if (kHoldingPlaces.StatusOf(player, NeedHoldingTask(player)) != kTaskRuns) throw Refused(eSign_NotNow);
  Leave(player, emEventStatus_Giveup);
}

// Completes the task for gold: reinforcements win the fight instead of the player.
void BuyOff(Player& player) {
  Need(player);
  const TaskBook::Task held = NeedHoldingTask(player);
  const Game game = *Stored(player);
  // The row's id is made of the map and the event's number: 10000 plus that number for map 1.
  const auto* row = GetMetaData<StdRichmanCell>(kMap * 10000 + game.Now().At(game.at).event);
  const auto* condition = GetMetaData<StdTaskComplete>(held.conditions.front());
  // Refuses places without a price, and tasks that are already complete, so that nobody pays for
  // nothing.
  if (!row || !condition || row->JumpoffGold <= 0 || kHoldingPlaces.StatusOf(player, held) != kTaskRuns)
    throw Refused(eSign_NotNow);
  // The price is for each battle or unit that the condition asks for: 20 gold with `ConditionP1` =
  // 3 makes 60. Progress made so far doesn't lower it.
  player.Pay({MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), row->JumpoffGold * condition->ConditionP1});
  // The place is now complete but still holds the token: the player collects the reward with
  // `ClaimPlace`, as after a real fight.
  kHoldingPlaces.Finish(player, held);
  SendPlace(player, game, game.at);
}

// ---- the end of the event

void RewardPlaces(Lobby& lobby, const Run& run) {
  // Reads one page of the leaderboard from place 1 on, and players below it get no mail. The run's
  // number selects its own board even if another run has begun.
  for (const Scores::Place& one : lobby.Part<Scores>().Places(BoardId::BoardGame, 1, Scores::kPage, run.begin))
    for (const StdRichmanRank& band : GetMetaDataMap<StdRichmanRank>())
      if (band.RANKLowerLimit <= std::int64_t(one.place) && std::int64_t(one.place) <= band.RANKUpperLimit) {
        lobby.Part<Mails>().Send(one.who,
                                 {.template_ = kBoardMail,
                                  .params = {std::to_string(one.place)},
                                  .items = ReadPairs(band, "Reward{}", "RewardNum{}", PairRule::StopAtEmptyPair)});
        // The first band that contains the place wins, so each player gets at most one mail, even
        // if bands overlap. With bands 1–1, 2–3 and 4–10, place 5 gets the third.
        break;
      }
}

// What the place of the token gives, if nothing has to be done for it any more.
Items PendingReward(const Player& player) {
  // There must be a stored board, which `End` checks first.
  const Board board = Stored(player)->Now();
  // The token has arrived, but the client hasn't asked for the new board any more.
  if (board.Token() == Board::kGoal) return RewardAtGoal();
  const auto held = HoldingTasks(player);
  // Without a holding task, the place would have acted at once. A battle or payment must be
  // complete: an unfinished one gives nothing.
  const bool earned = held.empty() || kHoldingPlaces.StatusOf(player, held.front()) == kTaskWaits;
  return board.Waits() && earned ? RewardAt(board.At(board.Token())) : Items();
}

// Mails the rewards that weren't claimed, and exchanges the remaining dice for silver.
Items End(const Player& player, const Run& run) {
  // Players without a board in this run are skipped. This also protects the row of a newer run,
  // whose place and score don't belong here.
  if (!player.db.First<int>("SELECT 1 FROM board_game WHERE role = ? AND run = ?", player.role, run.begin)) return {};
  // Uses the run's number directly for tasks and boxes, since the event isn't shown any more at
  // this time.
  Items rest = kBoardTasks.Settle(player, TasksOf(run.begin));
  std::ranges::copy(kBoardBoxes.Settle(player, BoxesOf(player, run.begin)), std::back_inserter(rest));
  std::ranges::copy(PendingReward(player), std::back_inserter(rest));
  if (const std::int64_t dice = player.Count(Die()); dice > 0) {
    // Taken from the player before the mail is sent, or they would keep the dice and get silver as
    // well. Two dice left over and one from a task make 3,000 silver in one entry.
    player.Pay({Die(), dice});
    rest.push_back({Die(), dice});
  }
  if (!rest.empty())
    player.lobby.Part<Mails>().Send(player.role,
                                    {.template_ = kBoardRestMail, .items = Summed(ExchangeDice(std::move(rest)))});
  return {};  // they have a mail of their own
}

}  // namespace

void BoardGameFeature(Lobby& lobby) {
  using PROTO_CMD_TYPE::CMD_TYPE_RICHMAN;
  // `Store` writes the columns by position, so any change here must be made there too.
  lobby.Tables("board game", {"CREATE TABLE board_game (role INTEGER PRIMARY KEY, run INTEGER, seed INTEGER, boards "
                              "INTEGER, place INTEGER, used INTEGER)"});
  Activities& events = lobby.Part<Activities>();
  events.On(kBoardGame, {.over = [&lobby](const Run& run) { RewardPlaces(lobby, run); },  // the last day is for coins
                         .unclaimed = End});
  events.OnSend(Welcome);
  // Ties the leaderboard to the run, the same number under which `ScoreOf` counts.
  lobby.Part<Scores>().Has(BoardId::BoardGame, {.period = [&events] { return events.Period(kBoardGame); }});
  lobby.OnNewDay(Welcome);

  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) {
    // Only ladder battles count. Seats whose role is 0 belong to no player, and someone who hasn't
    // fought gets nothing.
    if (result.matchMode != EMatchMode::EMatchModeLadder) return;
    for (const BattleResult::Of& of : result.seats)
      if (const RoleId role = RoleOf(of.role); role && HasFought(of)) Did(lobby.Of(role), kRankedBattle);
  });
  TaskCounts& counts = lobby.Part<TaskCounts>();
  counts.Follow(kHoldingPlaces, [](Player& player, const auto&, auto*) {
    // Progress can arrive when the event is over, and there is nothing to update on the screen
    // then.
    if (const auto game = Stored(player); game && Shown(player)) SendPlace(player, *game, game->at);
  });
  counts.Follow(kBoardTasks, [](Player& player, const std::vector<std::uint32_t>& moved, auto*) {
    if (!Shown(player)) return;
    for (const std::uint32_t id : moved) {
      TSM_RICHMAN_TASK_UPDATE message;
      // Needs the event to be shown, because `Find` looks in a list that is empty otherwise. The
      // check above ensures this.
      kBoardTasks.Fill(player, *kBoardTasks.Find(player, id), message.Task.Make());
      player.Send(std::move(message));
    }
  });
  lobby.Part<QuickBuys>().conditions.push_back([](const Player& player, std::uint32_t item, std::int64_t) {
    // `Need` refuses by throwing, so dice can be bought only while the event can be played. Other
    // items aren't affected.
    if (item == Die()) Need(player);
  });

  // Takes plain function pointers, so a lambda passed to it can't capture anything.
  const auto on = [&lobby](PROTO_RICHMAN::CLT_CMD command, void (*work)(Player&)) {
    lobby.On(CMD_TYPE_RICHMAN, command, work);
  };
  on(CM_RICHMAN_REQUEST, [](Player& player) { Welcome(player); });
  on(CM_RICHMAN_MOVE, Throw);
  on(CM_RICHMAN_EVENT, Trigger);
  on(CM_RICHMAN_CELL_REWARD, ClaimPlace);
  on(CM_RICHMAN_GIVE_UP, GiveUp);
  on(CM_RICHMAN_CELLTASK_JUMP, BuyOff);
  on(CM_RICHMAN_PROGRESS_REQUEST, [](Player& player) { SendProgress(player); });
  on(CM_RICHMAN_TASK_REQUEST, [](Player& player) { SendTasks(player); });
  lobby.On([](Player& player, const TCM_RICHMAN_PROGRESS_REWARD& request) {
    // Checks `Shown` instead of `Need`: boxes can still be opened in the last days, after the
    // playing has ended. The same goes for tasks below.
    if (!Shown(player)) throw Refused(eSign_NotNow);
    kBoardBoxes.Take(player, request.RewardID);
    SendProgress(player);
  });
  lobby.On([](Player& player, const TCM_RICHMAN_TASK_REWARD& request) {
    if (!Shown(player)) throw Refused(eSign_NotNow);
    kBoardTasks.Take(player, request.TaskID);
    TSM_RICHMAN_TASK_UPDATE message;
    // Sent after the claim, so that the client sees the task as claimed.
    kBoardTasks.Fill(player, *kBoardTasks.Find(player, request.TaskID), message.Task.Make());
    player.Send(std::move(message));
  });
}
