/*
 * Holds an item's row, owner and slot, and lets the player use it once. OnClientTriggerSkill
 * checks and hands over to the derived class, which ends in SendToServerUseItem; that sends the
 * message and marks the item as used.
 */
#include "battle/weapons/props/BattlePropSkillBase.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "core/util/Geometry.h"
#include "net/session/NetSubsystem.h"
#include "tables/rows_science.h"
#include "ui/language/StringMessageLoc.h"

void BattlePropSkillBase::Init(const StdScienceRace& Science, const Ref<VehicleBase>& Owner, int slotId) {
  scienceRace_ = &Science;
  mOwner = Owner;
  slotId_ = slotId;
}

int BattlePropSkillBase::SkillID() const { return scienceRace_ ? int(scienceRace_->id) : -1; }
std::string BattlePropSkillBase::Name() const { return scienceRace_ ? L(scienceRace_->name) : std::string(); }
std::string BattlePropSkillBase::IconName() const { return scienceRace_ ? scienceRace_->icon_button : std::string(); }
float BattlePropSkillBase::GetBulletMaxDistance() const {
  // The row counts in hundredths of a metre: 25000 are 250 m.
  return scienceRace_ ? float(scienceRace_->bullet_maxdistance) / 100 : 1;
}

bool BattlePropSkillBase::CanTrigger(bool IgnorClientStart) const {
  if ((!IgnorClientStart && !clientStartSkill_) || !mOwner || mOwner->RaceCompleted) return false;
  // Being used blocks only the player's own item.
  return !mOwner->IsLocalVehicle() || !used_;
}

void BattlePropSkillBase::OnClientTriggerSkill() {
  // CanTrigger has already ruled out a missing owner.
  if (!CanTrigger(false) || !mOwner->IsLocalVehicle() || mOwner->IsDie()) return;
  mOwner->Race()->Items.ActivePropSkill(nullptr);
  SendToServerTriggerSkill();
}

void BattlePropSkillBase::SendToServerUseItem(int BulletId, int TargetId, engine::Vec3 at) {
  PROTO_ARENA_LOGIC::TCM_USE_ITEM use{
      .bulletId = BulletId,
      .slotId = slotId_,
      .itemId = SkillID(),
      .targetType = TargetId >= 0 ? PROTO_ARENA_LOGIC::EHitTargetTypeVehicle : PROTO_ARENA_LOGIC::EHitTargetTypeNone,
      .targetId = TargetId};
  use.pos.Make() = GameUtil::ToServerPos(at);
  NetSubsystem::Send(std::move(use));
  // Set without waiting for the server's answer: the button is still held in the next frame, and
  // would send again.
  used_ = true;
}
