/*
 * Measures the frame rate while recording is on, and sets the target rate for a stage. NextFrame
 * gathers frames into windows; the mean of a window becomes last, and the mean of the windows
 * becomes average.
 */
#include "core/app/FrameRate.h"

#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"

void FrameRate::NextFrame() {
  const float delta = engine::Time().delta;
  if (!record || delta <= 0) return;
  windowLeft_ -= delta;
  // Rates are averaged, not durations: frames of 0.01 s and 0.03 s give (100 + 33.3) / 2, about
  // 66.7.
  windowSum_ += 1 / delta;
  ++windowFrames_;
  if (windowLeft_ >= 0) return;
  last = float(windowSum_ / windowFrames_);
  windowLeft_ = 0.1f;
  windowSum_ = windowFrames_ = 0;
  samplesSum_ += last;
  average = float(samplesSum_ / ++samples_);
}

void FrameRate::Reset() {
  windowSum_ = samplesSum_ = 0;
  windowFrames_ = samples_ = 0;
  const engine::FrameTime& time = engine::Time();
  // Readers get a usable value before the first window closes: this frame's rate, or the target if
  // no time has passed.
  last = average = time.delta > 0 ? 1 / time.delta : float(time.targetFps);
}

int GameManager::TARGET_FPS() { return engine::Time().targetFps; }
// With the half added, cutting off the decimals rounds: 59.6 becomes 60.1, thus 60.
float GameManager::FPS() { return FrameRate::Ins().last + 0.5f; }
float GameManager::AverageFPS() { return FrameRate::Ins().average + 0.5f; }

void GameManager::StartRecordFps() {
  FrameRate::Ins().record = true;
  FrameRate::Ins().Reset();
}
void GameManager::StopRecordFps() {
  FrameRate::Ins().record = false;
  FrameRate::Ins().Reset();
}

void GameManager::UpdateGameTargetFps(StageType TargetStage) {
  const bool battle = TargetStage == StageType_Arena || TargetStage == StageType_RunMap;
  engine::Engine::Current().time.targetFps = battle ? GameSetting::HighFps() : 30;
  FrameRate::Ins().Reset();
}
