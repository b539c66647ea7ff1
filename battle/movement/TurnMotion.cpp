/*
 * Computes place and heading at a time for a vehicle whose speed and turning rate grow to their
 * caps. The constructor cuts the time at the moments when a cap is reached and stores the motion
 * there as check points. At picks the check point before the asked time and works out speed,
 * turning and the way since then. GetDestPos turns this into a point on a circle, and GetMoveDir
 * into the direction of that point's movement. Nothing changes after construction, so times may be
 * asked for in any order.
 */
#include "battle/movement/TurnMotion.h"

#include "core/util/Geometry.h"

#include <algorithm>

using engine::Vec3;
using motion::kNever, motion::Way;

namespace {

constexpr float kAtOnce = 0.0001f;  // s

float ReachedAt(float speed, float acc, float most) { return acc == 0 ? kNever : std::max((most - speed) / acc, 0.f); }
float Radians(float degrees) { return degrees * 0.017453292f; }

}  // namespace

// The shorter way round wins: from 350 to 10 the difference is -340, so it goes right. The angles
// have to be within 360 degrees of each other. Equal angles count as left.
TurnDir GetTurnDir(float curAngle, float destAngle, bool bReverse) {
  const float turn = destAngle - curAngle;
  const bool right = destAngle > curAngle ? turn <= 180 : turn < -180;
  return right != bReverse ? TurnDir::Right : TurnDir::Left;
}

float GetTurnDegree(float curAngle, float destAngle) {
  if (GetTurnDir(curAngle, destAngle) == TurnDir::Right)
    return destAngle - curAngle + (curAngle > destAngle ? 360.f : 0.f);
  return destAngle - curAngle - (curAngle < destAngle ? 360.f : 0.f);
}

// The motion at one moment.
struct TurnMotion::Moment {
  // Refers into points_, so a Moment mustn't outlive its TurnMotion.
  const CheckPoint& from;
  float speed, accSpeed, turn, accTurn;  // accelerations are 0 at the top speeds
  float way, turned;                     // since the check point
  bool Straight() const { return turn == 0; }
  float Radius() const { return float(double(speed) * 57.2957763671875 / double(turn)); }
  // The derivative of Radius by the quotient rule; like Radius, it needs a turn other than 0.
  float RadiusChange() const { return (accSpeed * turn - speed * accTurn) * 57.295776f / (turn * turn); }
};

TurnMotion::TurnMotion(const Start& start)
    : start_(start),
      sign_(start.dir == TurnDir::Right ? 1.f : -1.f),
      fullSpeedAt_(ReachedAt(start.speed, start.accSpeed, start.maxSpeed)),
      fullTurnAt_(ReachedAt(start.turn, start.accAngle, start.maxAngle)) {
  const Vec3 forward = GameUtil::Get2DDir(start.forward);
  points_[0] = {0, start.speed, start.turn, GameUtil::GetVectorAngle(forward), start.pos, forward};
  // The earlier cap comes first, because the second check point is measured from the first.
  AddCheckPoint(std::min(fullSpeedAt_, fullTurnAt_));
  AddCheckPoint(std::max(fullSpeedAt_, fullTurnAt_));
}

void TurnMotion::AddCheckPoint(float t) {
  // Skips a cap that is never reached, one already reached at the start, and the second of two
  // reached together.
  if (t == kNever || t <= points_[std::size_t(count_ - 1)].time) return;
  const Moment now = At(t);
  const Vec3 forward = GetMoveDir(t);
  points_[std::size_t(count_)] = {t, now.speed, now.turn, GameUtil::GetVectorAngle(forward), GetDestPos(t), forward};
  ++count_;
}

TurnMotion::Moment TurnMotion::At(float t) const {
  int i = 0;
  while (i + 1 < count_ && t > points_[std::size_t(i + 1)].time) ++i;
  const CheckPoint& from = points_[std::size_t(i)];
  const float since = std::max(t - from.time, 0.f);
  // At the very moment of a cap the rate is already the cap, but the way behind it was still
  // accelerated, hence >= here and > below. From 0 with 5 a second up to 10, the cap comes at 2 s;
  // at 3 s the check point is 1 s back and the way since is 10.
  const bool fullSpeed = t >= fullSpeedAt_, fullTurn = t >= fullTurnAt_;
  return {.from = from,
          .speed = fullSpeed ? start_.maxSpeed : from.speed + since * start_.accSpeed,
          .accSpeed = fullSpeed ? 0 : start_.accSpeed,
          .turn = fullTurn ? start_.maxAngle : from.turn + since * start_.accAngle,
          .accTurn = fullTurn ? 0 : start_.accAngle,
          .way = t > fullSpeedAt_ ? start_.maxSpeed * since : Way(from.speed, start_.accSpeed, since),
          .turned = t > fullTurnAt_ ? start_.maxAngle * since : Way(from.turn, start_.accAngle, since)};
}

// Between check points, the path is approximated by a circle with the current radius.
Vec3 TurnMotion::GetDestPos(float t) const {
  if (t < kAtOnce) return start_.pos;
  const Moment now = At(t);
  if (start_.dir == TurnDir::None || now.Straight()) return now.from.pos + now.from.forward * now.way;
  // Points from the centre of the circle to the vehicle. Heading along +z and turning right, this
  // is -x; after 90 degrees the bearing is 0, and the vehicle has moved by one radius along both x
  // and z.
  const Vec3 outwards = Vec3{-now.from.forward.z, 0, now.from.forward.x} * sign_;
  const float bearing = Radians(now.from.heading + sign_ * (now.turned - 90));
  return now.from.pos + (Vec3{trig::Sin(bearing), 0, trig::Cos(bearing)} - outwards) * now.Radius();
}

// The direction in which GetDestPos moves.
Vec3 TurnMotion::GetMoveDir(float t) const {
  if (t < kAtOnce || start_.dir == TurnDir::None) return points_[0].forward;
  const Moment now = At(t);
  if (now.Straight()) return now.from.forward;
  // Turning on the spot has radius 0, so the derivative below would be a zero vector without a
  // direction.
  if (now.speed == 0 && now.accSpeed == 0) return GameUtil::GetAngleVector(now.from.heading + sign_ * now.turned);
  const Vec3 outwards = Vec3{-now.from.forward.z, 0, now.from.forward.x} * sign_;
  const float bearing = Radians(now.from.heading + sign_ * (now.turned - 90)), sin = trig::Sin(bearing),
              cos = trig::Cos(bearing);
  // The product rule on GetDestPos: the first part comes from the changing radius, the second from
  // the movement around the circle.
  return Normalize((Vec3{sin, 0, cos} - outwards) * now.RadiusChange() +
                   Vec3{cos, 0, -sin} * (sign_ * now.Radius() * Radians(now.turn)));
}
