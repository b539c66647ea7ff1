#pragma once

#include "battle/weapons/bullets/BattleBulletBase.h"
#include "battle/weapons/traps/GroundThing.h"

bool IsJustLaid(int gameTurn);  // otherwise the player has joined the battle since, and finds it on the ground

// Comes down to the ground and stays there, with a ring around it.
class GroundBullet : public BattleBulletBase {
public:
  void InitBullet(const StdBullet& row, Ref<engine::Node> model) override;
  void DestroyBullet() override;

protected:
  bool IsNew() const { return IsJustLaid(Values.StartGameTurn); }
  virtual std::string ExplosionParticles() const { return {}; }  // the particles of it, instead of the row's own
  GroundThing mThing;
};
