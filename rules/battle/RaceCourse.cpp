/*
 * Builds a race course from named points and follows a racer along it. RaceCourse groups the
 * points by the numbers in their names into parts, each a main point with its branches, and links
 * the parts into a ring. GameRacePointData tells for one part which direction is forward and how
 * far the next main point is. RaceLaps records the points passed in each lap:
 * CheckPassPointIsValid judges a point, while Pass records it without a check. Points are compared
 * by pointer, so they must come from the same course.
 */
#include "rules/battle/RaceCourse.h"

#include "base/Number.h"

#include <algorithm>
#include <ranges>

namespace {

constexpr std::string_view CHECK_POINT_PREFIX = "checkpoint_", SUB_POINT_PREFIX = "sub_";
constexpr int kLine = 100;  // a branch point's number: line * 100 + point

std::string Lower(std::string_view text) {
  std::string lower(text);
  for (char& letter : lower)
    if (letter >= 'A' && letter <= 'Z') letter = char(letter - 'A' + 'a');
  return lower;
}

MapSpot Way(MapSpot from, MapSpot to) { return to - from; }
float Distance(MapSpot a, MapSpot b) { return Length(a - b); }
// The cosine of the angle between two directions; below 0 if they are opposed.
float Along(MapSpot way, MapSpot other) {
  const float length = Length(way) * Length(other);
  // A direction of length 0 has no angle; 0 avoids the division and means neither along nor
  // opposed.
  return length > 0 ? Dot(way, other) / length : 0;
}

}  // namespace

RacePointInfo::RacePointInfo(std::string_view name, MapSpot at) : Name(Lower(name)), Position(at) {
  // Views the lowered member, not the parameter, so the prefixes match in upper case too.
  const std::string_view text = Name;
  if (text.starts_with(CHECK_POINT_PREFIX)) {
    MainPointIndex = ReadNumber<int>(text.substr(CHECK_POINT_PREFIX.size())).value_or(-1);
  } else if (text.starts_with(SUB_POINT_PREFIX)) {
    const std::string_view numbers = text.substr(SUB_POINT_PREFIX.size());
    const std::size_t gap = numbers.find('_');
    // "sub_3" and "sub_3_" lack a point number, and keep the default indices.
    if (gap == numbers.npos || gap + 1 == numbers.size()) return;
    const int number = ReadNumber<int>(numbers.substr(gap + 1)).value_or(0);
    MainPointIndex = ReadNumber<int>(numbers.substr(0, gap)).value_or(0);
    SubLineId = number / kLine;
    SubPointIndex = number % kLine;
    IsSubPoint = true;
  }
}

// ---- GameRacePointData: a main point and its branches

float GameRacePointData::ToNextMainPointDistance() const {
  return CurMainPointInfo && NextMainPointInfo ? Distance(CurMainPointInfo->Position, NextMainPointInfo->Position) : 0;
}

const GameRacePointData::Line* GameRacePointData::LineOf(int id) const {
  const auto line = mDictSubPointDta.find(id);
  return line == mDictSubPointDta.end() ? nullptr : &line->second;
}

// The point that comes before this one on its branch: the main point if it is the first, null if
// the branch or the point is unknown.
RacePoint GameRacePointData::Before(const RacePointInfo& sub) const {
  const Line* line = LineOf(sub.SubLineId);
  if (!line) return {};
  const auto at = std::ranges::find(*line, sub.SubPointIndex, [](const RacePoint& one) { return one->SubPointIndex; });
  if (at == line->end()) return {};
  return at == line->begin() ? CurMainPointInfo : *std::prev(at);
}

// Backwards means more than 90 degrees off the way ahead. That way leads to the next main point,
// from a main point with branches to the start of any of them, and on a branch to its next point.
bool GameRacePointData::CheckIsRetrograde(MapSpot VehicleMoveDir, const RacePoint& PointInfo) const {
  if (!CurMainPointInfo || !NextMainPointInfo) return false;
  const MapSpot here = CurMainPointInfo->Position;
  if (!PointInfo || !IsHaveSubLine()) return Along(VehicleMoveDir, Way(here, NextMainPointInfo->Position)) < 0;
  if (!PointInfo->IsSubPoint)  // one branch in this direction is enough
    return std::ranges::none_of(mDictSubPointDta | std::views::values, [&](const Line& line) {
      return Along(VehicleMoveDir, Way(here, line.front()->Position)) > 0;
    });
  const Line* line = LineOf(PointInfo->SubLineId);
  if (!line) return false;
  // Branches are sorted, so the first higher number is the next point, even if numbers are left
  // out. After the last point comes the next main point.
  const auto next =
      std::ranges::find_if(*line, [&](const RacePoint& one) { return one->SubPointIndex > PointInfo->SubPointIndex; });
  const MapSpot goal = (next == line->end() ? NextMainPointInfo : *next)->Position;
  return Along(VehicleMoveDir, Way(PointInfo->Position, goal)) < 0;
}

// Treats the way from the point to the vehicle as a direction of movement: if that isn't
// backwards, the vehicle is beyond the point.
bool GameRacePointData::IsOnPointRightByCurPos(MapSpot CurPos, const RacePoint& PointInfo) const {
  const RacePoint& from = PointInfo && PointInfo->IsSubPoint && IsHaveSubLine() ? PointInfo : CurMainPointInfo;
  return from && !CheckIsRetrograde(Way(from->Position, CurPos), PointInfo);
}

// The way along a branch from its point at position `from` to the next main point. With three
// points and `from` 1, it adds the way from the second to the third and from there to the main
// point.
float GameRacePointData::Rest(const Line& line, std::size_t from) const {
  float rest = 0;
  for (; from < line.size(); ++from)
    rest += Distance(line[from]->Position, (from + 1 < line.size() ? line[from + 1] : NextMainPointInfo)->Position);
  return rest;
}

float GameRacePointData::GetCurPosToNextMainPointMinDistance(MapSpot CurPos, const RacePoint& PointInfo,
                                                             bool bRetrogradePoint) const {
  if (!CurMainPointInfo || !NextMainPointInfo) return 0;
  const float toThis = Distance(CurPos, CurMainPointInfo->Position);
  // Without a passed point, the goal is this part's own main point.
  if (!PointInfo) return toThis;
  const bool behind = bRetrogradePoint && !IsOnPointRightByCurPos(CurPos, PointInfo);
  // A vehicle behind the main point must first return to it: 10 metres behind, with 100 to the
  // next one, makes 110.
  if (!IsHaveSubLine())
    return behind ? toThis + ToNextMainPointDistance() : Distance(CurPos, NextMainPointInfo->Position);
  if (PointInfo->IsSubPoint) {
    const Line* line = LineOf(PointInfo->SubLineId);
    const auto at = line ? std::ranges::find(*line, PointInfo) : Line::const_iterator{};
    if (!line || at == line->end()) return 0;
    // The position on a branch is estimated from its point: if 80 metres remain from there, a
    // vehicle 5 metres away has 75 left, or 85 if it is behind.
    const float away = Distance(CurPos, PointInfo->Position), rest = Rest(*line, std::size_t(at - line->begin()));
    return behind ? rest + away : rest - away;
  }
  // At the main point the branch isn't chosen yet, so the longest one counts.
  float longest = 0;
  for (const auto& [id, line] : mDictSubPointDta)
    longest = std::max(longest,
                       Rest(line, 0) + Distance(behind ? CurMainPointInfo->Position : CurPos, line.front()->Position));
  return longest + (behind ? toThis : 0);
}

// ---- RaceCourse

RaceCourse::RaceCourse(const std::vector<RacePointInfo>& points) {
  // Sorted by number, so the parts come out in driving order, however the points are listed.
  std::map<int, GameRacePointData> mains;
  for (const RacePointInfo& point : points) {
    const auto [known, added] = mDictAllPointInfo.emplace(point.Name, std::make_shared<RacePointInfo>(point));
    // Of several points with one name, the first counts. An invalid point can be found by name,
    // but belongs to no part.
    if (!added || !point.IsValid()) continue;
    GameRacePointData& main = mains[point.MainPointIndex];
    if (!point.IsSubPoint)
      main.CurMainPointInfo = known->second;
    else if (point.SubLineId > 0)
      main.mDictSubPointDta[point.SubLineId].push_back(known->second);
  }
  for (auto& [index, main] : mains) {
    if (!main.CurMainPointInfo) continue;  // branches without a main point
    main.Index = index;
    // Before, CheckIsRetrograde and Rest rely on this order.
    for (auto& line : main.mDictSubPointDta | std::views::values)
      std::ranges::sort(line, {}, [](const RacePoint& one) { return one->SubPointIndex; });
    mGameRacePointDatas.push_back(std::move(main));
  }
  const std::size_t count = mGameRacePointDatas.size();
  // Neighbours can be linked only once all parts are in place. The last part leads back to the
  // first; adding `count` keeps the unsigned index from going below 0: with 5 parts, the one
  // before part 0 is 4.
  for (std::size_t i = 0; i < count; ++i) {
    GameRacePointData& main = mGameRacePointDatas[i];
    main.LastMainPointInfo = mGameRacePointDatas[(i + count - 1) % count].CurMainPointInfo;
    main.NextMainPointInfo = mGameRacePointDatas[(i + 1) % count].CurMainPointInfo;
    main.IsFirstPoint = i == 0;
    main.IsOverPoint = i + 1 == count;
  }
}

RacePoint RaceCourse::GetRacePointInfo(std::string_view name) const {
  const auto found = mDictAllPointInfo.find(Lower(name));
  return found == mDictAllPointInfo.end() ? nullptr : found->second;
}

const GameRacePointData* RaceCourse::GetGameRacePointData(int PointIndex) const {
  const auto found = std::ranges::find(mGameRacePointDatas, PointIndex, &GameRacePointData::Index);
  return found == mGameRacePointDatas.end() ? nullptr : &*found;
}

const GameRacePointData* RaceCourse::PartAfter(const RacePoint& last) const {
  return GetGameRacePointData(last ? last->MainPointIndex : 1);
}

std::vector<float> RaceCourse::Ways() const {
  std::vector<float> ways;
  for (const GameRacePointData& part : mGameRacePointDatas) ways.push_back(part.ToNextMainPointDistance());
  return ways;
}

// ---- RaceLaps: the points that a racer has passed

bool RaceLaps::CheckPassPointIsValid(const RaceCourse& course, const RacePoint& point, RacePoint& missed) const {
  missed = nullptr;
  const GameRacePointData* main = point ? course.GetGameRacePointData(point->MainPointIndex) : nullptr;
  if (!main) return false;
  const auto lap = mDictRacePassedPointInfo.find(RaceCircle);
  // Nothing is recorded for this lap yet, so it must begin in the first part, on its main point or
  // a branch.
  if (lap == mDictRacePassedPointInfo.end()) return main->IsFirstPoint;
  const auto passed = [&](const RacePoint& one) { return one && std::ranges::count(lap->second, one) > 0; };
  if (passed(point)) return false;
  // Branch points may be skipped: the previous main point is enough.
  if (passed(main->LastMainPointInfo)) return true;
  if (point->IsSubPoint) return passed(main->Before(*point));
  // A main point may be skipped if the new one is at most 3 ahead. After main point 4, number 6 is
  // valid and `missed` is 5; number 8 is not, but `missed` is set all the same.
  missed = main->LastMainPointInfo;
  const int ahead = point->MainPointIndex - (last ? last->MainPointIndex : 0);
  return ahead >= 1 && ahead <= 3;
}

bool RaceLaps::AddPassedPointInfo(int circle, const RacePoint& point) {
  if (!point) return false;
  // Creates the record of the lap if needed; from then on CheckPassPointIsValid no longer asks for
  // the first part.
  std::vector<RacePoint>& lap = mDictRacePassedPointInfo[circle];
  if (std::ranges::count(lap, point) > 0) return false;
  lap.push_back(point);
  return true;
}

// `point` must not be null, as its index is read below.
void RaceLaps::Pass(const RaceCourse& course, const RacePoint& point) {
  AddPassedPointInfo(RaceCircle, point);
  last = point;
  const GameRacePointData* main = course.GetGameRacePointData(point->MainPointIndex);
  // Comes after the point is recorded, so that the last main point closes its own lap and the next
  // one starts empty.
  if (main && main->IsOverPoint && !point->IsSubPoint) ++RaceCircle;
}
