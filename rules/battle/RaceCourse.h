#pragma once

#include "rules/battle/MapSpot.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// A check point by its name, in lower case: "checkpoint_3" is the third along the course. "sub_3_102" is between that
// and the fourth: on branch 1 of two or more, point 2 of that branch, from 0.
struct RacePointInfo {
  RacePointInfo(std::string_view name, MapSpot at);
  std::string Name;
  MapSpot Position;
  int MainPointIndex = -1, SubLineId = -1, SubPointIndex = -1;  // -1: the name tells none
  bool IsSubPoint = false;
  bool IsValid() const { return MainPointIndex != -1 || SubPointIndex != -1 || SubLineId != -1; }
};
using RacePoint = std::shared_ptr<const RacePointInfo>;  // null: none

// A main check point, and the branches that lead from it to the next one. Without branches the way is straight.
class GameRacePointData {
public:
  int Index = 0;
  RacePoint CurMainPointInfo, NextMainPointInfo, LastMainPointInfo;
  bool IsFirstPoint = false, IsOverPoint = false;  // IsOverPoint: passing it completes a lap

  bool IsHaveSubLine() const { return !mDictSubPointDta.empty(); }
  float ToNextMainPointDistance() const;
  // Whether driving this way from a point of this part of the course leads back.
  bool CheckIsRetrograde(MapSpot VehicleMoveDir, const RacePoint& PointInfo) const;
  bool IsOnPointRightByCurPos(MapSpot CurPos, const RacePoint& PointInfo) const;  // ahead of the point, not behind it
  // What is left to drive to the next main point. `PointInfo`: passed last, or where they turned round
  // (`bRetrogradePoint`).
  float GetCurPosToNextMainPointMinDistance(MapSpot CurPos, const RacePoint& PointInfo, bool bRetrogradePoint) const;
  RacePoint Before(const RacePointInfo& sub) const;  // on its branch; null when it isn't linked

private:
  friend class RaceCourse;
  using Line = std::vector<RacePoint>;
  const Line* LineOf(int id) const;
  float Rest(const Line& line, std::size_t from) const;  // to the next main point
  std::map<int, Line> mDictSubPointDta;                  // by line, from 1; each in its order
};

// All check points of a course, which is a ring. The same for the players' games and for the server.
class RaceCourse {
public:
  RaceCourse() = default;
  explicit RaceCourse(const std::vector<RacePointInfo>& points);  // of equal names the first one counts

  RacePoint GetRacePointInfo(std::string_view name) const;              // in any case; null when there is none
  const GameRacePointData* GetGameRacePointData(int PointIndex) const;  // from 1; null when there is none
  const std::vector<GameRacePointData>& Points() const { return mGameRacePointDatas; }
  // The part of the course after the last point that a racer has passed; the first part before they have passed any.
  const GameRacePointData* PartAfter(const RacePoint& last) const;
  std::vector<float> Ways() const;  // metres from each main point to the next

private:
  std::map<std::string, RacePoint, std::less<>> mDictAllPointInfo;
  std::vector<GameRacePointData> mGameRacePointDatas;  // the main points in their order
};

// The check points that one racer has passed. They count in their order; a main point also counts if one or two before
// it were missed, but the first point of a lap can't be missed.
class RaceLaps {
public:
  int RaceCircle = 0;  // complete ones
  RacePoint last;      // passed

  // Whether passing this point counts now. `missed`: the main point before it, which then counts first.
  bool CheckPassPointIsValid(const RaceCourse& course, const RacePoint& point, RacePoint& missed) const;
  // False when it was passed in that lap before.
  bool AddPassedPointInfo(int circle, const RacePoint& point);
  void Forget() { mDictRacePassedPointInfo.clear(); }
  void Pass(const RaceCourse& course, const RacePoint& point);  // now; the course's last main point completes a lap
  const std::map<int, std::vector<RacePoint>>& Passed() const { return mDictRacePassedPointInfo; }  // by lap, from 0

private:
  std::map<int, std::vector<RacePoint>> mDictRacePassedPointInfo;
};
