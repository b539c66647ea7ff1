/*
 * Seeds a vehicle's properties from its table row and then lets the server's updates overwrite
 * them one by one. Both paths write to the same property set, so whatever was written last counts.
 * The server's values are first divided to reach the units that the constructor uses. Maximum
 * speed and fire light time pass through their own setters, because changing them has a further
 * effect; the others are stored directly.
 */
#include "battle/vehicle/VehicleData.h"

#include "engine/math/trig.h"
#include "rules/battle/BattleProps.h"
#include "tables/rows_vehicle.h"

#include <algorithm>

using enum ActPropDef;

namespace {

// The server's ids of properties, and what their values are divided by.
struct ServerProperty {
  std::uint32_t id;
  ActPropDef def;
  // With 1 the value is stored as it came, which suits properties that are kept in thousandths.
  float divisor = 1;
};
// The search takes the first entry with a matching id, so a second entry for the same id would
// have no effect.
constexpr ServerProperty kServerProperties[] = {
    // Speeds and accelerations, in thousandths per second.
    {VehicleProp::Speed, MaxMoveSpeed},
    {VehicleProp::SpeedInTurns, MaxMoveSpeedOnRot},
    {VehicleProp::BrakingInTurns, MoveOnRotDesc},
    {VehicleProp::SpeedInManualTurns, MaxMoveSpeedOnRotManual},
    {VehicleProp::BrakingInManualTurns, MoveOnRotDescManual},
    {VehicleProp::BackwardSpeed, MaxMoveBackSpeed},
    {VehicleProp::Acceleration, MoveAccelerate},
    {VehicleProp::Braking, MoveDesc},
    {VehicleProp::TurningSpeed, MaxRotSpeed},
    {VehicleProp::TurningAcceleration, RotAccelerate},
    {VehicleProp::TurningBraking, RotDesc},
    {VehicleProp::SidewaysSpeed, MaxShiftSpeed},
    {VehicleProp::SidewaysAcceleration, ShiftAccelerate},
    {VehicleProp::SidewaysBraking, ShiftDesc},
    // How far the vehicle sees, and from how far it is seen. "Air": if the other vehicle is a helicopter.
    {VehicleProp::Sight, ViewDistance, 1000},
    {VehicleProp::AirSight, ViewAirDistance, 1000},
    {VehicleProp::MineSight, MineViewDistance, 1000},
    {VehicleProp::Detection, DetectDistance, 1000},
    {VehicleProp::AirDetection, DetectAirDistance, 1000},
    {VehicleProp::Camouflage, ViewHideDistance, 1000},
    {VehicleProp::AirCamouflage, ViewAirHideDistance, 1000},
    {VehicleProp::Piercing, ViewHidePierceDistance, 1000},
    {VehicleProp::AirPiercing, ViewAirHidePierceDistance, 1000},
    {VehicleProp::FireLightTime, FireLightTime},
    {VehicleProp::TurretSpeed, FireRotSpeed, 1000},
    {VehicleProp::GunElevationSpeed, FireYawRotSpeed, 1000},
    // Slopes and pushes.
    {VehicleProp::SteepestSlope, TerPhyUpGate},
    {VehicleProp::GentlestSlope, TerPhyAffectGate},
    {VehicleProp::UphillGain, TerPhyUpHillSpeedUp},
    {VehicleProp::UphillLoss, TerPhyUpHillSpeedDown},
    {VehicleProp::DownhillGain, TerPhyDownHillSpeedUp},
    {VehicleProp::DownhillLoss, TerPhyDownHillSpeedDown},
    {VehicleProp::Mass, OwnerMass},
    {VehicleProp::PushPower, PushPower},
    {VehicleProp::ChasedVehicle, TracingTarget},
    {VehicleProp::ChaseSpeedUp, SpeedAdv},
};

}  // namespace

// The row is kept by pointer and read again later, so it must outlive this object.
VehicleData::VehicleData(const ::StdVehicle* row) : row_(row) {
  if (!row) return;
  HelicopterHeight = row->helicopter_height;
  // The row's speeds and accelerations become thousandths here: a move_speed of 10 gives 10000,
  // and 6000 in turns. Distances and the gun's speeds are taken unscaled, so a view_distance of
  // 200 gives a DetectDistance of 300. Properties not listed, such as OwnerMass, aren't set until
  // the server sends them.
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
  // The current speed is compared as a whole number, so the limit is cut to one as well. With a
  // limit of 8000.7, a current speed of 9000 becomes 8000, while 5000 stays.
  const int most = TruncToInt(speed);
  if (property_.GetActorPropertyI(CurMoveSpeed) > most) property_.SetActorProperty(CurMoveSpeed, float(most));
}

void VehicleData::SetFireLightTime(float time) {
  // The comparison must come before the write; after it, the two times would be equal. Each call
  // sets the flag anew, so repeating the same time clears it.
  IsNeedSyncFireLightTime = time != (*this)[FireLightTime];
  property_.SetActorProperty(FireLightTime, time);
}

// Entries are applied in order, so the later of two with the same id wins.
void VehicleData::UpdateServerProps(std::span<const PROTO_ARENA_LOGIC::TProp> props) {
  for (const PROTO_ARENA_LOGIC::TProp& prop : props) {
    const auto known = std::ranges::find(kServerProperties, prop.prop_id, &ServerProperty::id);
    // An id that isn't in the table is skipped, and the rest are still applied.
    if (known == std::end(kServerProperties)) continue;
    // A Sight of 45000 becomes 45, while a Speed of 12000 stays 12000.
    const float value = float(prop.prop_value) / known->divisor;
    if (known->def == MaxMoveSpeed)
      SetMoveSpeed(value);
    else if (known->def == FireLightTime)
      SetFireLightTime(value);
    else
      property_.SetActorProperty(known->def, value);
  }
}
