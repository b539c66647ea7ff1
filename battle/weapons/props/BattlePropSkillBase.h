#pragma once

#include "battle/weapons/skills/SkillBase.h"
#include "engine/math/types.h"

#include <cstdint>
#include <string>

class BattleBulletBase;
struct StdScienceRace;

// StdScienceRace.skill_type
enum class EBattlePropSkillType : std::int32_t { PST_BulletSkill = 0, PST_PropSkill = 1 };

// An item that a racer has picked up: it may be used once. The server gives and takes them; StdScienceRace has their
// rows.
//
//   item->OnClientStartSkill();    // the button goes down,
//   item->OnClientTriggerSkill();  // each frame while it is held,
//   item->OnClientStopSkill();     // up
class BattlePropSkillBase : public SkillBase {
public:
  virtual void Init(const StdScienceRace& Science, const Ref<VehicleBase>& Owner, int slotId);

  // ---- what it is
  const StdScienceRace* ScienceRaceInfo() const { return scienceRace_; }
  int SkillID() const;                    // of its row
  int SlotId() const { return slotId_; }  // -1: made to show what another racer has used
  std::string Name() const;
  std::string IconName() const;
  float GetBulletMaxDistance() const;                        // metres
  virtual bool TriggerNeedActived() const { return false; }  // it aims: chosen first, and then fired
  bool Actived = false;                                      // it is the chosen one

  // ---- the player's button
  void OnClientStartSkill() { clientStartSkill_ = true; }
  void OnClientStopSkill() { clientStartSkill_ = false; }
  void OnClientTriggerSkill();
  bool CanTrigger(bool IgnorClientStart) const;
  bool Used() const { return used_; }

  // ---- its effect
  virtual void OnServerTriggerSkill(engine::Vec3 /*TargetPos*/, int /*TargetId*/) {}  // another racer has used it
  virtual void OnUpdate(float /*DeltaTime*/) {}                                       // each frame, once it was used
  virtual bool IsOver() const { return true; }                                        // nothing of it is left
  virtual void OnBulletSkillDestoryCallback(BattleBulletBase&) {}

  // ---- Nothing in the game calls what follows.
  bool IsClientStartSkillState() const { return clientStartSkill_; }

protected:
  virtual void SendToServerTriggerSkill() = 0;
  // `BulletId`: of what it has fired. `TargetId`: of a vehicle, or -1.
  void SendToServerUseItem(int BulletId, int TargetId, engine::Vec3 at);
  static constexpr int kNoBullet = -999;

private:
  const StdScienceRace* scienceRace_ = nullptr;
  int slotId_ = -1;
  bool used_ = false, clientStartSkill_ = false;
};
