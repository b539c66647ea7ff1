#pragma once

#include "base/Callback.h"
#include "engine/component.h"

#include <deque>
#include <vector>

struct TurntablTargetParameter {
  float ItemAngle = 0;  // degrees, as GetAngle returns them
  int ItemIndex = 0;    // the caller's own
};

// The pointer of a lottery wheel, or the wheel itself: it accelerates, turns until it gets its targets, pauses at each
// of them, and slows down on the last one. At angle 0 it points to the right, at 90 up. In a layout it is an ability:
// "DrawPoint box+TurntableAnimation 300x300 turn=90".
//
//   mPointer->TargetOnShootHandler = {this, &Mine::OnShoot};
//   mPointer->StartAnimationByProportion(1);
//   mPointer->Stop({{mPointer->GetAngle(cell), 3}});  // at once, or when the server has answered
class TurntableAnimation : public engine::Component {
public:
  static constexpr std::string_view kName = "TurntableAnimation";

  // ---- how it turns: seconds and degrees. Of each pair the first belongs to the least proportion, the second to the
  // greatest
  float MinAngular = 180, MaxAngular = 700;                               // while it gets faster
  float StartDuration = 1;                                                // so long
  float MinStopDuration = 0.8f, MaxStopDuration = 2;                      // while it runs out
  float MinInertance = 180, MaxInertance = 1080;                          // …, and its way onto every target
  float PauseDuration = 2;                                                // at each target but the last
  enum TurntableDir { Forward = -1, Backward = 1 } CurrentDir = Forward;  // clockwise, or not
  static void Describe(auto& v) {
    v("MinAngular", &TurntableAnimation::MinAngular);
    v("MaxAngular", &TurntableAnimation::MaxAngular);
    v("StartDuration", &TurntableAnimation::StartDuration);
    v("MinStopDuration", &TurntableAnimation::MinStopDuration);
    v("MaxStopDuration", &TurntableAnimation::MaxStopDuration);
    v("MinInertance", &TurntableAnimation::MinInertance);
    v("MaxInertance", &TurntableAnimation::MaxInertance);
    v("PauseDuration", &TurntableAnimation::PauseDuration);
  }

  VoidFunctionCallback AnimationOnStartHandler, AnimationOnStopHandler;
  Callback<void(const TurntablTargetParameter&)>
      TargetOnShootHandler;                     // each target once; the last one before the stop
  Callback<void(float angle)> OnRotateHandler;  // each frame while it turns, from 0 to 360

  void StartAnimationByProportion(float proportion);  // 0 … 1: how fast. Nothing happens while it turns
  void StartAnimation(float angular);
  void Stop(std::vector<TurntablTargetParameter> targets);  // as soon as it is at full speed
  void Reset(float angle = 90);                             // at once, without a callback
  bool IsTurning() const { return mState != State::Idle; }
  float GetAngle(const Ref<engine::Node>& target) const;  // its direction; 0 for none

  void OnUpdate() override;

private:
  enum class State { Idle, Faster, Full, ToRun, Run, Rest, RunOut };
  float Proportion() const;
  float Between(float least, float greatest) const;
  void Turn(float degrees);  // in its direction
  void SpeedUp(float delta);
  void GoOn(float delta);
  void RunOut(float delta);
  void StopToNext();
  void Shoot();

  State mState = State::Idle;
  float mAngle = 0, mAngular = 360;
  float mTimer = 0;         // s: since the start, later until the next state
  float mAccelerated = 0;   // degrees/s²
  float mCurrentSpeed = 0;  // degrees/s
  float mWay = 0;           // degrees: covered while it gets faster, left while it runs out
  float mInertance = 0;
  bool mIsStop = false;
  std::deque<TurntablTargetParameter> mTargetList;
};
