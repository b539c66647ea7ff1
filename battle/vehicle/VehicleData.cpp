#include "battle/vehicle/VehicleData.h"

#include "engine/math/trig.h"
#include "tables/rows_vehicle.h"

#include <algorithm>

using enum ActPropDef;

namespace {

// The server's ids of properties, and what their values are divided by. 0: whole numbers, which aren't divided.
struct ServerProperty {
  std::uint32_t id;
  ActPropDef def;
  float divisor = 1;
};
constexpr ServerProperty kServerProperties[] = {
    // Speeds and accelerations, in thousandths per second.
    {6, MaxMoveSpeed},
    {207, MaxMoveSpeedOnRot},
    {208, MoveOnRotDesc},
    {210, MaxMoveSpeedOnRotManual},
    {211, MoveOnRotDescManual},
    {206, MaxMoveBackSpeed},
    {7, MoveAccelerate},
    {16, MoveDesc},
    {8, MaxRotSpeed},
    {9, RotAccelerate},
    {12, RotDesc},
    {13, MaxShiftSpeed},
    {14, ShiftAccelerate},
    {15, ShiftDesc},
    // How far the vehicle sees, and from how far it is seen. "Air": if the other vehicle is a helicopter.
    {10, ViewDistance, 1000},
    {11, ViewAirDistance, 1000},
    {28, MineViewDistance, 1000},
    {17, DetectDistance, 1000},
    {18, DetectAirDistance, 1000},
    {170, ViewHideDistance, 1000},
    {169, ViewAirHideDistance, 1000},
    {2030, ViewHidePierceDistance, 1000},
    {2031, ViewAirHidePierceDistance, 1000},
    {171, FireLightTime},
    {182, FireRotSpeed, 1000},
    {528, FireYawRotSpeed, 1000},
    // Slopes and pushes.
    {344, TerPhyUpGate, 0},
    {345, TerPhyAffectGate, 0},
    {346, TerPhyUpHillSpeedUp, 0},
    {347, TerPhyUpHillSpeedDown, 0},
    {348, TerPhyDownHillSpeedUp, 0},
    {349, TerPhyDownHillSpeedDown, 0},
    {398, OwnerMass, 0},
    {399, PushPower, 0},
    {483, TracingTarget, 0},
    {484, SpeedAdv, 0},
};

}  // namespace

VehicleData::VehicleData(const ::StdVehicle* row) : row_(row) {
  if (!row) return;
  HelicopterHeight = row->helicopter_height;
  const std::pair<ActPropDef, float> values[] = {
      {MaxMoveSpeed, row->move_speed * 1000},
      {MaxMoveSpeedOnRot, row->move_speed * 1000 * 0.6f},
      {MaxMoveSpeedOnRotManual, row->move_speed * 1000 * 0.6f},
      {MaxMoveBackSpeed, row->move_back_speed * 1000},
      {MoveAccelerate, row->start_speed_acc * 1000},
      {MoveDesc, row->stop_speed_acc * 1000},
      {MoveOnRotDesc, row->stop_speed_acc * 1000 * 0.3f},
      {MoveOnRotDescManual, row->stop_speed_acc * 1000 * 0.3f},
      {MaxRotSpeed, row->rotate_speed * 1000},
      {RotAccelerate, row->rotate_start_speed_acc * 1000},
      {RotDesc, row->rotate_stop_speed_acc * 1000},
      {MaxShiftSpeed, row->shift_speed * 1000},
      {ShiftAccelerate, row->shift_start_speed_acc * 1000},
      {ShiftDesc, row->shift_stop_speed_acc * 1000},
      {ViewDistance, row->view_distance},
      {ViewAirDistance, row->view_distance},
      {DetectDistance, row->view_distance * 1.5f},
      {DetectAirDistance, row->view_distance * 1.5f},
      {FireRotSpeed, row->fire_rotate_speed},
      {FireYawRotSpeed, row->weapon_up_speed},
      {TerPhyUpGate, 670},
      {TerPhyAffectGate, 250},
  };
  for (const auto& [def, value] : values) property_.SetActorProperty(def, value);
}

EVehicleType VehicleData::VehicleType() const { return row_ ? EVehicleType(row_->type) : EVehicleType::Vehicle_None; }

void VehicleData::SetMoveSpeed(float speed) {
  property_.SetActorProperty(MaxMoveSpeed, speed);
  const int most = TruncToInt(speed);
  if (property_.GetActorPropertyI(CurMoveSpeed) > most) property_.SetActorProperty(CurMoveSpeed, float(most));
}

void VehicleData::SetFireLightTime(float time) {
  IsNeedSyncFireLightTime = time != (*this)[FireLightTime];
  property_.SetActorProperty(FireLightTime, time);
}

void VehicleData::UpdateServerProps(std::span<const PROTO_ARENA_LOGIC::TProp> props) {
  for (const PROTO_ARENA_LOGIC::TProp& prop : props) {
    const auto known = std::ranges::find(kServerProperties, prop.prop_id, &ServerProperty::id);
    if (known == std::end(kServerProperties)) continue;
    const float value = float(prop.prop_value) / (known->divisor > 0 ? known->divisor : 1);
    if (known->def == MaxMoveSpeed)
      SetMoveSpeed(value);
    else if (known->def == FireLightTime)
      SetFireLightTime(value);
    else
      property_.SetActorProperty(known->def, value);
  }
}
