#pragma once

#include "battle/visual/GroundLine.h"
#include "battle/weapons/skills/CanceledEffectSkill.h"
#include "rules/battle/StrikeArea.h"

// A special skill for an area of the ground. While the player aims, an outline shows the area; after the cast, enemies
// can see it for a while.
class AimedArea : public CanceledEffectSkill {
public:
  void Init(const NewSkill& made) override;
  void UpdateSkill(float DeltaTime) override;
  void UpdateParameters(std::span<const float>) override {}  // the row has all

protected:
  virtual engine::Vec3 AimedPlace() const;  // on the ground
  engine::Vec3 GetSkillCastPos() const override { return AimedPlace(); }
  void Lay(engine::Vec3 at, engine::Vec3 from);  // mArea, and its outline
  void Warn(float seconds);                      // of mArea

  StrikeArea mArea;  // where it was last cast, or is aimed now

private:
  void Outline(GroundLine& line) const;
  void Pin(engine::Vec3 at);
  GroundLine mAim{GroundLine::OverAll, 0.01f}, mPin{GroundLine::OverAll, 0.006f};  // the pin is in the middle
  GroundLine mWarning{GroundLine::Warning, 0.006f};
  float mHeight = 0;  // of the area's middle: it may be on a bridge
  float mWarns = 0;   // s
};

// What it does there comes from the server: a drone, a crate, fire.
class LaidArea : public AimedArea {
public:
  void OnServerTriggerSkill(const SkillTrigger& trigger) override;
};

// Lies on the ground ahead of the vehicle, wherever that looks, or beside it.
class AirDropSupplySkill final : public LaidArea {
  void Init(const NewSkill& made) override;
  engine::Vec3 AimedPlace() const override;
};

// From above the caster to the aimed place.
class UAVSkill final : public LaidArea {
  engine::Vec3 GetSkillCastPos() const override;
  engine::Vec3 GetSkillCastPos2() const override;
};

class DetectionBulletSkill final : public LaidArea {};

class ThunderstormEllipseEffectSkill final : public AimedArea {
  engine::Vec3 GetSkillCastPos() const override { return EffectSkill::GetSkillCastPos(); }
  engine::Vec3 GetSkillCastPos2() const override { return AimedPlace(); }
};
