#include "rules/battle/WeaponValues.h"

#include "base/Enum.h"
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

constexpr std::array kTypes{Equipment_MainCannon,        Equipment_CassetteCannon, Equipment_CassetteGun,
                            Equipment_Missile,           Equipment_Rocket,         Equipment_Mine,
                            Equipment_CassetteArtillery, Equipment_Artillery};
using Ids = std::array<std::uint32_t, kTypes.size()>;  // a property's id for each of these types; 0: none

constexpr Ids All(std::uint32_t id) {
  Ids ids{};
  ids.fill(id);
  return ids;
}

struct Row {
  std::variant<float WeaponValues::*, int WeaponValues::*> value;
  float divisor;
  Ids ids;
};

using V = WeaponValues;
constexpr Row kRows[] = {
    {&V::Damage, 1, {501, 601, 701, 801, 901, 1001, 1401, 1501}},
    {&V::BulletSpeed, 1000, {502, 602, 702, 802, 902, 0, 1402, 1502}},
    {&V::TargetLockTime, 1000, All(807)},
    {&V::BulletCount, 1, {504, 604, 704, 804, 904, 1004, 1404, 1504}},
    {&V::WeaponTriggerRadius, 1000, {0, 0, 0, 0, 0, 1008, 0, 0}},
    {&V::WeaponDamageRadius, 1000, {0, 0, 0, 0, 0, 1008, 1407, 1507}},
    {&V::WeaponDamageCircleCount, 1, {0, 0, 0, 0, 0, 0, 0, 1522}},
    {&V::FireDistanceMin, 1000, {518, 618, 718, 821, 919, 0, 1419, 1519}},
    {&V::FireDistanceMax, 1000, {517, 617, 717, 820, 918, 0, 1418, 1518}},
    {&V::WeaponFireRotateSpeed, 1000, All(182)},
    {&V::RocketWeaponFireRotateSpeed, 1000, All(929)},
    {&V::CannonWeaponFireRotateSpeed, 1000, All(628)},
    {&V::GunWeaponFireRotateSpeed, 1000, All(728)},
    {&V::MissileWeaponFireRotateSpeed, 1000, All(831)},
    {&V::FireYawAngleMax, 1000, {525, 625, 725, 828, 926, 1025, 1432, 1533}},
    {&V::FireYawAngleMin, 1000, {526, 626, 726, 829, 927, 1026, 1433, 1534}},
    {&V::FireAngleMax, 1000, {527, 627, 727, 830, 928, 0, 1434, 1535}},
    {&V::CollimationPrecision, 1000, {519, 619, 719, 822, 920, 0, 1421, 1521}},
    {&V::CollimationScaleMin, 1000, {520, 620, 720, 823, 921, 0, 1427, 1528}},
    {&V::CollimationMoveScaleMax, 1000, {521, 621, 721, 824, 922, 0, 1428, 1529}},
    {&V::CollimationRotateScaleMax, 1000, {522, 622, 722, 825, 923, 0, 1429, 1530}},
    {&V::CollimationFireScaleMax, 1000, {523, 623, 723, 826, 924, 0, 1430, 1531}},
    {&V::CollimationScaleFactor, 1000, {524, 624, 724, 827, 925, 0, 1431, 1532}},
    {&V::MissileFollowAngle, 1000, {0, 0, 0, 869, 0, 0, 0, 0}},
    {&V::MissileFollowAngleAirAngleIncr, 1000, {0, 0, 0, 900, 0, 0, 0, 0}},
    {&V::CachedPreFireCD, 1000, {503, 603, 703, 803, 903, 1002, 1403, 1503}},
    {&V::CachedTotolReloadCD, 1000, {506, 606, 705, 806, 906, 1005, 1406, 1506}},
};

// Upgrades of missiles reduce their lock time and their reload time by these properties.
constexpr std::uint32_t kLockTimeLess = 871, kReloadLess = 870;
constexpr float kYawSpeed = 50;  // degrees a second, once the server has sent properties

std::uint32_t IdFor(const Row& row, EVehicleEquipmentType type) {
  const auto found = std::ranges::find(kTypes, type);
  return found == kTypes.end() ? 0 : row.ids[std::size_t(found - kTypes.begin())];
}

const TProp* Find(std::span<const TProp> props, std::uint32_t id) {
  const auto found = std::ranges::find_if(
      props, [id](const TProp& prop) { return id != 0 && prop.prop_id == id && prop.prop_value != 0; });
  return found == props.end() ? nullptr : &*found;
}

void Take(WeaponValues& values, EVehicleEquipmentType type, std::span<const TProp> props) {
  for (const Row& row : kRows)
    if (const TProp* prop = Find(props, IdFor(row, type)))
      std::visit([&]<class T>(T V::*value) { values.*value = T(float(prop->prop_value) / row.divisor); }, row.value);
  values.BulletMaxSpeed = std::max(values.BulletMaxSpeed, values.BulletSpeed);
}

}  // namespace

void WeaponValues::UpdateServerProps(EVehicleEquipmentType type, std::span<const TProp> props) {
  Take(*this, type, props);
  WeaponFireYawRotateSpeed = kYawSpeed;
  FireAngleMin = -FireAngleMax;
  if (type != Equipment_Missile) return;
  if (const TProp* less = Find(props, kLockTimeLess)) TargetLockTime -= float(less->prop_value) / 1000;
  if (const TProp* less = Find(props, kReloadLess)) CachedTotolReloadCD -= float(less->prop_value) / 1000;
}

std::vector<TProp> WeaponServerProps(EVehicleEquipmentType type, const WeaponValues& values) {
  std::vector<TProp> props;
  for (const Row& row : kRows) {
    const std::uint32_t id = IdFor(row, type);
    const float value = std::visit([&](auto member) { return float(values.*member); }, row.value);
    if (id == 0 || value == 0 || Find(props, id)) continue;
    TProp& prop = props.emplace_back();
    prop.prop_id = id;
    prop.prop_value = std::int32_t(std::lround(value * row.divisor));
  }
  return props;
}

WeaponValues TableWeaponValues(const StdEquip& equip, const StdEquipSlot& slot, const StdVehicle* vehicle) {
  WeaponValues values;
  values.BulletMaxSpeed = float(equip.equip_max_speed);
  values.BulletAdjustSpeed = equip.dir_adjust_speed;
  values.BulletSpeedAccTime = equip.equip_speed_acc_time / 1000;
  values.EnableBlood = equip.show_blood != 0;
  values.EnableScreenBreak = equip.show_break_screen != 0;
  values.HittedShakeValue = equip.hitted_shake;
  values.ShootShakeValue = equip.fire_shake;
  values.ShootDistortion = equip.fire_distortion;
  values.FireTurretAnimAomunt = equip.fire_turret_anim_amount;
  values.FireBodyAnimAomunt = equip.fire_body_anim_amount;
  values.AutoReloadBullet = slot.is_auto_reload != 0;
  values.CollimationCamKickoffFactor = slot.collimation_cam_kickoff_factor;
  values.FireDistanceMin = equip.attack_min_radius;
  values.TargetLockTime = 2;
  values.WeaponDamageRadius = equip.damage_radius > 0 ? equip.damage_radius : 10;
  values.WeaponTriggerRadius = 20;
  if (vehicle) {
    values.WeaponFireRotateSpeed = values.RocketWeaponFireRotateSpeed = values.CannonWeaponFireRotateSpeed =
        values.GunWeaponFireRotateSpeed = values.MissileWeaponFireRotateSpeed = vehicle->fire_rotate_speed;
    values.WeaponFireYawRotateSpeed = vehicle->weapon_up_speed;
  }
  values.BulletCount = 1;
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
  Take(values, EVehicleEquipmentType(equip.Type), FightRow(EquipProps(equip, 1, 1), equip.fightconvertid));
  return values;
}

WeaponValues ValuesOf(std::uint32_t stdVehicle, const PROTO_ARENA_LOGIC::TWEAPON_INFO& weapon) {
  const auto* equip = GetMetaData<StdEquip>(weapon.stdid);
  const auto* place = GetMetaData<StdEquipSlot>(VehicleSlot(stdVehicle, int(weapon.index)));
  if (!equip || !place) return {};
  WeaponValues values = TableWeaponValues(*equip, *place, GetMetaData<StdVehicle>(stdVehicle));
  values.UpdateServerProps(EVehicleEquipmentType(equip->Type), weapon.props);
  return values;
}
