#pragma once

#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tables/enums.h"

#include <span>
#include <vector>

struct StdEquip;
struct StdEquipSlot;
struct StdVehicle;

// What a weapon can do, for the client that fires it and for the server that judges it. Seconds, degrees, metres.
//
//   const WeaponValues gun = TableWeaponValues(equip, slot, vehicle);  // as it leaves the factory
//   const WeaponValues grown = ValuesOf(vehicle.StdVehicleID, vehicle.weapons[0]);  // as its record in a battle has it
struct WeaponValues {
  // ---- what it fires
  int Damage = 0;  // hit points that a shot takes from a vehicle with armour of 100; without armour twice as many
  float BulletSpeed = 0, BulletMaxSpeed = 0, BulletSpeedAccTime = 0;
  float BulletAdjustSpeed = 0;  // of homing ones: how fast they turn
  int BulletCount = 0;          // of a full magazine
  float FireDistanceMin = 0, FireDistanceMax = 0;
  float WeaponDamageRadius = 0, WeaponTriggerRadius = 0, WeaponDamageCircleCount = 0;
  float MissileFollowAngle = 15, MissileFollowAngleAirAngleIncr = 0;
  float TargetLockTime = 0;
  float CachedPreFireCD = 0;      // between two shots
  float CachedTotolReloadCD = 0;  // for a full magazine

  // ---- how it turns. "Yaw" is the gun's way up and down.
  float WeaponFireRotateSpeed = 0, WeaponFireYawRotateSpeed = 0;
  // Of a helicopter's turret, by what it fires.
  float RocketWeaponFireRotateSpeed = 0, CannonWeaponFireRotateSpeed = 0, GunWeaponFireRotateSpeed = 0,
        MissileWeaponFireRotateSpeed = 0;
  float FireAngleMin = 0, FireAngleMax = 0, FireYawAngleMin = 0, FireYawAngleMax = 0;

  // ---- the crosshair's spread, degrees, and how fast it changes, a second
  float CollimationScaleMin = 0, CollimationMoveScaleMax = 0, CollimationRotateScaleMax = 0,
        CollimationFireScaleMax = 0;
  float CollimationPrecision = 0;  // share of the circle that shots scatter over
  float CollimationScaleFactor = 0;
  float CollimationCamKickoffFactor = 0;  // through the scope

  // ---- what a shot does to the picture
  float FireTurretAnimAomunt = 0, FireBodyAnimAomunt = 0;  // recoil: metres, degrees
  float ShootDistortion = 0, ShootShakeValue = 0;
  bool AutoReloadBullet = false;  // the magazine fills by itself

  // Takes what a server's list names; 0 names nothing.
  void UpdateServerProps(EVehicleEquipmentType type, std::span<const PROTO_ARENA_LOGIC::TProp> props);
};

// As it leaves the factory: what it fires is the gun's own, how it turns and scatters belongs to its place. `vehicle`
// turns the turret; it may be missing.
WeaponValues TableWeaponValues(const StdEquip& equip, const StdEquipSlot& slot, const StdVehicle* vehicle);

// As the battle's record has it: all that the server judges by, with whatever has made it better.
WeaponValues ValuesOf(std::uint32_t stdVehicle, const PROTO_ARENA_LOGIC::TWEAPON_INFO& weapon);

// The list from which UpdateServerProps makes these values.
std::vector<PROTO_ARENA_LOGIC::TProp> WeaponServerProps(EVehicleEquipmentType type, const WeaponValues& values);
