#pragma once

#include "battle/weapons/skills/BattleSkillBase.h"

struct HitEnity;

// A gun that fires from all its muzzles at once. The player's press becomes an action that every client runs in the
// same game frame; so all see the same shells, and only the shooter's client reports hits to the server.
class CannonSkill : public BattleSkillBase {
public:
  void OnClientTriggerSkill() override;
  bool CanTrigger(bool IgnorClientStart) const override;
  bool IsValid() const override;  // the gun points where the player looks
  void OnServerTriggerSkill(const SkillTrigger& trigger) override;

  void OnBulletSkillFireCallback(BattleBulletBase& Bullet) override;
  void OnBulletSkillDestoryCallback(BattleBulletBase& Bullet) override;
  void OnAIBulletSkillFireCallback(BattleBulletBase& Bullet) override;
  void OnAIBulletSkillDestroyCallback(BattleBulletBase& Bullet) override;

  // The enemies around the place where a bullet burst, each with where it is hit.
  using SplashHit = std::pair<Ref<VehicleBase>, PROTO_ARENA_LOGIC::TCM_BULLET_HIT_INFO>;
  std::vector<SplashHit> Splash(const BattleBulletBase& Bullet) const;

protected:
  void CDStart() override;
  void CDFinished() override;
  // The server's records of a shot and of what it hit.
  virtual PROTO_ARENA_LOGIC::TCM_BULLET_FIRE FireRecord(const BattleBulletBase& Bullet) const;
  virtual PROTO_ARENA_LOGIC::TCM_BULLET_HIT HitRecord(const BattleBulletBase& Bullet) const;
  // Whether area damage reaches a vehicle at that height: not from below a bridge.
  virtual float ValidDamageHeight() const { return 10; }
  bool IsInValidDamageHeight(engine::Vec3 HitPos, engine::Vec3 TargetPos) const;
  // Counts a reported hit for skills that come after a number of hits. As on the server, only enemies do.
  void CountHit(std::uint32_t targetType, const PROTO_ARENA_LOGIC::TCM_BULLET_HIT_INFO& hit);
  // Tells the server. `ready`: the skill may be used again, or no longer.
  void SendReloadBegin(bool ready) const;
  void SendReloadEnd(bool ready) const;

private:
  void CountHits(const PROTO_ARENA_LOGIC::TCM_BULLET_HIT& record);
};
