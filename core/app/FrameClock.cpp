/*
 * Takes the real time once a frame, derives the frame's length from it and feeds running times to
 * the shaders. The GameManager functions at the end read these values for the rest of the game.
 */
#include "core/app/FrameClock.h"

#include "core/app/GameManager.h"
#include "engine/render/frame_list.h"

#include <cmath>

// previous_ stays as it is, so the pause counts in the next frame: with a last frame at 10 s and
// the next at 70 s, RealDelta is 60.
void FrameClock::Wake() { realtime_ = Clock::Now() - start_; }

void FrameClock::NextFrame() {
  Wake();
  realDelta_ = float(realtime_ - previous_);
  previous_ = realtime_;
}

void FrameClock::UpdateShaders() {
  constexpr float kLongest = 3600;  // s; later a float is too coarse for smooth movement
  const float delta = engine::Time().smoothDelta;
  // The remainder is kept, so the wrap doesn't swallow time: 3599.99 + 0.02 goes on at 0.01.
  shaderTime = std::fmod(shaderTime + delta, kLongest);
  shaderTime01 += delta * 0.1f;
  if (shaderTime01 > 1) shaderTime01 -= 1;
  // Swings between 0 and 1, once in about 3.14 s.
  const float pingPong = float(std::sin(2 * realtime_) + 1) * 0.5f;

  static const engine::PropertyId kTime = "_GameTime", kPingPong = "_GameTimePingPong01", kTime01 = "_GameTime01",
                                  kWave = "_WaveAndDistance";
  auto& values = engine::Module<engine::ShaderGlobals>().properties;
  values.Set(kTime, engine::Vec4{shaderTime / 20, shaderTime, shaderTime * 2, shaderTime * 3});
  values.Set(kPingPong, pingPong + 0.5f);
  values.Set(kTime01, shaderTime01);
  values.Set(kWave, engine::Vec4{shaderTime * 0.3f / 10, 0.08f, 1.2f, 6400});
}

double GameManager::RealtimeSinceStartup() { return FrameClock::Ins().Realtime(); }
float GameManager::RealDeltaTime() { return FrameClock::Ins().RealDelta(); }
float GameManager::SystemDeltaTime() { return engine::Time().delta; }
float GameManager::ShaderGameTime() { return FrameClock::Ins().shaderTime; }
void GameManager::ClearGameTime() {
  FrameClock& clock = FrameClock::Ins();
  // The real time runs on; moving stageBegan up to it makes StageTime count from 0 again.
  clock.shaderTime = clock.shaderTime01 = 0;
  clock.stageBegan = clock.Realtime();
}
