/*
 * Turns a list of ground points into a chain of motion pieces. For each point, Planner::Reach
 * first brings the vehicle to face it, then drives there and, if an arc fits, rounds the corner
 * onto the next leg. Each new piece starts from the end of the last one in `ops`, so the order in
 * which pieces are added is the order of driving, and later steps read their position and heading
 * from `ops.back()`. Where no arc can be placed, the plan falls back to turning on the spot or
 * stopping at the point.
 */
#include "battle/movement/PathPlan.h"

#include "core/util/Geometry.h"

#include <algorithm>
#include <optional>

using engine::Vec3;
using GameUtil::Flat, GameUtil::GetAngleVector, GameUtil::GetVectorAngle;

float CalcTGLine(float destAngle, float initAngle, float accAngle, float maxVAngle, TurnDir turnDir) {
  constexpr float kShare = 0.9f;  // the rest of the turn happens after the arc
  // The smaller angle between the headings. If the arc goes the other way round, it covers the
  // rest of the circle: from 350 to 20 degrees that is 30 one way and 330 the other.
  const float turn = GameUtil::Abs(GetTurnDegree(GameUtil::Angle0To360(initAngle), GameUtil::Angle0To360(destAngle)));
  const float way =
      turnDir == GetTurnDir(GameUtil::Angle0To360(initAngle), GameUtil::Angle0To360(destAngle)) ? turn : 360 - turn;
  // The turn starts with no turning speed, gains speed up to maxVAngle and doesn't brake at its
  // end.
  return CalcResultTimeOfAccMotion(accAngle, 0, maxVAngle, 0, way, 0).duration * kShare;
}

namespace {

// Plans a path section by section.
class Planner {
public:
  Planner(const PathStart& start, const PathMotor& motor) : motor_(motor) {
    // A first piece without duration that stands at the start. It gives Next() and `ops.back()`
    // something to build on, and it stays in the result, so even an empty path yields one piece.
    PathMoveOp& first = ops.emplace_back();
    first.StartPos = first.DestPos = Flat(start.pos);
    first.StartDir = first.DestDir = GameUtil::Get2DDir(start.dir);
    first.StartVA = first.DestVA = start.turn;
    first.StartVS = first.DestVS = start.speed;
  }
  void Reach(Vec3 point, Vec3 next, bool turnFirst);
  std::vector<PathMoveOp> ops;

private:
  // Where and how fast a corner is taken. The vehicle drives `before` metres, goes on at constant
  // speed for the distance from `end` to `crossing`, and then begins the arc.
  struct Corner {
    float before, entrySpeed;  // distance to the start of the arc, and the speed there
    Vec3 end, crossing;        // end of the arc, and where that meets the next leg if the arc is shifted forwards
    int attempts;
  };
  // Takes over place, direction, speed and end time of the last piece; the caller fills in the
  // rest before adding it.
  PathMoveOp Next() const {
    PathMoveOp op;
    op.ConnectToPre(ops.back());
    return op;
  }
  void Turn(Vec3 dir);
  void Straight(Vec3 to, bool over, float endSpeed, bool back = false, float share = 1, bool coast = false);
  void Arc(TurnDir dir, float time, Vec3 to, Vec3 destDir, float maxSpeed, float accSpeed);
  Vec3 ArcEnd(float speed, float accSpeed, float maxSpeed, Vec3 pos, Vec3 forward, TurnDir dir, float time) const;
  void FaceSlightly(Vec3 towards, float dist);
  void FaceForward(Vec3 point, Vec3 towards);
  void FaceBehind(Vec3 point, Vec3 towards);
  std::optional<Corner> FindTGLineCrossPoint(Vec3 point, Vec3 next, TurnDir dir, float time) const;

  const PathMotor motor_;
};

constexpr float kSlow = 0.3f;  // fraction of the top speed while manoeuvring

// Where the line through a point crosses the segment between `from` and `to`.
std::optional<Vec3> CrossesWay(Vec3 point, Vec3 along, Vec3 from, Vec3 to) {
  // The line reaches this many metres to both sides of the point, so a crossing further away
  // counts as none.
  constexpr float kFar = 100;
  return GameUtil::IsLineSegmentCrossed(point + along * kFar, point - along * kFar, from, to);
}

void Planner::Turn(Vec3 dir) {
  PathMoveOp op = Next();
  // On the spot the vehicle has no driving speed, whatever the previous piece ended with. DestVS
  // keeps its 0, so the next piece starts from rest.
  op.StartVS = 0;
  op.AccVAngle = motor_.accAngle;
  op.MaxAngle = motor_.maxAngle;
  op.DestPos = op.StartPos;
  op.DestDir = dir;
  const float from = GetVectorAngle(op.StartDir), to = GetVectorAngle(dir);
  op.TurnDir = GetTurnDir(from, to);
  const AccMotion motion = CalcResultTimeOfAccMotion(op.AccVAngle, op.StartVA, op.MaxAngle, 0,
                                                     GameUtil::Abs(GameUtil::DeltaAngle(from, to)), 0);
  op.DuringTime = motion.duration;
  op.AccTime = motion.accTime;
  ops.push_back(op);
}

// `share`: fraction of the top speed. `coast`: keeps the current speed.
void Planner::Straight(Vec3 to, bool over, float endSpeed, bool back, float share, bool coast) {
  PathMoveOp op = Next();
  op.bOver = over;
  op.bBackRuning = back;
  op.StartVA = 0;
  op.AccVSpeed = coast ? 0 : motor_.accSpeed;
  op.DecVSpeed = coast ? 0 : motor_.decSpeed;
  op.MaxSpeed = motor_.maxSpeed * share;
  op.DestPos = to;
  // The facing stays the same, also when driving backwards.
  op.DestDir = op.StartDir;
  const float limit = over ? 0 : endSpeed;
  const AccMotion motion = CalcResultTimeOfAccMotion(op.AccVSpeed, op.StartVS, op.MaxSpeed, op.DecVSpeed,
                                                     Distance(Flat(op.StartPos), Flat(to)), limit);
  op.DuringTime = motion.duration;
  op.AccTime = motion.accTime;
  // When the piece can brake, it is planned to end at the limit. A coasting piece has no
  // deceleration and ends with the speed it arrives at.
  op.DestVS = op.DecVSpeed != 0 ? limit : motion.endSpeed;
  ops.push_back(op);
}

void Planner::Arc(TurnDir dir, float time, Vec3 to, Vec3 destDir, float maxSpeed, float accSpeed) {
  PathMoveOp op = Next();
  op.AccVAngle = motor_.accAngle;
  op.AccVSpeed = accSpeed;
  op.MaxSpeed = maxSpeed;
  op.MaxAngle = motor_.maxAngle;
  op.TurnDir = dir;
  op.DuringTime = time;
  // The end is given by the caller and not computed here, because the arc may have been shifted
  // after ArcEnd worked it out.
  op.DestPos = to;
  op.DestDir = destDir;
  op.DestVS = std::min(maxSpeed, op.StartVS + accSpeed * time);
  ops.push_back(op);
}

Vec3 Planner::ArcEnd(float speed, float accSpeed, float maxSpeed, Vec3 pos, Vec3 forward, TurnDir dir,
                     float time) const {
  return TurnMotion({.speed = speed,
                     .accSpeed = accSpeed,
                     .accAngle = motor_.accAngle,
                     .maxSpeed = maxSpeed,
                     .maxAngle = motor_.maxAngle,
                     .pos = pos,
                     .forward = forward,
                     .dir = dir})
      .GetDestPos(time);
}

// Drives half the distance while turning slightly.
void Planner::FaceSlightly(Vec3 towards, float dist) {
  PathMoveOp op = Next();
  // Reach plans the other half afterwards. For a point 12 m away, the vehicle changes its heading
  // over the first 6 m and has 6 m left for a straight way or a corner.
  op.DestPos = op.StartPos + towards * (dist * 0.5f);
  op.DestDir = towards;
  op.AccVSpeed = motor_.accSpeed;
  op.MaxSpeed = motor_.maxSpeed;
  const AccMotion motion = CalcResultTimeOfAccMotion(op.AccVSpeed, op.StartVS, op.MaxSpeed, 0, dist * 0.5f, 0);
  op.DuringTime = motion.duration;
  op.DestVS = motion.endSpeed;
  op.AccTime = motion.accTime;
  op.TurnDir = TurnDir::ApproximateLine;
  ops.push_back(op);
}

// Reverses far enough for the following arc to end on the line to the point.
void Planner::FaceForward(Vec3 point, Vec3 towards) {
  const Vec3 from = ops.back().DestPos, facing = ops.back().DestDir;
  const float heading = GetVectorAngle(facing), wanted = GetVectorAngle(towards);
  const TurnDir dir = GetTurnDir(heading, wanted);
  const float time = CalcTGLine(wanted, heading, motor_.accAngle, motor_.maxAngle, dir);
  // Where the arc would end if it began here from rest. The line through that end along the
  // current facing is then crossed with the way to the point. With the vehicle at x 0, z 0 facing
  // z, an arc end at 1, 3 and a crossing at 1, 1, it reverses 2 m and the arc then ends exactly on
  // the way.
  const Vec3 end = ArcEnd(0, motor_.accSpeed, motor_.maxSpeed, from, facing, dir, time);
  const auto crossing = CrossesWay(end, facing, from, point);
  // There is no crossing if, for instance, the point lies less far to the side than the arc
  // reaches.
  if (!crossing) return Turn(towards);
  Straight(from + (*crossing - end), true, 0, true);
  Arc(dir, time, *crossing, towards, motor_.maxSpeed, motor_.accSpeed);
}

// Turns round in three moves: a reverse arc until the vehicle is at a right angle to the new direction, a short
// straight move, and an arc into the new direction.
void Planner::FaceBehind(Vec3 point, Vec3 towards) {
  const Vec3 from = ops.back().DestPos, facing = ops.back().DestDir;
  const float heading = GetVectorAngle(facing), wanted = GetVectorAngle(towards), slow = motor_.maxSpeed * kSlow;
  const TurnDir dir = GetTurnDir(heading, wanted);
  // The direction in which the vehicle travels at the end of the reverse arc, at a right angle to
  // the wanted one. For a right turn from 0 to 170 it is 260: the travel direction goes from 180
  // to 260, the vehicle then faces 80, and 90 degrees remain for the second arc.
  const float square = GameUtil::Angle0To360(wanted + (dir == TurnDir::Right ? 90.f : -90.f));
  const float backTime = CalcTGLine(square, heading + 180, motor_.accAngle, motor_.maxAngle, dir);
  const Vec3 backEnd = ArcEnd(0, motor_.accSpeed, slow, from, -facing, dir, backTime), across = -GetAngleVector(square);
  Arc(dir, backTime, backEnd, across, slow, motor_.accSpeed);
  // Arc() plans for driving forwards, so the piece is changed afterwards. It has to end at rest
  // because the vehicle changes its driving direction or starts the next move from a standstill.
  ops.back().bBackRuning = true;
  ops.back().DestVS = 0;

  const float now = GetVectorAngle(across);
  const TurnDir onDir = GetTurnDir(now, wanted);
  const float onTime = CalcTGLine(wanted, now, motor_.accAngle, motor_.maxAngle, onDir);
  const Vec3 onEnd = ArcEnd(0, motor_.accSpeed, slow, backEnd, across, onDir, onTime);
  const auto crossing = CrossesWay(onEnd, across, from, point);
  if (!crossing) return Turn(towards);
  // The straight move shifts the second arc along the present facing until its end lies on the way
  // to the point; if the crossing is behind the arc's end, that shift goes backwards.
  const bool back = Dot(*crossing - onEnd, across) < 0;
  Straight(backEnd + across * (back ? -Distance(*crossing, onEnd) : Distance(*crossing, onEnd)), true, 0, back, kSlow);
  Arc(onDir, onTime, *crossing, towards, slow, motor_.accSpeed);
}

// Searches for a speed and a start from which the arc ends before the next leg, so that it can be shifted forwards onto
// that leg. Each attempt is slower, and starts later if the arc misses the leg.
std::optional<Planner::Corner> Planner::FindTGLineCrossPoint(Vec3 point, Vec3 next, TurnDir dir, float time) const {
  constexpr int kAttempts = 10;
  const PathMoveOp& last = ops.back();
  const float whole = Distance(point, last.DestPos);
  // The first attempt starts the arc after 70 percent of the way and without braking, as the limit
  // is 0.
  float dist = whole * 0.7f, limit = 0;
  for (int attempt = 1; attempt <= kAttempts; ++attempt) {
    const bool brakes = limit > 0;
    const float speed = CalcResultTimeOfAccMotion(motor_.accSpeed, last.DestVS, motor_.maxSpeed,
                                                  brakes ? motor_.decSpeed : 0, dist, limit)
                            .endSpeed;
    const Vec3 begin = last.DestPos + last.DestDir * dist;
    const Vec3 end = ArcEnd(speed, brakes ? 0 : motor_.accSpeed, motor_.maxSpeed, begin, last.DestDir, dir, time);
    const auto crossing = CrossesWay(end, last.DestDir, next, point);
    // A crossing ahead of the arc's end means that the arc stops short of the leg and can be moved
    // forwards onto it.
    if (crossing && Dot(*crossing - end, last.DestDir) > 0) return Corner{dist, speed, end, *crossing, attempt};
    // Halves the distance that is left to the point: with 20 m in all, the starts are 14, 17 and
    // 18.5 m. If the arc does cross but lies too far ahead, the start stays and only the speed
    // drops.
    if (!crossing) dist += (whole - dist) * 0.5f;
    limit = speed * 0.5f;
  }
  // After the last failed attempt Reach stops at the point instead.
  return {};
}

void Planner::Reach(Vec3 point, Vec3 next, bool turnFirst) {
  const Vec3 way = point - ops.back().DestPos, towards = Normalize(way);
  const float dist = Length(way), heading = ops.back().EndAngle(), wanted = GetVectorAngle(towards);
  // Picks the manoeuvre by the angle to the point. Slight deviations are corrected while driving,
  // up to a right angle the vehicle backs up for an arc, and beyond that it needs more than 3 m
  // for the three moves; otherwise it turns on the spot.
  if (turnFirst)
    Turn(towards);
  else if (GameUtil::Abs(heading - wanted) <= 20)
    FaceSlightly(towards, dist);
  else if (GameUtil::Abs(GetTurnDegree(heading, wanted)) <= 90)
    FaceForward(point, towards);
  else if (dist > 3)
    FaceBehind(point, towards);
  else
    Turn(towards);

  const Vec3 leg = next - point;
  const float rest = Distance(point, ops.back().DestPos);
  // The last point is passed as its own successor, so its leg has no length and the vehicle stops
  // there. It also stops if too little way is left for an arc.
  if (Length(leg) < 0.001f || rest <= 3) return Straight(point, true, 0);
  const float now = ops.back().EndAngle(), then = GetVectorAngle(leg);
  const TurnDir dir = GetTurnDir(now, then);
  const float time = CalcTGLine(then, now, motor_.accAngle, motor_.maxAngle, dir);
  const auto corner = FindTGLineCrossPoint(point, next, dir, time);
  if (!corner) return Straight(point, true, 0);
  const Vec3 along = ops.back().DestDir;
  Straight(ops.back().DestPos + along * corner->before, false, corner->entrySpeed);
  // Covers the shift at constant speed, so that the arc begins with the speed for which
  // FindTGLineCrossPoint computed it.
  Straight(ops.back().DestPos + along * Distance(corner->crossing, corner->end), false, 0, false, 1, true);
  // Only the first attempt computed its arc with acceleration. The arc has to be driven in the
  // same way, or it would not end on the crossing.
  Arc(dir, time, corner->crossing, Normalize(leg), motor_.maxSpeed, corner->attempts < 2 ? motor_.accSpeed : 0);
}

}  // namespace

std::vector<PathMoveOp> PlanPath(std::span<const Vec3> path, const PathStart& start, const PathMotor& motor,
                                 bool bRotStayFirst) {
  Planner plan(start, motor);
  // A first point at the vehicle's own place would give Reach no direction to face.
  if (!path.empty() && GameUtil::DistanceWithoutY(path.front(), start.pos) < 0.01f) path = path.subspan(1);
  for (std::size_t i = 0; i < path.size(); ++i)
    plan.Reach(Flat(path[i]), Flat(path[std::min(i + 1, path.size() - 1)]), bRotStayFirst && i == 0);
  return std::move(plan.ops);
}
