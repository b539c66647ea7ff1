#include "state/match/RankBoard.h"

#include "base/Clock.h"
#include "net/session/NetSubsystem.h"
#include "state/activities/ActivityDatas.h"
#include "state/match/Rankings.h"
#include "state/social/guild/LegionDataMod.h"
#include "tables/row_names.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace {

constexpr double kCacheTime = 20;       // s after which a ranking is requested again
constexpr std::uint32_t kAtOnce = 100;  // places that the server sends at most

// The last place that a ranking shows.
std::uint32_t LastPlace(std::uint32_t board) {
  constexpr int kUsual = 1000;  // of boards for which the tables don't say it, such as those of events
  const auto* row = GetMetaData<StdRank>(board);
  return std::uint32_t(row && row->shownum > 0 ? row->shownum : kUsual);
}
std::uint32_t FirstPage(std::uint32_t board, std::uint32_t page) {
  constexpr int kWhole = 1;  // StdRank::type
  const auto* row = GetMetaData<StdRank>(board);
  return row && row->type == kWhole ? LastPlace(board) : std::min(page, LastPlace(board));
}

}  // namespace

std::vector<RankBoard::Entry> RankBoard::Entries() const {
  std::vector<Entry> all;
  const std::uint32_t known = Known();  // after it there are places that haven't arrived yet
  for (const auto& [place, entry] : places)
    if (place <= known && !entry.who.empty()) all.push_back(entry);
  return all;
}

std::uint32_t RankBoard::Known() const {
  std::uint32_t known = 0;
  for (const auto& [place, entry] : places)
    if (place == known + 1) known = place;
  return known;
}

std::vector<RankBoard::Entry> RankBoard::Read(const std::vector<PROTO_RANK::TRANK_PLAYER>& players) {
  std::vector<Entry> entries;
  for (const PROTO_RANK::TRANK_PLAYER& one : players) entries.push_back({one.role_id, one.rank_value, one.rank_idx});
  return entries;
}

void RankBoards::AskForPlaces(std::uint32_t board, std::uint32_t course, std::uint32_t from, std::uint32_t to) const {
  if (const auto own = questions_.find(board); own != questions_.end())
    own->second(from, to);
  else if (board == BoardId::Guilds)
    NetSubsystem::Send(PROTO_ARMY_FRAME::TCM_RANK_REQUEST{.from_idx = from, .count = to});
  else if (IsOfGuilds(board))
    NetSubsystem::Send(PROTO_ARMY_FRAME::TCM_ARMY_BATTLE_RANK{.RankID = board, .FromIdx = from, .ToIdx = to});
  else
    DepotStageEvent::SendToServerGetRankInfo(board, from, to, course);
}

void RankBoards::Show(std::uint32_t board, std::uint32_t page, std::uint32_t course) {
  RankBoard& one = boards_[{board, course}];
  if (one.answered > 0 && !one.outdated && Clock::Now() - one.answered <= kCacheTime) return changed(board);
  one.renewed = 1;
  if (const std::uint32_t last = FirstPage(board, page)) AskForPlaces(board, course, 1, last);
}

void RankBoards::ShowAnew(std::uint32_t board, std::uint32_t course) {
  RankBoard& one = boards_[{board, course}];
  const std::uint32_t last =
      std::min(std::max(kPage, one.Known()), LastPlace(board));  // which the player may be reading
  one.outdated = true;
  one.renewed = 1;
  for (std::uint32_t from = 1; from <= last; from += kAtOnce)
    AskForPlaces(board, course, from, std::min(from + kAtOnce - 1, last));
}

void RankBoards::Expire() {
  for (auto& [key, board] : boards_) board.outdated = true;
}

bool RankBoards::More(std::uint32_t board, std::uint32_t page, std::uint32_t course) {
  const std::uint32_t next = boards_[{board, course}].Known() + 1;
  const std::uint32_t last = std::min(next + page - 1, LastPlace(board));
  if (last < next) return false;
  AskForPlaces(board, course, next, last);
  return true;
}

// While an ended one is still displayed, the next may run already. The messages don't say which one they are about.
std::uint32_t RankBoards::OfCollection() {
  const ActivityDatas::Activity* event = nullptr;
  for (const ActivityDatas::Activity& one : ActivityDatas::Ins().activityList)
    if (one.activity_type == PROTO_ACTIVITY::EACTIVITY_LEGION &&
        (!event || (!ActivityDatas::ActivityIsOpen(*event) && ActivityDatas::ActivityIsOpen(one))))
      event = &one;
  return event ? event->cumstom_param : 0;
}
bool RankBoards::IsOfGuilds(std::uint32_t board) {
  return board == BoardId::Guilds || board == BoardId::GuildWarWeek || board == BoardId::GuildWarMonth ||
         (board && board == OfCollection());
}

void RankBoards::SetOwnScore(std::uint32_t board, std::uint32_t score) {
  if (std::exchange(boards_[{board, 0}].ownScore, score) != score) changed(board);
}

void RankBoards::Take(const PROTO_RANK::TSM_RANK_RESULT& message) {
  const auto& keys = message.param_list;  // their sum names the list
  const std::uint32_t course = message.rank_id == BoardId::Races ? std::accumulate(keys.begin(), keys.end(), 0u) : 0;
  Take({message.rank_id, course}, message.rank_idx, message.rank_value, RankBoard::Read(message.player_list));
}
void RankBoards::Take(const PROTO_ARMY_FRAME::TSM_ARMY_BATTLE_RANK& message) {
  std::vector<RankBoard::Entry> entries;
  for (const auto& one : message.ArmyRankDataList) entries.push_back({one.ArmyID, one.Score, one.RankIdx});
  Take({message.RankID, 0}, message.RankIdx, message.RankValue, std::move(entries));
}
void RankBoards::Take(const PROTO_ARMY_FRAME::TSM_RANK_RESULT& guilds) {
  std::vector<RankBoard::Entry> entries;
  for (const auto& one : guilds.List) entries.push_back({one.ID, one.Level, one.Rank});
  const auto& own = LegionDataMod::Ins();
  const bool has = own.Exist(), known = has && own.Info;  // other servers may send it only with the guild's screen
  std::uint32_t place = known ? own.Info->Rank : 0, level = known ? own.Info->Level : 0;
  // The guild's own record is older than the list. This may be a further page of that.
  const RankBoard& board = boards_[{BoardId::Guilds, 0}];
  const auto listed = std::ranges::find(entries, own.Id, &RankBoard::Entry::who);
  if (has && listed != entries.end()) {
    place = listed->place;
    level = listed->score;
  } else if (has && board.renewed != 1 && board.ownPlace) {
    place = board.ownPlace;
    level = board.ownScore;
  }
  Take({BoardId::Guilds, 0}, place, level, std::move(entries));
}

// Answers may arrive in any order, and the ranking may have changed between them: the latest answer counts for each
// place. Whoever has moved leaves an empty place, since it isn't known who has it now.
void RankBoards::Take(Key key, std::uint32_t ownPlace, std::uint32_t ownScore, std::vector<RankBoard::Entry> entries) {
  std::erase_if(entries, [](const RankBoard::Entry& one) { return one.place == 0; });  // the own guild, without a place
  RankBoard& board = boards_[key];
  if (board.renewed && (entries.empty() || entries.front().place == board.renewed)) {
    const bool more = entries.size() == kAtOnce;  // until then, the old ones stay
    const std::uint32_t next = board.renewed + kAtOnce;
    board.places.erase(board.places.lower_bound(board.renewed),
                       more ? board.places.lower_bound(next) : board.places.end());
    board.renewed = more ? next : 0;
  }
  for (RankBoard::Entry& one : entries) {
    for (auto& [place, known] : board.places)
      if (known.who == one.who) known.who.clear();
    board.places[one.place] = std::move(one);
  }
  board.ownPlace = ownPlace;
  board.ownScore = ownScore;
  board.answered = Clock::Now();
  board.outdated = false;
  changed(key.first);
}
