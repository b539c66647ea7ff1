#pragma once

#include "battle/visual/Decorations.h"
#include "battle/visual/VehicleLOD.h"
#include "battle/visual/VehicleMaterials.h"
#include "battle/visual/VehicleModel.h"
#include "battle/visual/VehiclePaint.h"
#include "core/setting/GameQuality.h"
#include "scene/effects/ParticleManager.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

class VehicleBase;
class VehicleWeapon;
enum class EVehicleView : std::int32_t;

// Which side of a vehicle was hit.
enum class EHitSide : std::int32_t { HitSide_None, HitSide_Front, HitSide_Left, HitSide_Right, HitSide_Back };
enum class EHitArmor : std::int32_t { HitArmor_front, HitArmor_back, HitArmor_left, HitArmor_right, HitArmor_turret };

// The drawn model of a vehicle: its parts, colliders, materials, levels of detail and shadows. It follows the vehicle;
// nothing that the battle computes reads it. A class for each kind of vehicle moves it.
class VehicleVisual : public Tracked {
public:
  explicit VehicleVisual(VehicleBase& vehicle) : mVehicle(vehicle) {}
  const VehicleBase& Vehicle() const { return mVehicle; }

  // ---- the model, below the root of all vehicles
  virtual void LoadModel(Ref<engine::Node> model, Ref<engine::Node> root);
  virtual void AllWeaponCreateFinished() {}
  virtual void DestoryVheicle();
  const Ref<engine::Node>& GetGameObject() const { return mModel; }
  const VehicleModel& Parts() const { return mParts; }
  const VehicleShape& Shape() const { return shape_; }              // without the scale of the model
  Ref<engine::Node> GetChildTranform(std::string_view name) const;  // active when the model came
  bool SetModelScale(float scale);                                  // at once, or when the model comes: then false
  VehicleMaterials& Materials() { return materials_; }
  VehiclePaint& Painted() { return paint_; }  // with all its parts
  const VehiclePaint& Painted() const { return paint_; }
  Decorations& Decorated() { return decorations_; }

  // ---- where it is drawn
  virtual engine::Vec3 GetPosition() const;
  virtual engine::Quat GetTerrainRotation() const { return {}; }
  virtual engine::Vec3 GetVehicleBodyCenterPosition() const { return GetPosition(); }
  virtual engine::Vec3 GetVehicleFireDirection() const { return engine::kForward; }  // of the gun
  virtual engine::Vec3 GetVehicleFireAngle() const { return {}; }                    // the same as angles
  bool IsRenderable() const;                                                         // a camera saw it

  // ---- hits
  std::vector<Ref<engine::Node>> GetCollisionGameObject() const { return mCollisionGameObjs; }
  virtual bool IsVehicleTurret(const Ref<engine::Node>& object) const {
    return object && object == mParts.turretCollider;
  }
  EHitSide GetHitSide(engine::Vec3 hit) const;
  EHitArmor GetHitArmor(const Ref<engine::Node>& object, engine::Vec3 hit) const;
  float GetVehicleOriginalFrontAngle() const;  // degrees that the front takes to each side

  // ---- frames and events
  bool EnabledMoveingMoveEffect = true;  // false: it looks as if it had stopped, whatever its speed
  bool WreckBurns = true;                // for some seconds after the destruction
  virtual void UpdateVisualMovement(float DeltaTime, bool force) = 0;
  virtual void UpdateVisualFire(float DeltaTime, bool force) = 0;
  virtual void SynVheicleStateImmediate() = 0;
  virtual void VehicleViewChanged(EVehicleView NewView);
  virtual void VehicleViewLODChanged(EVehicleViewLOD NewLOD);
  virtual void SetCameraFallow(bool followed);
  virtual void ProcessMeshShadowing(EQuality quality);  // when the model comes, and when the player changes the quality
  virtual void DoVehicleForwardAnimation() {}
  virtual void DoVehicleBackwardAnimation() {}
  virtual void SetHitGroundBegin(float /*strength*/) {}
  virtual void PlayFireEffect(const VehicleWeapon& weapon) { FlashInScope(weapon); }  // this weapon has fired
  void UpdateDamageTexture(float share);
  virtual void OnDie(bool dieFlag, bool playAudio);  // dieFlag: its turret is blown off, if it has one
  void PlayKillersEffect(int id);                    // StdBattleEffect: what the killer wears for this
  virtual void OnRelive();

protected:
  // How the model throws shadows: with all that is drawn, with its simplest hull alone, or not at all.
  enum class Shadow { Full, Simple, None };
  void CastShadow(Shadow shadow, bool receives);
  void Explode();                                  // effect and sound
  void Burn();                                     // the wreck, until it is back
  void FlashInScope(const VehicleWeapon& weapon);  // of the shot, in front of the camera

  VehicleBase& mVehicle;
  Ref<engine::Node> mModel;
  VehicleModel mParts;
  std::vector<Ref<engine::Renderer>> mCachedMeshrenders;
  std::vector<Ref<engine::Node>> mCollisionGameObjs;

private:
  void BuildColliders();
  void BuildShadow();
  float HitAngle(engine::Vec3 hit, bool& right) const;

  VehicleShape shape_;
  VehicleLOD vehicleLOD_;
  Ref<engine::Renderer> vehicleBodyRender_, shadowBody_;
  std::map<std::string, Ref<engine::Node>, std::less<>> cachedTransformMapping_;
  VehicleMaterials materials_;
  VehiclePaint paint_{*this};
  Decorations decorations_{*this};
  float scaleAmount_ = 1;
  ParticleObjectRef fire_;         // of the wreck
  double playFireEffectTime_ = 0;  // s; when the flash was last seen through the scope
};
