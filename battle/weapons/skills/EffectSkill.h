#pragma once

#include "battle/weapons/skills/BattleSkillBase.h"
#include "tables/enums.h"

// A vehicle's special skill without a weapon: the server gives it by a row of StdScience and decides its effect. The
// client only shows an effect on the vehicle for a while.
class EffectSkill : public BattleSkillBase {
public:
  bool IsWeaponSkill() const override { return false; }
  std::string SkillName() const override;
  std::string SkillIcon() const override;
  void OnClientStartSkill() override;
  void OnClientTriggerSkill() override;
  bool CanTrigger(bool IgnorClientStart) const override;
  void OnServerTriggerSkill(const SkillTrigger& trigger) override;
  void SetAICastId(std::uint32_t CastId) override { mCastId = CastId; }
  void SendToServerFinishSkill(const HitInfos& hits) override;
  void SendToServerAIFinishSkill(const HitInfos& hits) override;

protected:
  void SendToServerTriggerSkill() override;
  // The positions that are sent to the server: the vehicle's own, and the target.
  virtual engine::Vec3 GetSkillCastPos() const;
  virtual engine::Vec3 GetSkillCastPos2() const;

  virtual bool ShowsCall() const { return false; }  // the commander's icon of its effect, over the vehicle

private:
  PROTO_ARENA_LOGIC::TCM_SKILL_HIT HitReport(const HitInfos& hits) const;
  std::uint32_t mCastId = 0;
};

// Loads its bullet into all weapons of one kind, for their next shot.
class ReplaceButtleSkill : public EffectSkill {
public:
  void OnServerTriggerSkill(const SkillTrigger& trigger) override;

protected:
  virtual EVehicleEquipmentType GetEquipType() const { return EVehicleEquipmentType::Equipment_MainCannon; }
};
class BurnMissile final : public ReplaceButtleSkill {
  EVehicleEquipmentType GetEquipType() const override { return EVehicleEquipmentType::Equipment_Missile; }
};
class GunnerySkill final : public ReplaceButtleSkill {};
class GodShotSkill final : public ReplaceButtleSkill {};

// A commander's: its effect's row defines who sees the icon.
class ArenaCommanderSkill final : public EffectSkill {
protected:
  engine::Vec3 GetSkillCastPos() const override;
  bool ShowsCall() const override;
};

// What the server grants a vehicle, at its start or later.
void CreateCommonEffectSkill(VehicleBase& vehicle, const PROTO_ARENA_LOGIC::TSkill& granted);
