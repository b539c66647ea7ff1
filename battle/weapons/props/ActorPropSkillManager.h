#pragma once

#include "battle/weapons/props/BattlePropSkillBase.h"

#include <memory>
#include <span>
#include <vector>

namespace PROTO_ARENA_LOGIC {
struct TPackItem;
}

// The items of one racer, and what is still under way of those that they have used.
class ActorPropSkillManager : public Tracked {
public:
  explicit ActorPropSkillManager(VehicleBase& owner);

  // Applies the server's list of items. Returns the new one, or null.
  Ref<BattlePropSkillBase> Replace(std::span<const PROTO_ARENA_LOGIC::TPackItem> items);
  // Another racer has used an item.
  void ShowUse(int itemId, engine::Vec3 at, int targetId);
  void ActivePropSkill(const Ref<BattlePropSkillBase>& skill);  // chosen from now on; null: none
  const Ref<BattlePropSkillBase>& ActivedPropSkill() const { return mActived; }

  Ref<BattlePropSkillBase> GetSkillBySlotId(int slotId) const;  // null: the slot is empty
  void Update(float DeltaTime);                                 // each frame

private:
  std::shared_ptr<BattlePropSkillBase> Create(int itemId, int slotId) const;  // null: there is no such item
  Ref<VehicleBase> mVehicle;
  std::vector<std::shared_ptr<BattlePropSkillBase>> mPropSkills, mUsedPropSkills;
  Ref<BattlePropSkillBase> mActived;
};
