#pragma once

#include "battle/weapons/skills/BattleSkillBase.h"

// A vehicle's special skill, of no weapon: the server grants it by a row of StdScience and decides what it does. By itself it
// shows its effect on the vehicle for a while.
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
  virtual engine::Vec3 GetSkillCastPos() const;   // from where
  virtual engine::Vec3 GetSkillCastPos2() const;  // and where to: as far as its row lets it be thrown

private:
  PROTO_ARENA_LOGIC::TCM_SKILL_HIT HitReport(const HitInfos& hits) const;
  std::uint32_t mCastId = 0;
};

// What the server grants a vehicle, at its start or later.
void CreateCommonEffectSkill(VehicleBase& vehicle, const PROTO_ARENA_LOGIC::TSkill& granted);
