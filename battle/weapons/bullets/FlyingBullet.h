#pragma once

#include "battle/weapons/bullets/BattleBulletBase.h"

namespace engine {
class AudioSource;
}

// Slow enough to be seen and heard on its way: its model trails particles, and it hisses until it goes off.
class FlyingBullet : public BattleBulletBase {
public:
  void InitBullet(const StdBullet& row, Ref<engine::Node> model) override;
  void Spawn() override;
  void DestroyBullet() override;

protected:
  void Departs();  // it stands at its start now: sounds, and tells the skill

private:
  Ref<engine::AudioSource> mFireFlyAudio;
};
