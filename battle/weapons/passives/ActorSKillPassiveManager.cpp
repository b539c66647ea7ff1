/*
 * Shows passive skills as a plate's glow or as a battle effect. Trigger and OnBuff choose which,
 * and both kinds leave a timer in a map, by plate or by effect. UpdateSkillManager counts these
 * down and takes away what has expired, so a glow stays on if it isn't called. Showing the same
 * thing again restarts its timer and doesn't add a second one.
 */
#include "battle/weapons/passives/ActorSKillPassiveManager.h"

#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/BattleEffectManager.h"
#include "rules/battle/BattleProps.h"
#include "tables/rows_battle.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>

namespace {

using enum EVehicleEquipmentType;

// Ids of the science that repairs a plate, and of the buffs that make it thicker. Their rows don't say which one.
constexpr struct {
  // No id occurs in two rows, so ShowPlate can stop at the first match.
  EVehicleEquipmentType plate;
  int repairs[3], strengthens[2];
} kPlates[] = {{Equipment_ArmorFront, {61126, 62126, 63126}, {6213701, 6313701}},
               {Equipment_ArmorLeft, {61226, 62226, 63226}, {6223701, 6323701}},
               {Equipment_ArmorRight, {61326, 62326, 63326}, {6233701, 6333701}},
               {Equipment_ArmorBack, {61426, 62426, 63426}, {6243701, 6343701}}};

bool Holds(const auto& ids, int id) { return std::ranges::find(ids, id) != std::end(ids); }

// Counts timers down, and calls `over` for each one that has expired.
void Elapse(std::map<int, float>& times, float seconds, auto&& over) {
  // `over` runs while the entry still exists and must not change this map. A timer of 3 s with
  // frames of 0.5 s expires in the sixth, since exactly 0 counts as over.
  for (auto time = times.begin(); time != times.end();) {
    time->second -= seconds;
    if (time->second > 0) {
      ++time;
      continue;
    }
    over(time->first);
    time = times.erase(time);
  }
}

}  // namespace

void ActorSKillPassiveManager::Trigger(int ScienceID, int Param) {
  const auto* science = GetMetaData<StdScience>(ScienceID);
  if (science && !science->TriggerTips.empty()) BattleEvents::Ins().tip(&mVehicle, science->TriggerTips);
  // This comes before the null check on the skill because OnBuff passes ids of buffs, which
  // needn't have a row in StdScience. A plate's id ends here with its glow and plays no effect.
  const bool plate = ShowPlate(ScienceID);
  const auto* skill = science && !plate ? GetMetaData<StdSkill>(science->skillid) : nullptr;
  if (!skill) return;
  const auto kind = EBattleSkillPassiveType(skill->type);
  // Here the science itself names no plate; `Param` is the id of one that does.
  if (kind == EBattleSkillPassiveType::ArmorWeiXiu) ShowPlate(Param);
  if (kind == EBattleSkillPassiveType::Common || kind == EBattleSkillPassiveType::ArmorFanYing)
    Play(int(skill->battleeffect_id), float(skill->battleeffect_time) / 1000,
         kind == EBattleSkillPassiveType::ArmorFanYing);
}

bool ActorSKillPassiveManager::ShowPlate(int ScienceID) {
  constexpr float kRepaired = 3, kStrengthened = 5;  // s
  for (const auto& [plate, repairs, strengthens] : kPlates) {
    const bool repaired = Holds(repairs, ScienceID);
    if (!repaired && !Holds(strengthens, ScienceID)) continue;
    // 61126 makes the front plate glow green for 3 s, 6213701 red for 5 s.
    mOutlines[Num(plate)] = repaired ? kRepaired : kStrengthened;
    OutlinePlate(Num(plate), true, repaired);
    return true;
  }
  return false;
}

void ActorSKillPassiveManager::OnBuff(int StdBufferID) {
  constexpr float kBrief = 60;  // s; those that last longer, as for a flag, aren't worth a glow
  const auto* row = GetMetaData<StdScienceBuff>(StdBufferID);
  // A buff without a plate of its own counts for all four if it raises armour for less than 60 s:
  // 10 s light them all, 60 s none.
  const bool strengthensAll =
      row && std::uint32_t(row->propid1) == PropWord::Armour && row->propid1_par1 > 0 && row->Duration_par1 < kBrief;
  for (const auto& one : kPlates)
    if (Holds(one.strengthens, StdBufferID))
      Trigger(StdBufferID);
    else if (strengthensAll)
      ShowPlate(one.strengthens[0]);
}

void ActorSKillPassiveManager::Play(int effect, float seconds, bool whereHit) {
  constexpr float kShown = 3, kNear = 10;  // s; metres
  const BeHitBulletData& hit = mVehicle.GetBeHitBulletData();
  // The effect's id also serves as the buff's id, and is the key by which UpdateSkillManager
  // removes it.
  NewBattleEffect made{.StdBufferID = effect,
                       .StdEffectID = effect,
                       .EffectTime = seconds,
                       .ForceApply = true,
                       .PlayType = Play_NotLoop};
  // Towards the shooter. After an explosion nearby, the last shell may have hit long ago, and elsewhere.
  if (whereHit && hit.ButtleDir != engine::Vec3() && Distance(hit.HitPos, mVehicle.GetPosition()) < kNear) {
    made.Pos = hit.HitPos;
    made.Rot = engine::ToEuler(engine::LookRotation(-hit.ButtleDir));
  }
  mVehicle.EffectManager().ApplyEffect(made);
  // Removed after 3 s, even if `seconds` is longer.
  mEffects[effect] = kShown;
}

void ActorSKillPassiveManager::OutlinePlate(int equipmentType, bool on, bool repaired) {
  constexpr engine::Color kGreen{0.45f, 1, 0.35f, 1}, kRed{1, 0.3f, 0.22f, 1};
  // Only the first part of this type that has a visual is outlined. If there is none, nothing
  // happens and the timer simply runs out.
  for (const auto& part : mVehicle.GetVehicleEquipments())
    if (Num(part->EquipmentType()) == equipmentType && part->EquipmentVisual())
      return part->EquipmentVisual()->Materials().Outline(on, repaired ? kGreen : kRed);
}

void ActorSKillPassiveManager::UpdateSkillManager(float DeltaTime) {
  Elapse(mEffects, DeltaTime, [this](int effect) { mVehicle.EffectManager().RemoveEffect(effect); });
  Elapse(mOutlines, DeltaTime, [this](int plate) { OutlinePlate(plate, false, false); });
}
