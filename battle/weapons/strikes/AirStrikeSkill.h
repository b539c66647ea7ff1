#pragma once

#include "battle/weapons/skills/AimedArea.h"
#include "core/util/Random.h"

// Bombs the aimed place. All clients see the same bombs, and enemies a warning; once they have fallen, the caster's
// client reports who is there, and the server applies the damage.
class AirStrikeSkill : public AimedArea {
public:
  void Init(const NewSkill& made) override;
  void OnServerTriggerSkill(const SkillTrigger& trigger) override;

protected:
  virtual const char* Model() const = 0;
  virtual float SkillTotalTime() const = 0;  // s from the cast to the end of the bombs
  virtual void Begin(engine::Vec3 from, engine::Vec3 at) = 0;
  float TimeLeft() const;  // s, of those
  // One bomb of the row that the skill names.
  void Drop(const struct BombDrop& drop);
  float Random(float min, float max) { return FRandom::RangedRandom(mRandom, min, max); }

  Rand mRandom{1};  // restarts with each cast, equally for all

private:
  void TestArea(const StrikeArea& area, engine::Vec3 at);  // of the cast: the player may be aiming again
  double mBegan = 0;
};

class AirForceEllipseEffectSkill final : public AirStrikeSkill {
  const char* Model() const override;
  float SkillTotalTime() const override { return 3.5f; }
  void Begin(engine::Vec3 from, engine::Vec3 at) override;
  void OnFireCallback(engine::Vec3 AirPos, engine::Vec3 TargetPos, engine::Vec3 AirDir);
};

class AirforceBoxEffectSkill final : public AirStrikeSkill {
  const char* Model() const override;
  float SkillTotalTime() const override { return 3; }
  void Begin(engine::Vec3 from, engine::Vec3 at) override;
  void OnFireCallback(engine::Vec3 AirPos, engine::Vec3 TargetPos, engine::Vec3 AirDir, int DropBombIndex);
};
