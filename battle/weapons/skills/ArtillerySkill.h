#pragma once

#include "battle/weapons/skills/CannonCassetteSkill.h"

// Guns whose shells fall from above with an area effect. All enemies within the shell's radius are reported at once.
class ArtillerySkill final : public CannonSkill {
protected:
  PROTO_ARENA_LOGIC::TCM_BULLET_HIT HitRecord(const BattleBulletBase& Bullet) const override;
};

class ArtilleryCassetteSkill final : public CannonCassetteSkill {
public:
  void OnBulletSkillDestoryCallback(BattleBulletBase& Bullet) override;

protected:
  bool FireDirectionAlignmentCamera() const override { return true; }
};
