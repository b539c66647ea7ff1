#pragma once

#include "battle/weapons/bullets/BattleBulletBase.h"

namespace engine {
class AudioSource;
}

// A slow, visible bullet: its model leaves a trail of particles, and it hisses until it explodes.
class FlyingBullet : public BattleBulletBase {
public:
  void InitBullet(const StdBullet& row, Ref<engine::Node> model) override;
  void DestroyBullet() override;

protected:
  void StartFlight();  // it is at its start now: plays sounds, and notifies the skill

private:
  Ref<engine::AudioSource> mFireFlyAudio;
};
