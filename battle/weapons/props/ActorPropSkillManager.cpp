/*
 * Keeps a racer's items in two lists: those that the server has given, and used ones that are
 * still under way. Replace builds the first list anew and moves used items to the second; ShowUse
 * adds to the second directly. Update runs both, since an item just used stays in the first list
 * until the next Replace.
 */
#include "battle/weapons/props/ActorPropSkillManager.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/WeaponKinds.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>

ActorPropSkillManager::ActorPropSkillManager(VehicleBase& owner) : mVehicle(&owner) {}

std::shared_ptr<BattlePropSkillBase> ActorPropSkillManager::Create(int itemId, int slotId) const {
  const auto* row = GetMetaData<StdScienceRace>(itemId);
  if (!row || !mVehicle) return nullptr;
  auto skill = WeaponKinds::Ins().props.Make(EBattlePropSkillType(row->skill_type));
  // A row with an unregistered type is an error in the tables, unlike a missing row, which gives
  // null.
  if (!skill) throw std::logic_error(Format("Prop Skill Type : {0} NOT Registed!!!", row->skill_type));
  skill->Init(*row, mVehicle, slotId);
  return skill;
}

// Used items continue until they end. The selected item stays selected, even if it moves to another slot.
Ref<BattlePropSkillBase> ActorPropSkillManager::Replace(std::span<const PROTO_ARENA_LOGIC::TPackItem> items) {
  // Remembered by id, since the objects themselves are replaced below.
  const int chosen = mActived ? mActived->SkillID() : -1;
  ActivePropSkill(nullptr);
  std::vector<int> before;  // with used ones, since the server may not know about the last use yet
  for (auto& skill : std::exchange(mPropSkills, {})) {
    before.push_back(skill->SkillID());
    if (skill->Used()) mUsedPropSkills.push_back(std::move(skill));
  }
  Ref<BattlePropSkillBase> fresh;
  for (const auto& item : items) {
    auto skill = Create(item.itemid, item.slotId);
    if (!skill) continue;
    // Each match uses up one old copy, so duplicates count: with {7} before and {7, 7} now, the
    // second 7 is the new item.
    if (const auto known = std::ranges::find(before, item.itemid); known != before.end())
      before.erase(known);
    else if (!fresh)
      fresh = skill.get();
    mPropSkills.push_back(std::move(skill));
  }
  const auto same = std::ranges::find(mPropSkills, chosen, &BattlePropSkillBase::SkillID);
  if (same != mPropSkills.end()) ActivePropSkill(same->get());
  return fresh;
}

void ActorPropSkillManager::ShowUse(int itemId, engine::Vec3 at, int targetId) {
  if (auto skill = Create(itemId, -1))
    mUsedPropSkills.emplace_back(std::move(skill))->OnServerTriggerSkill(at, targetId);
}

void ActorPropSkillManager::ActivePropSkill(const Ref<BattlePropSkillBase>& skill) {
  if (mActived) mActived->Actived = false;
  mActived = skill;
  if (mActived) mActived->Actived = true;
}

Ref<BattlePropSkillBase> ActorPropSkillManager::GetSkillBySlotId(int slotId) const {
  const auto found = std::ranges::find(mPropSkills, slotId, &BattlePropSkillBase::SlotId);
  return found == mPropSkills.end() ? nullptr : found->get();
}

void ActorPropSkillManager::Update(float DeltaTime) {
  // Copies, so that an item may change the lists in its OnUpdate; they also keep each item alive
  // until the loop is done.
  for (const auto* skills : {&mPropSkills, &mUsedPropSkills})
    for (const auto& skill : std::vector(*skills)) skill->OnUpdate(DeltaTime);
  std::erase_if(mUsedPropSkills, [](const auto& skill) { return skill->IsOver(); });
}
