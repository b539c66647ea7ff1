#pragma once

#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/traps/BattleTrapBase.h"

// The lasting effect of something on the ground. Its owner's effect manager plays it, so it ends with the owner.
class TrapEffect {
public:
  void Begin(const Ref<VehicleBase>& owner, int guid, std::int64_t stdEffect, engine::Vec3 pos);  // 0: on the owner
  void End();
  void Show(bool shown) const;
  Ref<engine::Node> Object() const;  // empty until it is loaded, and after its end

private:
  std::shared_ptr<BattleEffect> Effect() const;
  Ref<VehicleBase> mOwner;
  int mGuid = 0;
};
