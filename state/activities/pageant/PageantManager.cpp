/*
 * Works out where the contest stands from the server's info, the tables and the leaderboard,
 * without changing any of them. The rewards for all players together go through Next and
 * ProgressNow, those for the player's own points through StateOf, and the red point joins both.
 * Seats turns the loaded leaderboard into places that also respect the points each bracket asks
 * for. OwnPlace looks for the player there first, and estimates the rank only if they aren't among
 * the loaded ones.
 */
#include "state/activities/pageant/PageantManager.h"

#include "rules/activities/PageantPlaces.h"
#include "rules/activities/TaskStatus.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/RankBoard.h"
#include "tables/row_names.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <algorithm>
#include <set>

namespace {
bool IsUnlocked() { return FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::Pageant)); }
}  // namespace

bool PageantManager::IsShowPageant() const {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  // The beginning is included and the end is not. IsOpenPageant differs only in its earlier end,
  // so between the two ends rewards are still shown but no points are earned.
  return info && now >= info->activity_begin && now < info->activity_show_end && IsUnlocked();
}
bool PageantManager::IsOpenPageant() const {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  return info && now >= info->activity_begin && now < info->activity_end && IsUnlocked();
}

bool PageantManager::IsOver() const {
  // An end of 0 counts as not set. Unlike the two methods above, this doesn't depend on the
  // unlocking.
  return info && info->activity_show_end && GlobalDatas::Datas().CurServerTime() >= info->activity_show_end;
}

std::int64_t PageantManager::Ends() const {
  if (!info) return 0;
  return GlobalDatas::Datas().CurServerTime() < info->activity_end ? info->activity_end : info->activity_show_end;
}

std::int64_t PageantManager::WayEnd() {
  const auto way = PageantWay();
  return way.empty() ? 0 : way.back()->serverintegral;
}

const StdPageantserveraward* PageantManager::Next() const {
  const auto way = PageantWay();
  // Before info has arrived no reward counts as claimed, so the first row is returned.
  for (const StdPageantserveraward* row : way)
    if (!info || !std::ranges::count(info->reward_list, std::uint32_t(row->id))) return row;
  return way.empty() ? nullptr : way.back();
}

PageantManager::Progress PageantManager::ProgressNow() const {
  const StdPageantserveraward* next = Next();
  // Next also returns the last row when everything is claimed, so only a look at the claimed list
  // tells that case from a reward that is still due.
  if (!next || (info && std::ranges::count(info->reward_list, std::uint32_t(next->id)))) return Progress::ReceivedAll;
  // The player's own points are tested first: if both scores are too low, SelfScoreNotEnough is
  // the answer.
  if (std::cmp_less(Points(), next->Forintegral)) return Progress::SelfScoreNotEnough;
  return std::cmp_less(reached, next->serverintegral) ? Progress::WorldScoreNotEnough : Progress::CanReceive;
}

std::uint32_t PageantManager::StateOf(const StdPageantpoints& row) const {
  if (std::cmp_less(Points(), row.Forintegral)) return kTaskRuns;
  return std::ranges::count(info->score_reward, std::uint32_t(row.id)) ? kTaskClaimed : kTaskWaits;
}

bool PageantManager::PointsWait() const {
  return std::ranges::any_of(GetMetaDataMap<StdPageantpoints>(),
                             [this](const StdPageantpoints& row) { return StateOf(row) == kTaskWaits; });
}
bool PageantManager::IsShowRedPoint() const {
  // IsShowPageant has to come first: it ensures that info is there when PointsWait reads the
  // claimed rewards.
  return IsShowPageant() && (ProgressNow() == Progress::CanReceive || PointsWait());
}

std::vector<PageantManager::Seat> PageantManager::Seats() {
  constexpr std::uint32_t kShownFree = 20;
  const RankBoard& board = RankBoards::Ins().Of(BoardId::Pageant);
  if (board.places.empty() && board.answered == 0) return {};  // all places would seem to be free
  // Whoever has moved since then has left a place that somebody else has now: it counts, or all after it would move up.
  std::vector<const RankBoard::Entry*> entries;
  std::vector<std::uint32_t> points;
  for (const std::uint32_t known = board.Known(); const auto& [rank, entry] : board.places) {
    if (rank > known) break;
    // Both vectors grow together, as places[i] below belongs to entries[i].
    entries.push_back(&entry);
    points.push_back(entry.score);
  }
  const std::vector<std::uint32_t> places = PageantPlaces(points);
  std::vector<Seat> seats;
  std::set<std::uint32_t> taken;
  for (std::size_t i = 0; i < entries.size(); ++i) {
    if (!places[i]) continue;
    // An entry without a player gets no seat, but its place is still marked as taken, so it isn't
    // offered as free below.
    if (!entries[i]->who.empty()) seats.push_back({places[i], entries[i]->score, entries[i]->who});
    taken.insert(places[i]);
  }
  // If 1 and 3 are taken, place 2 is added with no name and the points that its bracket asks for.
  // Places without a bracket are left out.
  for (std::uint32_t place = 1; place <= kShownFree; ++place)
    if (const StdPageant* bracket = taken.contains(place) ? nullptr : PageantBracket(place))
      seats.push_back({place, std::uint32_t(bracket->Forintegral)});
  // The free places were appended after the players, so they have to be sorted in.
  std::ranges::sort(seats, {}, &Seat::place);
  return seats;
}

std::uint32_t PageantManager::OwnPlace() {
  std::uint32_t last = 0;  // rank of the last player who is loaded
  for (const Seat& seat : Seats()) {
    if (seat.who.empty()) continue;
    if (seat.who == GlobalDatas::Datas().Uid) return seat.place;
    last = seat.place;
  }
  // The leaderboard isn't loaded as far as the player. Since ranks require points, they can be lower than their place
  // on it: those between the last loaded player and this one follow each other.
  const RankBoard& board = RankBoards::Ins().Of(BoardId::Pageant);
  if (!board.ownPlace) return 0;  // even if the last bracket asks for no points
  const std::uint32_t own[] = {board.ownScore};
  const std::uint32_t first = PageantPlaces(own).front(), known = board.Known();
  if (!first) return 0;
  // With 100 known ranks, the last loaded player at place 90 and an own rank of 130, the result is
  // 90 + 130 - 100 = 120. It is never better than first, the place that the player's points would
  // get on their own.
  return std::max(first, board.ownPlace > known ? last + board.ownPlace - known : board.ownPlace);
}
