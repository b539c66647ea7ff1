#pragma once

#include <array>
#include <cstdint>

// The numbers of a vehicle that its movement reads and writes. Speeds are units or degrees a second × 1000.
enum class ActPropDef : std::int32_t {
  Invalid = -1,
  VehiclePropertyBegin,
  CurMoveSpeed,
  MaxMoveSpeed,
  HalfMaxMoveSpeed,
  MaxMoveBackSpeed,
  MoveAccelerate,
  MoveDesc,
  MaxMoveSpeedOnRot,
  MoveOnRotDesc,
  MaxMoveSpeedOnRotManual,
  MoveOnRotDescManual,
  ViewDistance,
  ViewAirDistance,
  MineViewDistance,
  DetectDistance,
  DetectAirDistance,
  ViewHideDistance,
  ViewAirHideDistance,
  ViewHidePierceDistance,
  ViewAirHidePierceDistance,
  FireLightTime,
  CurRotSpeed,
  MaxRotSpeed,
  RotAccelerate,
  RotDesc,
  CurShiftSpeed,
  MaxShiftSpeed,
  ShiftAccelerate,
  ShiftDesc,
  FireRotSpeed,
  FireYawRotSpeed,
  ControlType,  // 1: automatic
  TerPhyUpGate,
  TerPhyAffectGate,
  TerPhyUpHillSpeedUp,
  TerPhyUpHillSpeedDown,
  TerPhyDownHillSpeedUp,
  TerPhyDownHillSpeedDown,
  VeticalSpeed,
  OwnerMass,
  PushPower,
  TracingTarget,
  SpeedAdv,
  VehiclePropertyEnd,
  Count
};

// The property table of one vehicle. Ids outside of begin and end read 0 and can't be written.
class ActorProperty {
public:
  float GetActorPropertyF(ActPropDef def) const { return Valid(def) ? values_[std::size_t(def)] : 0; }
  int GetActorPropertyI(ActPropDef def) const;  // truncated, but values at most 0.2 below a whole number are rounded up

  // The maximum speed sets its half too.
  void SetActorProperty(ActPropDef def, float v);

private:
  static constexpr bool Valid(ActPropDef def) {
    return def > ActPropDef::VehiclePropertyBegin && def < ActPropDef::VehiclePropertyEnd;
  }
  std::array<float, std::size_t(ActPropDef::Count)> values_{};
};
