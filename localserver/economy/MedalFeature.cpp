// The medal board: eight boxes that players open one after the other, at rising prices. Each Monday another board
// replaces it (data/server/medal_boards.tsv).
#include "base/Format.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Draws.h"
#include "localserver/economy/Winnings.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/match/Scores.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"
#include "tables/rows_guide.h"
#include "tables/store.h"

#include <algorithm>
#include <map>

using namespace localserver;
using namespace PROTO_ACTIVITY;

namespace {

constexpr char kMedalBox[] = "medals";            // item in charge.tsv
// Row 1 of a board's draw is the main prize. Describe marks it with 2 in the list of prizes,
// OpenBox with 1 in the log; other rows get 0 in both.
constexpr std::uint32_t kBest = 2, kBestWon = 1;  // marks of the main prize on the board, and in the log

struct Board {
  std::uint32_t id = 0;
  // Set by BoardOf. Open boxes are stored by week and not by board, so a board starts closed again
  // when its turn comes back.
  std::int64_t week = 0;
  std::string name, text;
  std::uint32_t currency = 0;  // 0: play money
  std::vector<std::int32_t> prices;
  // The key of this board's prizes in draws.tsv, such as "medalboard.3" for the third row of the
  // file.
  std::string Draw() const { return Format("medalboard.{0}", id); }
};

// Those without prizes or prices are left out: for a week, nobody could open their boxes, or everybody could for free.
std::vector<Board> AllBoards(Lobby& lobby) {
  std::vector<Board> boards;
  std::uint32_t id = 0;
  // A faulty row still uses up its number, so the boards after it keep their ids and their draws:
  // if the second of three rows is faulty, boards 1 and 3 remain.
  for (const DataRow& row : ServerRows(lobby, "medal_boards.tsv", Faulty::Kept)) {  // they are counted
    Board board{.id = ++id,
                .name = row.Text("name"),
                .text = row.Text("text"),
                .currency = std::uint32_t(row.Number("currency")),
                .prices = row.Ids("prices")};
    if (!lobby.Part<Draws>().Has(board.Draw()))
      row.Report("name", Format("is a board without prizes: draws.tsv has no {0}", board.Draw()));
    if (!row.faulty) boards.push_back(std::move(board));
  }
  return boards;
}
Board BoardOf(Lobby& lobby, std::int64_t week) {
  const std::vector<Board> boards = AllBoards(lobby);
  if (boards.empty()) throw Refused(eRoom_NotForSale);
  // The usable boards take turns: with three of them, week 2900 gets index 2900 % 3 = 2, the
  // third. Adding or dropping a row can therefore change the board of the running week too.
  Board board = boards[std::size_t(week) % boards.size()];
  board.week = week;
  return board;
}

// Boxes that are paid for and not opened yet. They open boxes of any later board, too.
Counter Stock(const Player& player) { return player.Tally("medals.stock", Period::Ever); }

std::vector<TMEDALBOX> OpenBoxes(const Player& player, const Board& board) {
  std::vector<TMEDALBOX> boxes;
  for (const auto& [place, item, count, id] :
       player.db.Rows<std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t>(
           "SELECT place, item, count, id FROM medal_box WHERE role = ? AND week = ? ORDER BY rowid", player.role,
           board.week))
    boxes.push_back({.client_pos = place, .item_id = item, .item_count = count, .id = id});
  return boxes;
}

std::uint32_t PriceOf(const Board& board, std::size_t open) {
  // The last price holds for all further boxes: with prices 10, 20, 30 the first box costs 10, and
  // the sixth (open = 5) takes index min(5, 2) and costs 30. An empty list is caught first,
  // because size() - 1 would wrap around.
  return board.prices.empty() ? 0 : std::uint32_t(board.prices[std::min(open, board.prices.size() - 1)]);
}

// What changes while boxes are opened. A box that is already paid for makes the next one free, so
// the price is 0 as long as the stock lasts. Boards for play money name the item to charge, the
// others leave it empty.
TSM_ACTIVITY_MEDAL_UPDATE StateOf(const Player& player, const Board& board) {
  const auto boxes = OpenBoxes(player, board);
  const auto paid = std::uint32_t(Stock(player));
  return {.medal_id = board.id,
          .lottery_count = paid,
          .box = boxes,
          .currency_type = board.currency,
          .price = paid ? 0 : PriceOf(board, boxes.size()),
          .chargeitem_id = std::string(board.currency ? "" : kMedalBox),
          .charge_limit = !paid};  // 0: the button names no price
}

TMEDALDATA Describe(const Player& player, const Board& board) {
  // The full message copies its changing fields from StateOf, so that it can't differ from the
  // updates that OpenBox sends later.
  const TSM_ACTIVITY_MEDAL_UPDATE state = StateOf(player, board);
  TMEDALDATA message{.medal_id = board.id,
                     .begin_time = std::uint64_t(Scores::WeekBegins(board.week)),
                     .end_time = std::uint64_t(Scores::WeekBegins(board.week + 1)),
                     .currency_type = state.currency_type,
                     .price = state.price,
                     .lottery_count = state.lottery_count,
                     .description = board.text,
                     .box_list = state.box,
                     .activity_name = board.name,
                     .chargeitem_id = state.chargeitem_id,
                     .expend_type = board.currency ? 1u : 0u,
                     .charge_limit = state.charge_limit};
  if (const auto* row = GetMetaData<StdFunctionOpen>(std::int64_t(FunctionType::MedalLottery)))
    message.open_level = std::uint32_t(row->level);
  for (const Chance& one : player.lobby.Part<Draws>().OddsOf(player, board.Draw(), board.week))
    message.item_list.push_back({.item_id = std::uint32_t(one.item.id),
                                 .item_count = std::uint32_t(one.item.count),
                                 .identify = one.row == 1 ? kBest : 0,
                                 .id = one.row});
  return message;
}

// ---- the log of prizes. Games keep the lines that they have received, so each line is sent once.

// What the games of players in the lobby have received.
struct Received {
  // 0 until SendBoard has sent a board; OnNewDay then has nothing to replace.
  std::int64_t week = 0;  // of the board
  std::int64_t line = 0;  // the last one
};
struct AllReceived : std::map<RoleId, Received> {};

TMEDALLOG NewLines(const Player& player, const Board& board) {
  std::int64_t& last = player.lobby.Part<AllReceived>()[player.role].line;
  TMEDALLOG log{.medal_id = board.id};
  for (const Winnings::Win& win : player.lobby.Part<Winnings>().Latest(board.Draw(), board.week, last)) {
    log.log_list.push_back({.role_id = std::to_string(win.role),
                            .std_id = win.item,
                            .time = std::uint64_t(win.time),
                            .item_count = std::uint32_t(win.count),
                            .id = std::uint32_t(win.id),
                            .identify = std::uint32_t(win.mark)});
    last = win.id;
  }
  return log;
}

void SendLines(const Player& player, TMEDALLOG lines) {
  TSM_ACTIVITY_MEDAL_LOG message;
  message.medal_log.Make() = std::move(lines);
  player.Send(std::move(message));
}

void SendBoard(Player& player) {
  // BoardOf throws if there are no boards, and this also runs when a player enters the lobby.
  if (AllBoards(player.lobby).empty()) return;
  const Board board = BoardOf(player.lobby, player.lobby.Week());
  // Sets `line` back to 0 as well, so the message below carries the log from its start. This has
  // to come before NewLines.
  player.lobby.Part<AllReceived>()[player.role] = {.week = board.week};
  player.Send(TSM_ACTIVITY_MEDAL{.medal_list = {Describe(player, board)}, .log_list = {NewLines(player, board)}});
}

// When the old board expires, an open screen shows the new one. A computer that sleeps skips days, even whole weeks.
void OnNewDay(Player& player) {
  // A copy, because SendBoard overwrites the entry before the old board is reported as expired.
  const std::int64_t week = player.lobby.Part<AllReceived>()[player.role].week;
  if (!week || week == player.lobby.Week()) return;
  const std::uint32_t expired = BoardOf(player.lobby, week).id;
  SendBoard(player);
  TSM_ACTIVITY_MEDAL_EXPIRED message;
  // With a single board, the old and the new week have the same id. Naming it would expire the
  // board that was just sent.
  if (expired != BoardOf(player.lobby, player.lobby.Week()).id) message.medal_id = {expired};
  player.Send(message);
}

// ---- opening boxes

// This week's board. Refuses any other `id`, and a full board.
Board NeedBoard(const Player& player, std::int64_t id) {
  player.Need(FunctionType::MedalLottery);
  Board board = BoardOf(player.lobby, player.lobby.Week());
  const std::size_t boxes = player.lobby.Part<Draws>().OddsOf(player, board.Draw(), board.week).size();
  // Paid boxes count as if they were open: with eight prizes, five open boxes and three paid ones
  // leave nothing to sell.
  if (id != board.id || OpenBoxes(player, board).size() + std::size_t(Stock(player)) >= boxes)
    throw Refused(eRoom_NotForSale);
  return board;
}

// Doesn't use NeedBoard, which counts paid boxes as taken: a player with five open and three paid
// boxes can't buy another, but must be able to open those three.
void OpenBox(Player& player, const TCM_ACTIVITY_MEDAL& request) {
  player.Need(FunctionType::MedalLottery);
  const Board board = BoardOf(player.lobby, player.lobby.Week());
  Draws& draws = player.lobby.Part<Draws>();
  const auto open = OpenBoxes(player, board);
  if (request.medal_id != board.id || request.client_pos < 1 ||
      request.client_pos > draws.OddsOf(player, board.Draw(), board.week).size() ||
      std::ranges::count(open, request.client_pos, &TMEDALBOX::client_pos))
    throw Refused(eRoom_NotForSale);
  // Paid boxes go first. Without one, the player pays now in the board's currency; play money has
  // to come through the seller in MedalFeature, which fills the stock.
  if (Counter stock = Stock(player); stock > 0)
    --stock;
  else if (board.currency)
    player.Pay(AsSeen({{MoneyItem(board.currency), PriceOf(board, open.size())}}, request.price));
  else
    throw Refused(eRoom_NotForSale);
  // The chosen place has no influence on the prize; it is just stored with it.
  const Won won = draws.Take(player, board.Draw(), 1, board.week).front();
  const GotItems got = player.Give(won.item, {.show = PROTO_ITEMPACK::emItemShowType_None});
  player.lobby.Part<Winnings>().Note(player, board.Draw(), got,
                                     {.run = board.week, .mark = won.row == 1 ? kBestWon : 0});
  player.db.Run("DELETE FROM medal_box WHERE role = ? AND week < ?", player.role, board.week);
  player.db.Run("INSERT INTO medal_box (role, week, place, item, count, id) VALUES (?, ?, ?, ?, ?, ?)", player.role,
                board.week, request.client_pos, won.item.id, won.item.count, won.row);
  // Built after the stock and the table have changed, so it shows the new box and the price of the
  // next one.
  player.Answer(StateOf(player, board));
  if (AnyReplaced(got)) player.Show(got);  // the player owns the prize already
  SendLines(player, NewLines(player, board));
}

}  // namespace

void MedalFeature(Lobby& lobby) {
  lobby.Tables("medal boards",
               {"CREATE TABLE medal_box (role INTEGER, week INTEGER, place INTEGER, item INTEGER, count "
                "INTEGER, id INTEGER, UNIQUE (role, week, place))",
                // Boxes that were paid for were once lost with their week.
                "UPDATE tally SET period = 0 WHERE name = 'medals.stock'"});
  // Ties the draws of all boards to the week, the same number that Describe and OpenBox pass
  // along.
  lobby.Part<Draws>().SetRun("medalboard", [](const Player& player) { return player.lobby.Week(); });
  lobby.OnEnter(SendBoard);
  lobby.OnNewDay(OnNewDay);
  OnServerFileChange(lobby, "medal_boards.tsv", [&lobby] { lobby.ForAll(SendBoard); });
  lobby.OnLeave([](Player& player) { player.lobby.Part<AllReceived>().erase(player.role); });
  lobby.On(OpenBox);
  lobby.On([](Player& player, const TCM_ACTIVITY_MEDAL_LOG& request) {
    const Board board = BoardOf(player.lobby, player.lobby.Week());
    // A request for another board, or without new lines, gets no message.
    TMEDALLOG lines = request.medal_id == board.id ? NewLines(player, board) : TMEDALLOG();
    if (!lines.log_list.empty()) SendLines(player, std::move(lines));
  });
  // The client names the board in its order: "3|4".
  lobby.Part<Charges>().AddSeller({.tag = kMedalBox,
                                   .word = "3|",
                                   .check =
                                       [](const Player& player, const Sale& sale) {
                                         const Board board = NeedBoard(player, sale.Id(0));
                                         if (board.currency) throw Refused(eRoom_NotForSale);
                                         return Offered{.period = board.week};  // each week has its own boxes
                                       },
                                   .give =
                                       [](Player& player, const Sale& sale) {
                                         // Checked again, since the week may have changed after
                                         // the order. The box isn't in the stock yet, so it
                                         // doesn't count against itself.
                                         const Board board = NeedBoard(player, sale.Id(0));
                                         ++Stock(player);
                                         player.Send(StateOf(player, board));
                                       }});
}
