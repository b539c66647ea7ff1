#pragma once

#include "battle/weapons/traps/GroundBullet.h"
#include "battle/weapons/traps/TrapEffect.h"

// A crate that comes down under a parachute. On the ground a beacon marks it.
class Crate : public GroundBullet {
public:
  void InitBullet(const StdBullet& row, Ref<engine::Node> model) override;
  void DestroyBullet() override;

protected:
  void ShowParachute(bool shown);
  void LightBeacon();
  void ShowBeacon(bool shown) const { mBeacon.Show(shown); }

private:
  TrapEffect mBeacon;
  Ref<engine::Node> mParachute;
};
