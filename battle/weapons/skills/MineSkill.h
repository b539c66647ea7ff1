#pragma once

#include "battle/weapons/skills/CannonCassetteSkill.h"

// Lays mines at its vehicle's position: nothing flies, and the server places them.
class MineCassetteSkill final : public CannonCassetteSkill {
public:
  bool IsValid() const override { return !IsManualReloading(); }
  engine::Color SkillColor() const override;
  void OnServerTriggerSkill(const SkillTrigger& trigger) override;
  void OnBulletSkillFireCallback(BattleBulletBase&) override {}
  void OnBulletSkillDestoryCallback(BattleBulletBase&) override {}
  void OnAIBulletSkillFireCallback(BattleBulletBase&) override {}
  void OnAIBulletSkillDestroyCallback(BattleBulletBase&) override {}

protected:
  void SendToServerTriggerSkill() override;
  void CDFinished() override;
  void OnAutoReloadBulletFinished() override;

private:
  void AnnounceReady() const;
};

// The same with a single mine at a time.
class MineSkill final : public CannonSkill {
public:
  bool IsValid() const override { return true; }
  void OnServerTriggerSkill(const SkillTrigger& trigger) override;

protected:
  void SendToServerTriggerSkill() override;
};
