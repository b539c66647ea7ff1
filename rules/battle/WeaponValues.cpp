/*
 * Turns table rows and a server's list of numbered integer properties into the members of one
 * WeaponValues, and such values back into a list. One table, kRows, drives both directions: it
 * ties a member to a divisor and to the property id for each weapon type. Table columns come
 * first, then the equipment row's properties, and in ValuesOf the battle record's list last, so
 * that a later source overrides an earlier one. A property that is missing or 0 leaves the member
 * as it was.
 */
#include "rules/battle/WeaponValues.h"

#include "rules/battle/BattleProps.h"
#include "rules/growth/VehicleSetup.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <variant>

using enum EVehicleEquipmentType;
using PROTO_ARENA_LOGIC::TProp;

namespace {

// A type's position here is also its position in an Ids array, so the two orders must change
// together. Equipment_Missile stands fourth, which is why the MissileFollow rows below put their
// id after three zeros.
constexpr std::array kWeaponTypes{Equipment_MainCannon,        Equipment_CassetteCannon, Equipment_CassetteGun,
                                  Equipment_Missile,           Equipment_Rocket,         Equipment_Mine,
                                  Equipment_CassetteArtillery, Equipment_Artillery};
using Ids = WeaponProp::Ids;

constexpr Ids All(std::uint32_t id) {
  Ids ids{};
  ids.fill(id);
  return ids;
}

// The list's integer divided by `divisor` gives the member: 1500 with a divisor of 1000 becomes
// 1.5. An id of 0 means that this weapon type has no such property.
struct Row {
  std::variant<float WeaponValues::*, int WeaponValues::*> value;
  float divisor;
  Ids ids;
};

using V = WeaponValues;
constexpr Row kRows[] = {
    {&V::Damage, 1, WeaponProp::Damage},
    {&V::BulletSpeed, 1000, WeaponProp::ShellSpeed},
    {&V::TargetLockTime, 1000, All(WeaponProp::LockTime)},
    {&V::BulletCount, 1, WeaponProp::Magazine},
    {&V::WeaponTriggerRadius, 1000, WeaponProp::TriggerRadius},
    {&V::WeaponDamageRadius, 1000, WeaponProp::BlastRadius},
    {&V::WeaponDamageCircleCount, 1, WeaponProp::BlastCircles},
    {&V::FireDistanceMin, 1000, WeaponProp::ShortestRange},
    {&V::FireDistanceMax, 1000, WeaponProp::Range},
    {&V::WeaponFireRotateSpeed, 1000, All(VehicleProp::TurretSpeed)},
    {&V::RocketWeaponFireRotateSpeed, 1000, All(WeaponProp::RocketTurretSpeed)},
    {&V::CannonWeaponFireRotateSpeed, 1000, All(WeaponProp::CannonTurretSpeed)},
    {&V::GunWeaponFireRotateSpeed, 1000, All(WeaponProp::GunTurretSpeed)},
    {&V::MissileWeaponFireRotateSpeed, 1000, All(WeaponProp::MissileTurretSpeed)},
    {&V::FireYawAngleMax, 1000, WeaponProp::HighestElevation},
    {&V::FireYawAngleMin, 1000, WeaponProp::LowestElevation},
    {&V::FireAngleMax, 1000, WeaponProp::TurningRange},
    {&V::CollimationPrecision, 1000, WeaponProp::Scatter},
    {&V::CollimationScaleMin, 1000, WeaponProp::SmallestCircle},
    {&V::CollimationMoveScaleMax, 1000, WeaponProp::CircleByDriving},
    {&V::CollimationRotateScaleMax, 1000, WeaponProp::CircleByTurning},
    {&V::CollimationFireScaleMax, 1000, WeaponProp::CircleByFiring},
    {&V::CollimationScaleFactor, 1000, WeaponProp::CircleSpeed},
    {&V::MissileFollowAngle, 1000, {0, 0, 0, WeaponProp::MissileTurn}},
    {&V::MissileFollowAngleAirAngleIncr, 1000, {0, 0, 0, WeaponProp::MissileTurnInAir}},
    {&V::CachedPreFireCD, 1000, WeaponProp::ShotInterval},
    {&V::CachedTotolReloadCD, 1000, WeaponProp::ReloadTime},
};

constexpr float kYawSpeed = 50;  // degrees a second, once the server has sent properties

// Gives 0 for a type outside kWeaponTypes. Find rejects 0, so such a weapon takes nothing from a
// list, and nothing is written for it.
std::uint32_t IdFor(const Row& row, EVehicleEquipmentType type) {
  const auto found = std::ranges::find(kWeaponTypes, type);
  return found == kWeaponTypes.end() ? 0 : row.ids[std::size_t(found - kWeaponTypes.begin())];
}

// The first entry with this id and a value other than 0, or null. The pointer leads into the
// caller's list and must not outlive it.
const TProp* Find(std::span<const TProp> props, std::uint32_t id) {
  const auto found = std::ranges::find_if(
      props, [id](const TProp& prop) { return id != 0 && prop.prop_id == id && prop.prop_value != 0; });
  return found == props.end() ? nullptr : &*found;
}

void Take(WeaponValues& values, EVehicleEquipmentType type, std::span<const TProp> props) {
  for (const Row& row : kRows)
    if (const TProp* prop = Find(props, IdFor(row, type)))
      std::visit([&]<class T>(T V::* value) { values.*value = T(float(prop->prop_value) / row.divisor); }, row.value);
  // Keeps the maximum from falling below the speed just taken: 600 from the table and 850000 in
  // the list leave both at 850.
  values.BulletMaxSpeed = std::max(values.BulletMaxSpeed, values.BulletSpeed);
}

}  // namespace

void WeaponValues::UpdateServerProps(EVehicleEquipmentType type, std::span<const TProp> props) {
  Take(*this, type, props);
  WeaponFireYawRotateSpeed = kYawSpeed;
  // The lower limit mirrors the upper one, so 30 gives -30. This also happens when the list names
  // no turning range, and then replaces the slot's own lower limit.
  FireAngleMin = -FireAngleMax;
  // Must follow Take, which sets the full times and would overwrite a reduction made earlier. A
  // lock time of 3000 with a reduction of 500 ends at 2.5 seconds.
  if (type != Equipment_Missile) return;
  if (const TProp* less = Find(props, WeaponProp::LockTimeReduction)) TargetLockTime -= float(less->prop_value) / 1000;
  if (const TProp* less = Find(props, WeaponProp::ReloadReduction))
    CachedTotolReloadCD -= float(less->prop_value) / 1000;
}

// Carries only members that have a row in kRows. A missile's reductions get no entry of their own,
// as they are already subtracted from the times.
std::vector<TProp> WeaponServerProps(EVehicleEquipmentType type, const WeaponValues& values) {
  std::vector<TProp> props;
  for (const Row& row : kRows) {
    const std::uint32_t id = IdFor(row, type);
    const float value = std::visit([&](auto member) { return float(values.*member); }, row.value);
    // Should two rows share an id for this type, the first one with a value keeps it. Zeros are
    // left out because a reader takes 0 as not named.
    if (id == 0 || value == 0 || Find(props, id)) continue;
    TProp& prop = props.emplace_back();
    prop.prop_id = id;
    // Rounded, since a fraction times 1000 can land just below the whole number and a plain cast
    // would lose one.
    prop.prop_value = std::int32_t(std::lround(value * row.divisor));
  }
  return props;
}

WeaponValues TableWeaponValues(const StdEquip& equip, const StdEquipSlot& slot, const StdVehicle* vehicle) {
  WeaponValues values;
  values.BulletMaxSpeed = float(equip.equip_max_speed);
  values.BulletAdjustSpeed = equip.dir_adjust_speed;
  values.BulletSpeedAccTime = equip.equip_speed_acc_time / 1000;
  values.ShootShakeValue = equip.fire_shake;
  values.ShootDistortion = equip.fire_distortion;
  values.FireTurretAnimAomunt = equip.fire_turret_anim_amount;
  values.FireBodyAnimAomunt = equip.fire_body_anim_amount;
  values.AutoReloadBullet = slot.is_auto_reload != 0;
  values.CollimationCamKickoffFactor = slot.collimation_cam_kickoff_factor;
  values.BulletSpeed = float(equip.equip_speed);
  values.FireDistanceMin = equip.attack_min_radius;
  values.FireDistanceMax = equip.attack_max_radius;
  values.TargetLockTime = 2;
  values.WeaponDamageRadius = equip.damage_radius > 0 ? equip.damage_radius : 10;
  values.WeaponTriggerRadius = 20;
  // Without a vehicle these speeds stay 0 until a list of properties names them.
  if (vehicle) {
    values.WeaponFireRotateSpeed = values.RocketWeaponFireRotateSpeed = values.CannonWeaponFireRotateSpeed =
        values.GunWeaponFireRotateSpeed = values.MissileWeaponFireRotateSpeed = vehicle->fire_rotate_speed;
    values.WeaponFireYawRotateSpeed = vehicle->weapon_up_speed;
  }
  values.BulletCount = std::max(1, int(slot.bullet_count));
  values.CachedPreFireCD = slot.cd / 1000;
  // A slot without a reload time for its clip uses the pause between shots: a `cd` of 4000 then
  // gives 4 seconds for both.
  values.CachedTotolReloadCD = slot.clip_reload_time > 0 ? float(slot.clip_reload_time) / 1000 : slot.cd / 1000;
  values.FireAngleMin = slot.fire_min_angle;
  values.FireAngleMax = slot.fire_max_angle;
  values.FireYawAngleMin = slot.fire_yaw_min_angle;
  values.FireYawAngleMax = slot.fire_yaw_max_angle;
  values.CollimationScaleMin = slot.collimation_scale_min;
  values.CollimationMoveScaleMax = slot.collimation_move_scale_max;
  values.CollimationRotateScaleMax = slot.collimation_rotate_scale_max;
  values.CollimationFireScaleMax = slot.collimation_fire_scale_max;
  values.CollimationPrecision = slot.collimation_precision;
  values.CollimationScaleFactor = slot.collimation_scale_factor;
  // Lays the equipment's properties over the columns, so it has to come last. Take alone leaves
  // the slot's lower angle and the vehicle's yaw speed as they are, which UpdateServerProps would
  // replace.
  Take(values, EVehicleEquipmentType(equip.Type), FightRow(EquipProps(equip, 1, 1), equip.fightconvertid));
  return values;
}

WeaponValues ValuesOf(std::uint32_t stdVehicle, const PROTO_ARENA_LOGIC::TWEAPON_INFO& weapon) {
  const auto* equip = GetMetaData<StdEquip>(weapon.stdid);
  const auto* place = GetMetaData<StdEquipSlot>(VehicleSlot(stdVehicle, int(weapon.index)));
  // Without the equipment or its slot the result is a default WeaponValues, with a damage of 0. A
  // missing vehicle row does not stop the calculation.
  if (!equip || !place) return {};
  WeaponValues values = TableWeaponValues(*equip, *place, GetMetaData<StdVehicle>(stdVehicle));
  values.UpdateServerProps(EVehicleEquipmentType(equip->Type), weapon.props);
  return values;
}
