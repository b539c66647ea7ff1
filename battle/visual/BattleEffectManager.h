#pragma once

#include "battle/visual/VehicleVisual.h"
#include "scene/effects/ParticleManager.h"

#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

struct StdBattleEffect;
class VehicleBase;

// An effect to apply. Its row defines particles, sounds and icon.
struct NewBattleEffect {
  int StdBufferID = 0;
  std::optional<int> EffectID;  // the server's number of this stack, which may be 0; otherwise the same as StdBufferID
  int StdEffectID = 0;          // row of StdBattleEffect
  float EffectTime = 0;         // s
  EHitSide Side = EHitSide::HitSide_None;
  engine::Vec3 Pos{}, Rot{};       // Pos 0: on the vehicle
  bool ShowCommanderIcon = false;  // over the vehicle, as a commander's call
  bool ForceApply = false;         // restarts it if it is active already
  ParticlePlayType PlayType = Play_Default;
  bool Audio = true, PlayerTrigger = false;  // PlayerTrigger: with the sound for the player's own action
  engine::Vec3 SoundFrom{};                  // where the sound comes from, seen from the vehicle; metres
};

// An effect's particles for this distance and the player's quality.
const std::string& ParticleOf(const StdBattleEffect& row, EVehicleViewLOD lod);
const std::string& UIParticleOf(const StdBattleEffect& row);  // those over the whole picture, in the player's language
std::string_view StartSound(const StdBattleEffect& row);      // in the player's language; one of several at random

// The visible and audible effect of a buff or an event on a vehicle: one row of StdBattleEffect, with the number of
// times that it has been stacked.
class BattleEffect : public Tracked {
public:
  struct Item {
    int EffectID = 0;            // the server's number of this buff, or the effect's key
    float BattleEffectTime = 0;  // s left, for the display: it ends when it is removed
  };

  int StdBufferID = 0;                          // by which it is found: the buff's row, or what its maker chose
  const StdBattleEffect* EffectData = nullptr;  // null: there is no such row, and nothing is shown
  bool ShowCommanderIcon = false;
  std::vector<Item> EffectItems;  // in the order in which they came
  float TimeLeft() const;         // of the longest

private:
  friend class BattleEffectManager;
  enum Sound { Start = 1, End = 2, Trigger = 3 };
  void PlaySound(VehicleBase& vehicle, std::string_view name, Sound kind, float volume, engine::Vec3 from = {}) const;
  void Apply(VehicleBase& vehicle, const NewBattleEffect& how);
  void Remove(VehicleBase& vehicle, bool byPlayer, bool immediately);
  void Spawn(VehicleBase& vehicle, const NewBattleEffect& how);
  void Show(const VehicleBase& vehicle) const;

  bool local_ = false;                    // started by this client, not by the server
  std::optional<NewBattleEffect> waits_;  // for the vehicle's model
  ParticleObjectRef cachedParticle_, cachedUIParticle_;
};

// All effects on one vehicle.
//
//   vehicle.EffectManager().ApplyEffect({.StdBufferID = buff, .StdEffectID = row, .EffectTime = 5});
//   vehicle.EffectManager().RemoveEffect(buff);
//   vehicle.EffectManager().PlayEffect(50007);  // once
class BattleEffectManager : public Tracked {
public:
  explicit BattleEffectManager(VehicleBase& vehicle) : vehicle_(vehicle) {}

  void ApplyEffect(const NewBattleEffect& effect);  // until it is removed. Wrecks get none
  void PlayEffect(const NewBattleEffect& effect);   // once, also on wrecks
  void PlayEffect(int StdEffectID) { PlayEffect({.StdEffectID = StdEffectID}); }
  void KeepEffect(int StdEffectID);                             // this client's own, without icon, until RemoveEffect
  void RemoveEffectID(int EffectID, bool Immediately = false);  // one stack
  void RemoveEffect(int StdBufferID, bool Immediately = false);
  void UpdateEffect(int EffectID, int StdBufferID, float EffectTime);
  std::shared_ptr<BattleEffect> FindEffect(int StdBufferID) const;  // null when it isn't on the vehicle
  void ClearEffects();

  // In the order in which they came.
  std::span<const std::shared_ptr<BattleEffect>> BattleEffects() const { return effects_; }
  // Those with an icon: all, which are shown over the vehicle, or those that the driver's own list has.
  enum class IconsFor { OverVehicle, OwnList };
  std::vector<std::shared_ptr<const BattleEffect>> Icons(std::size_t most, IconsFor place) const;

  void UpdateEffectManager(float DeltaTime);  // each frame

private:
  std::vector<std::shared_ptr<BattleEffect>>::iterator Find(int StdBufferID);

  VehicleBase& vehicle_;
  std::vector<std::shared_ptr<BattleEffect>> effects_;
  int cachedLocalEffectID_ = -1;  // what was played once last, and when
  double cachedLocalEffectTriggerTime_ = 0;
};
