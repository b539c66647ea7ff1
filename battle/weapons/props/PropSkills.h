#pragma once

#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/props/BattlePropSkillBase.h"

// Fires a missile, at once on this client, and reports its hits to the server.
class PropBulletSkill final : public BattlePropSkillBase {
public:
  ~PropBulletSkill() override;
  void Init(const StdScienceRace& Science, const Ref<VehicleBase>& Owner, int slotId) override;
  bool TriggerNeedActived() const override { return true; }
  void OnServerTriggerSkill(engine::Vec3 TargetPos, int TargetId) override;
  void OnUpdate(float DeltaTime) override;
  bool IsOver() const override { return !mBulletBase; }
  void OnBulletSkillDestoryCallback(BattleBulletBase& Bullet) override;

protected:
  void SendToServerTriggerSkill() override;

private:
  BulletRef mBulletBase;
};

// Effects by the server: a mine behind the racer, a burst of speed.
class PropPropSkill final : public BattlePropSkillBase {
protected:
  void SendToServerTriggerSkill() override;
};
