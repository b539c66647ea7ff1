#include "battle/vehicle/VehicleWeapon.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/VehicleWeaponVisual.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"

#include <array>

namespace {

// The server's numbers of the lowest and highest angle, by type of weapon; 0: it has none.
struct YawAngles {
  std::uint32_t lowest = 0, highest = 0;
};
constexpr std::array<YawAngles, 14> kYawAngles{{{},
                                                {526, 525},
                                                {626, 625},
                                                {726, 725},
                                                {829, 828},
                                                {927, 926},
                                                {1026, 1025},
                                                {},
                                                {},
                                                {},
                                                {},
                                                {},
                                                {1433, 1432},
                                                {1534, 1533}}};
constexpr std::uint32_t kTurretSpeed = 182;
constexpr float kYawSpeed = 50;  // degrees a second, whenever the server sends properties

}  // namespace

VehicleWeapon::VehicleWeapon(VehicleBase& vehicle, const VehicleEquipInfo& info)
    : VehicleEquipment(vehicle, info),
      FireTurretAnimAomunt(info.Equip->fire_turret_anim_amount),
      FireBodyAnimAomunt(info.Equip->fire_body_anim_amount) {
  if (info.EquipInfo) {
    UpdateServerProps(info.EquipInfo->props);
    return;
  }
  if (const ::StdVehicle* row = vehicle.Data().StdVehicle()) {
    WeaponFireRotateSpeed = row->fire_rotate_speed;
    WeaponFireYawRotateSpeed = row->weapon_up_speed;
  }
  FireYawAngleMin = info.EquipSlot->fire_yaw_min_angle;
  FireYawAngleMax = info.EquipSlot->fire_yaw_max_angle;
}

void VehicleWeapon::UpdateServerProps(const std::vector<PROTO_ARENA_LOGIC::TProp>& props) {
  const std::size_t type = std::size_t(EquipmentType());
  const YawAngles yaw = type < kYawAngles.size() ? kYawAngles[type] : YawAngles{};
  WeaponFireRotateSpeed = GetServerPropValue(props, kTurretSpeed, WeaponFireRotateSpeed, 1000);
  WeaponFireYawRotateSpeed = kYawSpeed;
  FireYawAngleMin = GetServerPropValue(props, yaw.lowest, FireYawAngleMin, 1000);
  FireYawAngleMax = GetServerPropValue(props, yaw.highest, FireYawAngleMax, 1000);
}

std::string VehicleWeapon::ModelResource() const {
  const StdEquip& equip = EquipData();
  if (!EquipSlotData().default_equip_resource.empty()) return EquipSlotData().default_equip_resource;
  const ::StdVehicle* row = Vehicle().Data().StdVehicle();
  const int color = row ? row->colortype : 1;
  return color == 3 ? equip.resource3 : color == 2 ? equip.resource2 : equip.resource;
}

engine::Vec3 VehicleWeapon::GetMainWeaponFirePos() const {
  const auto* visual = static_cast<const VehicleWeaponVisual*>(EquipmentVisual());
  return visual ? visual->MainFirePos() : Vehicle().GetPosition();
}

std::unique_ptr<VehicleEquipmentVisual> VehicleWeapon::CreateEquipmentVisual(std::vector<Ref<engine::Node>> objects) {
  return std::make_unique<VehicleWeaponVisual>(*this, std::move(objects));
}

// ---- groups

void VehicleWeaponGroup::AddWeapon(std::shared_ptr<VehicleWeapon> weapon) {
  UpdatePropertys(*weapon);
  mWeapons.push_back(std::move(weapon));
}

void VehicleWeaponGroup::UpdatePropertys(const VehicleWeapon& weapon) {
  WeaponFireRotateSpeed = weapon.WeaponFireRotateSpeed;
  WeaponFireYawRotateSpeed = weapon.WeaponFireYawRotateSpeed;
  FireYawAngleMin = weapon.FireYawAngleMin;
  FireYawAngleMax = weapon.FireYawAngleMax;
}
