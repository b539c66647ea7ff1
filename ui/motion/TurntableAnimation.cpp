/*
 * Spins a node and stops it at one target after another. StartAnimation speeds it up (Faster) to a
 * constant speed (Full), which it keeps until Stop has supplied targets. StopToNext then times the
 * approach (ToRun): targets before the last are reached at full speed (Run), reported by Shoot and
 * followed by a pause (Rest), while the last is reached by slowing down (RunOut). mTimer changes
 * its meaning with the state: time spent in Faster, time left in the timed ones.
 */
#include "ui/motion/TurntableAnimation.h"

#include "engine/engine.h"
#include "engine/math/trig.h"
#include "engine/node.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

float InCircle(float degrees) {
  // fmod keeps the sign: -30 stays -30 and then becomes 330.
  const float rest = std::fmod(degrees, 360.0f);
  return rest < 0 ? rest + 360 : rest;
}

}  // namespace

float TurntableAnimation::GetAngle(const Ref<engine::Node>& target) const {
  if (!target) return 0;
  const engine::Vec3 way = target->Position() - Node().Position();
  return InCircle(std::atan2(way.y, way.x) * trig::kDegrees);
}

float TurntableAnimation::Proportion() const {
  return std::clamp((mAngular - MinAngular) / (MaxAngular - MinAngular), 0.0f, 1.0f);
}
float TurntableAnimation::Between(float least, float greatest) const {
  return std::lerp(least, greatest, Proportion());
}

void TurntableAnimation::Turn(float degrees) {
  mAngle = InCircle(mAngle + degrees * float(CurrentDir));
  engine::Vec3 euler = Node().LocalEuler();
  euler.z = mAngle;
  Node().SetLocalEuler(euler);
}

void TurntableAnimation::Reset(float angle) {
  mTargetList.clear();
  mTimer = 0;
  mIsStop = false;
  mState = State::Idle;
  mAngle = angle;
  Turn(0);
}

void TurntableAnimation::StartAnimationByProportion(float proportion) {
  StartAnimation(std::lerp(MinAngular, MaxAngular, std::clamp(proportion, 0.0f, 1.0f)));
}

void TurntableAnimation::StartAnimation(float angular) {
  if (IsTurning()) return;
  mAngular = std::clamp(angular, MinAngular, MaxAngular);
  mAngle = InCircle(Node().LocalEuler().z);
  mWay = mTimer = 0;
  mIsStop = false;
  mState = State::Faster;
  // From way = a * t * t / 2, with mAngular as the way in StartDuration: 360 degrees in 2 s give
  // 180, and so a full speed of 360 degrees per second.
  mAccelerated = mAngular / (0.5f * StartDuration * StartDuration);
  AnimationOnStartHandler();
}

void TurntableAnimation::Stop(std::vector<TurntablTargetParameter> targets) {
  if (!IsTurning()) return;
  mTargetList.assign(targets.begin(), targets.end());
  // Kept until full speed is reached, as Stop may come while the node still speeds up.
  mIsStop = true;
}

void TurntableAnimation::OnUpdate() {
  if (!IsTurning()) return;
  const float delta = engine::Time().smoothDelta;
  if (mIsStop && mState == State::Full) {
    mIsStop = false;
    StopToNext();
  }
  if (mState == State::Faster)
    SpeedUp(delta);
  else if (mState == State::RunOut)
    return RunOut(delta);
  else if (mState != State::Rest)
    GoOn(delta);
  else if ((mTimer -= delta) <= 0)
    StopToNext();
  if (IsTurning()) OnRotateHandler(mAngle);
}

void TurntableAnimation::SpeedUp(float delta) {
  mTimer += delta;
  if (mTimer > StartDuration) {
    mTimer = StartDuration;
    mState = State::Full;
  }
  mCurrentSpeed = mAccelerated * mTimer;
  const float way = 0.5f * mAccelerated * mTimer * mTimer;
  // Turns by the difference from the way so far, so that uneven frames don't add up errors.
  Turn(way - std::exchange(mWay, way));
}

// Turns at full speed. If a frame has turned too far, the next state corrects that, so that the pointer stops exactly
// at its targets.
void TurntableAnimation::GoOn(float delta) {
  Turn(delta * mCurrentSpeed);
  if (mState == State::Full || (mTimer -= delta) > 0) return;
  if (mState == State::Run) {
    // mTimer is 0 or less here, so this turns back: -0.01 s at 360 degrees per second gives -3.6.
    Turn(mTimer * mCurrentSpeed);
    mTimer = PauseDuration;
    mState = State::Rest;
    Shoot();
  } else if (mTargetList.size() > 1) {
    mTimer += Between(MinInertance, MaxInertance) / mCurrentSpeed;
    mState = State::Run;
  } else {
    // What is left to the target after the overshoot: 90 - 3.6 = 86.4. With mAccelerated at 45,
    // slowing down takes sqrt(86.4 / 22.5) = 1.96 s.
    mWay = std::max(0.0f, mInertance + mCurrentSpeed * mTimer);
    mTimer = std::sqrt(mWay / (0.5f * mAccelerated));
    mState = State::RunOut;
  }
}

void TurntableAnimation::RunOut(float delta) {
  mTimer = std::max(0.0f, mTimer - delta);
  mCurrentSpeed = mAccelerated * mTimer;
  // Measured back from the target, so it reaches 0 there however long the frames are.
  const float left = 0.5f * mAccelerated * mTimer * mTimer;
  Turn(std::exchange(mWay, left) - left);
  if (mTimer <= 0) mState = State::Idle;  // before the handlers, which may start the next spin
  OnRotateHandler(mAngle);
  if (IsTurning()) return;
  Shoot();
  AnimationOnStopHandler();
}

// Keeps turning until the final run onto the next target has to begin.
void TurntableAnimation::StopToNext() {
  if (mTargetList.empty()) return;
  mInertance = Between(MinInertance, MaxInertance);
  if (mTargetList.size() == 1) {
    const float duration = Between(MinStopDuration, MaxStopDuration);
    mAccelerated = mInertance / (0.5f * duration * duration);
  }
  const float direction = float(CurrentDir), from = mTargetList.front().ItemAngle - mInertance * direction;
  // The way to the start of the run-up, in the turning direction: at 350, with target 100,
  // inertance 90 and direction 1, it starts at 10, which is 20 degrees ahead. If that point is 20
  // degrees behind, InCircle makes it 340.
  mTimer = InCircle((from - mAngle) * direction) / mCurrentSpeed;
  mState = State::ToRun;
}

void TurntableAnimation::Shoot() {
  if (mTargetList.empty()) return;
  // Copied and removed before the handler runs, so a handler that calls Stop or Reset works on a
  // list without it.
  const TurntablTargetParameter target = mTargetList.front();
  mTargetList.pop_front();
  TargetOnShootHandler(target);
}
