/*
 * Keeps the rankings that the server has told, page by page, and asks for what is lacking. Show
 * and More send requests, the answers for players and guilds meet in the last Take, and changed
 * then reports the board, whose Entries can be read. All of it works on boards_, where a board
 * comes into being at first access.
 */
#include "match/RankBoard.h"

#include "base/Clock.h"
#include "match/Rankings.h"
#include "net/session/NetSubsystem.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

namespace {

constexpr double kFresh = 20;  // s

void AskForPlaces(std::uint32_t board, std::uint32_t from, std::uint32_t to) {
  if (RankBoards::IsOfGuilds(board))
    NetSubsystem::Send(PROTO_ARMY_FRAME::TCM_ARMY_BATTLE_RANK{.RankID = board, .FromIdx = from, .ToIdx = to});
  else
    DepotStageEvent::SendToServerGetRankInfo(board, from, to);
}

}  // namespace

std::vector<RankBoard::Entry> RankBoard::Entries() const {
  std::vector<Entry> all;
  for (const auto& [place, entry] : places) {
    // With places 1, 2 and 4 known, the first two are returned, and 4 waits until 3 arrives.
    if (place != all.size() + 1) break;  // what lies between is still on its way
    all.push_back(entry);
  }
  return all;
}

void RankBoards::Show(std::uint32_t board, std::uint32_t page) {
  RankBoard& one = boards_[board];
  // An answered of 0 means that no answer has come yet. A recent one is simply reported again
  // without a request.
  if (one.answered > 0 && Clock::Now() - one.answered <= kFresh) return changed(board);
  // The old places stay readable until the new first page arrives; Take clears them then.
  one.anew = true;
  AskForPlaces(board, 1, page);
}

bool RankBoards::More(std::uint32_t board, std::uint32_t page) {
  const auto* row = GetMetaData<StdRank>(board);
  const auto next = std::uint32_t(boards_[board].Entries().size()) + 1;
  // With 20 places known, pages of 20 and a shownum of 50, this asks for 21 to 40. A board without
  // a row gives 0, and nothing is asked.
  const std::uint32_t last = row ? std::min(next + page - 1, std::uint32_t(row->shownum)) : 0;
  if (last < next + 1) return false;
  AskForPlaces(board, next, last);
  return true;
}

void RankBoards::SetOwnScore(std::uint32_t board, std::uint32_t score) {
  if (std::exchange(boards_[board].ownScore, score) != score) changed(board);
}

void RankBoards::Take(const PROTO_RANK::TSM_RANK_RESULT& told) {
  std::vector<RankBoard::Entry> entries;
  for (const auto& one : told.player_list) entries.push_back({one.role_id, one.rank_value, one.rank_idx});
  Take(told.rank_id, told.rank_idx, told.rank_value, std::move(entries));
}
void RankBoards::Take(const PROTO_ARMY_FRAME::TSM_ARMY_BATTLE_RANK& told) {
  std::vector<RankBoard::Entry> entries;
  for (const auto& one : told.ArmyRankDataList) entries.push_back({one.ArmyID, one.Score, one.RankIdx});
  Take(told.RankID, told.RankIdx, told.RankValue, std::move(entries));
}

// Answers may come in any order, and the ranking may have moved between them: each place has who was told last.
void RankBoards::Take(std::uint32_t id, std::uint32_t ownPlace, std::uint32_t ownScore,
                      std::vector<RankBoard::Entry> entries) {
  RankBoard& board = boards_[id];
  // A late answer for a further page must not clear the board, so only one that begins at place 1,
  // or an empty one, does.
  if (board.anew && (entries.empty() || entries.front().place == 1)) {
    board.places.clear();
    board.anew = false;
  }
  for (RankBoard::Entry& one : entries) {
    // Somebody who rose from 21 to 19 between two answers would otherwise stand in both places.
    std::erase_if(board.places, [&](const auto& known) { return known.second.who == one.who; });
    board.places[one.place] = std::move(one);
  }
  board.ownPlace = ownPlace;
  board.ownScore = ownScore;
  board.answered = Clock::Now();
  changed(id);
}
