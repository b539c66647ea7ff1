// CameraFallow: recoil, shakes, and the hot air in front of a gun.
#include "core/event/TimerSubsystem.h"
#include "core/util/EffectRandom.h"
#include "engine/particles/system.h"
#include "resources/ResourceSubsystem.h"
#include "scene/camera/CameraFallow.h"
#include "scene/camera/CameraView.h"

using engine::Vec3;

namespace {

struct Jolt {
  float value = 0, delay = 0;  // metres, seconds

  // Returns the strength in this frame.
  float Step(float DeltaTime) {
    delay -= DeltaTime;
    // The value doesn't shrink while the delay runs, so a delayed jolt starts at full strength.
    if (delay > 0 || value <= 0) return 0;
    // Returns the strength from before this frame's loss; 0.3 m lasts about 3 seconds. The value
    // may end a little below zero, which the check above takes as over.
    return std::exchange(value, value - 0.1f * DeltaTime);
  }
};

// There is one recoil and one shake at a time: a new one replaces the old one's strength and
// delay, and doesn't add to them.
struct Jolts : RunDatas<Jolts> {
  Jolt shoot, shake;
  Ref<engine::Node> distortion;

  Vec3 InSphere() {
    // Points outside the unit sphere are drawn again, so that no direction is favoured as the
    // corners of a cube would be.
    for (;;) {
      const Vec3 point{EffectRandom::Between(-1, 1), EffectRandom::Between(-1, 1), EffectRandom::Between(-1, 1)};
      if (LengthSquared(point) <= 1) return point;
    }
  }
  static void Turn(engine::Node& eye, float value, float aside) {
    const auto by = [&](float most) { return most * value * EffectRandom::Between(-1, 1); };
    const engine::Quat q = eye.Rotation();
    // The offsets go to the quaternion's parts and not to angles, so it must be normalized to
    // remain a rotation. With a value of 0.1, x shifts by at most 0.02.
    eye.SetRotation(Normalize(engine::Quat{q.x + by(0.2f), q.y + by(aside), q.z + by(0.25f), q.w + by(0.2f)}));
  }
};

void Play(const Ref<engine::Node>& effect, bool play) {
  std::vector<Ref<engine::ParticleSystem>> systems;
  if (effect) effect->Collect(systems);
  for (const auto& system : systems) {
    if (play)
      system->Restart();
    else
      system->Clear();
  }
}

}  // namespace

void CameraFallow::EnableShootEffect(Vec3 ShootWPos, float ShootDistortion, float ShootValue, float DelayTime) {
  const CameraView& view = CameraView::Ins();
  Jolts& jolts = Jolts::Ins();
  // Aiming views feel half the recoil: 0.4 m becomes 0.2 m.
  jolts.shoot = {view.CameraKickoff() ? ShootValue / 2 : ShootValue, DelayTime};
  if (view.CameraKickoff() || GameSetting::Quality() != EQuality_High || !jolts.distortion) return;
  TimerSubsystem::After(0.1, [&jolts, &view, ShootWPos, ShootDistortion] {
    if (!jolts.distortion) return;
    engine::Module<engine::ShaderGlobals>().properties.Set("_Distortion", ShootDistortion);
    // Placed 3 m from the camera towards the shot, however far away that is. The camera's position
    // is read when the timer fires, the shot's was copied at the call.
    jolts.distortion->SetPosition(view.CameraPosition + Normalize(ShootWPos - view.CameraPosition) * 3);
    Play(jolts.distortion, true);
  });
}

void CameraFallow::EnableShakeEffect(float ShakeValue, float DelayTime) {
  Jolts::Ins().shake = {ShakeValue, DelayTime};
}

void CameraFallow::EndJolts() {
  Jolts& jolts = Jolts::Ins();
  jolts.shoot = jolts.shake = {};
}

// Jolts aren't felt in free flight, but they die down, or the camera would shake on its return to a vehicle.
void CameraFallow::UpdateCameraShoot(float DeltaTime) {
  const float value = Jolts::Ins().shoot.Step(DeltaTime);
  if (!mCamera || value <= 0 || IsFreeView()) return;
  engine::Node& eye = mCamera->Node();
  eye.SetPosition(eye.Position() - eye.Forward() * value);
  Jolts::Turn(eye, value, 0.1f);
}

void CameraFallow::UpdateCameraShake(float DeltaTime) {
  Jolts& jolts = Jolts::Ins();
  const float value = jolts.shake.Step(DeltaTime);
  if (!mCamera || value <= 0 || IsFreeView()) return;
  engine::Node& eye = mCamera->Node();
  // A shake pushes in a random direction, by up to the value, where recoil pushes straight back by
  // the whole of it.
  eye.SetPosition(eye.Position() + jolts.InSphere() * value);
  Jolts::Turn(eye, value, 0.2f);
}

// The effect belongs to the scene's camera, so each scene needs a new one.
void CameraFallow::LoadShootDistortion() {
  if (Jolts::Ins().distortion) return;
  ResourceSubsystem::LoadResourceInstanceAsyn(0, "Vehicles/Common/ShootDistortion", [](Ref<engine::Node> effect) {
    if (!effect) return;
    effect->SetParent(&GameActor::GetCachedCamera()->Node(), engine::Keep::World);
    Jolts::Ins().distortion = effect;
    // Cleared at once, so that it shows nothing until a shot plays it.
    Play(effect, false);
  });
}
