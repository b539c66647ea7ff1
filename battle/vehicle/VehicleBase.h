#pragma once

#include "battle/actions/MovementActions.h"
#include "battle/lockstep/FrameLogicOwner.h"
#include "battle/lockstep/SyncFrameActionBase.h"
#include "battle/movement/PushImpluseInfo.h"
#include "battle/vehicle/LogicBody.h"
#include "battle/vehicle/NewVehicle.h"
#include "battle/vehicle/VehicleData.h"
#include "battle/vehicle/VehicleHits.h"
#include "battle/vehicle/VehicleMotion.h"
#include "battle/vehicle/VehicleParts.h"
#include "battle/vehicle/VehicleScenery.h"
#include "battle/vehicle/VehicleSight.h"
#include "battle/vehicle/VehicleStatus.h"
#include "battle/vehicle/aiming/VehicleAiming.h"
#include "battle/vehicle/aiming/VehicleAngles.h"
#include "battle/visual/VehicleVisual.h"
#include "rules/battle/PveVehicle.h"
#include "scene/camera/FollowedVehicle.h"

#include <vector>

class AIMainNode;
class ActorSKillPassiveManager;
class ActorSkillManager;
class BattleEffectManager;
class VehicleRace;

// A vehicle of a battle, or the one in the showroom. Each of its sides has its own file: status flags, motion, angles,
// sight, scenery, parts.
//
// The battle's logic sees only its logic body and its properties (VehicleLogicOwner.cpp), which change in game frames
// and are the same on all clients. All else is what this client shows.
class VehicleBase : public FollowedVehicle,
                    public FrameLogicOwner,
                    public FrameActionOwner,
                    public VehicleStatus,
                    public VehicleMotion,
                    public VehicleAngles,
                    public VehicleAiming,
                    public VehicleHits,
                    public VehicleSight,
                    public VehicleScenery,
                    public VehicleParts {
public:
  explicit VehicleBase(const NewVehicle& made);
  ~VehicleBase() override;
  virtual void DestoryVechicle();  // removes it from the battle, with its models

  // ---- who it is
  int GetVehicleID() const { return vehicleId_; }
  const std::string Name;  // of its player
  bool IsLocalVehicle() const { return local_; }
  EVehicleType GetVehicleType() const { return data_.VehicleType(); }
  bool IsHelicopter() const { return GetVehicleType() == EVehicleType::Vehicle_Helicopter; }
  bool IsStaticVehicle() const;  // turrets and roadblocks: they never move, and stay upright
  bool IsVehicleAllowJump() const { return !IsHelicopter(); }
  bool Flies() const { return IsHelicopter() && !IsDie(); }
  EPVEVehicleType ExtendType = EPVEVehicleType::None;
  bool IsEscorted() const { return ExtendType == EPVEVehicleType::BeEscorts; }  // the truck of a convoy
  const bool RacingVehicle;
  VehicleRace* Race() const { return race_.get(); }  // its race; null in other battles
  int ArenaCamp = 0, TeamId = 0;                     // TeamId: players who came together; 0: none
  bool IsTeam(const VehicleBase& other) const { return other.ArenaCamp == ArenaCamp; }
  bool IsTeam() const;                                  // on the player's side
  bool IsTeamId() const;                                // came with the player
  bool IsSelf() const;                                  // the player's camera follows it
  bool IsLookBattleMode = false, CanLookEnemy = false;  // the player only watches
  bool CountsAsPlayer = false;                          // the run waits for its player
  bool HasRotateDirWheel = false;                       // steers with wheels: can't turn on the spot
  bool RotateLocal() const;                             // can, by the driving controls
  struct {
    std::uint32_t title = 0, broadcast = 0, dieEffect = 0;  // StdTitle; 0: none
  } Titles;                                                 // that the driver displays

  VehicleData& Data() { return data_; }
  const VehicleData& Data() const { return data_; }
  void UpdateServerProps(const std::vector<PROTO_ARENA_LOGIC::TProp>& props);

  // ---- its model
  bool VehicleResLoadFinished = false;
  bool VehicleDestoryed() const { return destroyed_; }
  virtual VehicleVisual* GetVehicleVisual() const { return nullptr; }
  std::vector<Ref<engine::Node>> GetCollisionGameObject() const;
  virtual float GetTerrainHeightOffset() const { return 0; }
  bool IsRenderable(bool IncludeBlock) const;
  void SendVehicleSizeToServer() const;  // the player's own, once its model is loaded
  virtual void ChangeVehicleView(EVehicleView NewView);
  virtual void ChangeVehicleLOD(EVehicleViewLOD NewLOD);

  // ---- life
  int GetHP() const { return hp_; }
  int GetMaxHp() const { return maxHp_; }
  void SetMaxHp(int maxHp) { maxHp_ = std::max(1, maxHp); }
  void SetHp(int hp);
  bool IsDie() const { return dead_; }
  // The server decides who is destroyed and who respawns; these store the state, and show it. Respawning leaves the hit
  // points at 0: the server sends them next.
  //
  // Some buildings explode with a delay (StdVehicle.vehicle_delay_PlayDie, s): the player's camera turns there first.
  void OnDie(int DieFlag, bool bPlayAudio, int deadEffectid);
  void DieFun(int DieFlag, bool bPlayAudio, int deadEffectid);  // at once
  bool IsLost() const { return dead_ || dies_; }                // or about to explode
  void OnRelive();
  int DieFlag = 0;                                      // how it died
  float ReliveTime = 0;                                 // s until it may come back
  int ReliveRemainCount = 0, RelivePveRemainCount = 0;  // how often it may at once; in PVE battles at all

  // ---- buffs and events, and what they show
  BattleEffectManager& EffectManager();
  // Start and end of an effect of this type (StdBattleEffect.effect_type; 1: torn tracks).
  virtual void ApplyBattleEffect(EHitSide /*Side*/, int /*EffectType*/) {}
  virtual void RemoveBattleEffect(int /*EffectType*/) {}

  // ---- weapons
  ActorSkillManager& SkillManager();
  ActorSKillPassiveManager& SkillPassiveManager();
  void OnSkillCast(const SkillCastAction& cast) override;
  void PlayFireEffect(const BattleSkillBase& Skill);  // recoil of the hull and of the gun that fired
  virtual std::unique_ptr<VehicleCollimation> CreateVehicleCollimation();
  void OutlineVehicle(bool Outline);

  engine::Vec3 GetBodySize() const { return logic_.Shape().size; }

  // ---- the game drives it, on this client
  void InitAINode(const std::string& AIFileName);  // by this graph; empty: no longer
  // The same once this client computes it, or at once if it already does.
  void SetAIGraph(const std::string& AIFileName);
  void HandOver(bool here) override;
  bool IsAIController() const { return ai_ != nullptr; }
  AIMainNode* AIGraph() const { return ai_.get(); }

  // ---- frames
  void Update(float DeltaTime) override;
  void LateUpdate(float DeltaTime) override;
  virtual void SynVheicleStateImmediate(float cameraYawAngle);  // all that moves arrives at once
  void SendActiveWeaponTypeToServer();                          // so that the other clients move the right gun

  // ---- for the camera that follows it
  CameraData GetCameraData() const override;
  bool IsReadyForCamera() const override { return VehicleResLoadFinished; }
  engine::Vec3 GetCameraTargetPosition(bool IncludeCamState) const override;
  engine::Quat GetCameraRotation() const override { return mCameraAngleRotation; }
  float GetCameraFollowAngle() const override { return mCameraAngle; }
  engine::Vec3 GetCameraAimedTargetPosition() const override;
  bool CanZoomCamera() const override {
    return IsLookBattleMode || GetVehicleType() != EVehicleType::Vehicle_Artillery;
  }
  engine::Vec3 GetCachedCamAixsDelta() const override { return mCachedCamAxisDelta; }
  void SetCameraFallow(Ref<CameraFallow> CamFallow) override;
  bool IsCameraFocused() const { return bool(GetCameraFallow()); }
  virtual float GetRotateSpeedY() const { return data_[ActPropDef::MaxRotSpeed] / 1000; }

  // ---- the battle's logic
  LogicBody& Logic() { return logic_; }
  const LogicBody& Logic() const { return logic_; }
  int AirState() const { return airState_; }  // 0 on the ground, 1 in the air, 2 just landed
  int AirHeight() const { return airHeight_; }
  const Ref<engine::Collider>& GetBodyCollider() const { return logic_.Hull(); }  // what others run into
  engine::Pose GetBodyColliderPose() const { return {logic_.position, logic_.Rotation()}; }
  engine::Quat GetTerrainRotation() const;  // the tilt of what is shown

  int GetLogicOwnerGUID() const override { return vehicleId_; }
  ActorProperty* GetActorProperty(const FrameLogic* = nullptr) override { return &data_.GetProperty(); }
  engine::Vec3 GetFrameLogicOwnerParamV(FrameParam param) override;
  engine::Quat GetFrameLogicOwnerParamQ(FrameParam param) override;
  Ref<Tracked> GetFrameLogicOwnerParamO(FrameParam param) override;
  int GetFrameLogicOwnerParamI(FrameParam param) override;
  float GetFrameLogicOwnerParamF(FrameParam param) override;
  void SetFrameLogicOwnerParamV(FrameParam param, engine::Vec3 value) override;
  void SetFrameLogicOwnerParamI(FrameParam param, int value) override;
  void SetFrameLogicOwnerParamF(FrameParam param, float value) override;
  void FollowGround(int deltaTime) override;
  Bytes GetBodyRecord() const override;
  void SetBodyRecord(ByteView data) override;
  void ShowPose(engine::Vec3 pos, float rot) override { ShowAt(pos, rot); }
  void FrameLogicEventCall(FrameEvent evt, Ref<engine::Node> obj, float strength) override;
  bool CanTickLogic(const FrameLogic& fl) override;
  bool IsLogicOwnerLocal() const override { return local_; }
  bool IsLogicOwnerMoving() override;
  bool IsLogicOwnerRotating() override;
  bool IsLogicOwnerBacking() override;
  bool IsLogicOwnerTracingTarget() override { return !IsDie() && TraceTarget; }
  bool IsLogicOwnerControlSyncLocation() override;
  void SyncImmid() override { SynVheicleStateImmediate(0); }
  bool IsWaitingForCollisionInfo() override { return awaitsCollision_; }
  void SetWaitForCollision(bool bWait) override { awaitsCollision_ = bWait; }
  void MaskLastSyncLocationGameTurn() override;
  int GetLastSyncLocationGameTurn() override { return lastLocationTurn_; }
  int GetLastSyncCollideGameTurn() override { return lastCollisionTurn_; }
  void SetLastSyncCollideGameTurn(int turnID) override { lastCollisionTurn_ = turnID; }
  const SyncCollisionAction* GetLastSyncCollisionAction() override { return lastCollision_.get(); }
  void SetLastSyncCollisionAction(const SyncCollisionAction& act) override;
  Push_Type CalcPushResult(FrameLogicOwner& target, bool bOnlyVehicle) override;
  bool AddPushImpluse(const PushImpluseInfo& rInfo) override;
  void ClearPushImpluse() override { pushes_.clear(); }
  engine::Vec3 GetPushImpluseDist(int iCurGameTurn) override;
  bool IsPushImpluseInfoValid(int iPusherID, int iPredictTurnID) override;
  int GetPushImpluseRot(int iCurGameTurn) override;
  FrameColliders* GetFrameCollideResult() override { return &collisions_; }
  void DescribeState(LogicState& state) const override;

  int GetActionOwnerGUID() const override { return vehicleId_; }
  FrameLogicOwner* GetFrameLogicOwner() override { return this; }
  bool CanProcessAction(const SyncFrameActionBase& sab) override;
  bool IsActionOwnerLocal() const override { return local_; }
  bool GetControlEventPermit(int evt) override;
  void SetOwnerCommond(int cmd, std::span<const std::uint8_t> data) override;

protected:
  // Loads the model of its row. After that it is painted and armed, and the vehicle can drive.
  void LoadVehicleModel(const NewVehicle& made);

private:
  void OnModel(Ref<engine::Node> model, const NewVehicle& made);
  void SetShape(const VehicleShape& shape);
  bool CanDrive() const { return CanMove() && !IsDie(); }
  void UpdateVisualMovement(float DeltaTime);
  void UpdateVisualFire(float DeltaTime);
  void UpdateCheckTerrainOut();
  void UpdateVehicleAI(float DeltaTime);
  void UpdateCamera(float DeltaTime);
  BodyPose::Motion GroundMotion() const;
  engine::Vec3 OnGround(engine::Vec3 place) const;

  const int vehicleId_;
  const bool local_;
  Ref<engine::Node> root_;  // above all vehicles
  VehicleData data_;
  bool destroyed_ = false;
  int hp_ = 1, maxHp_ = 1;
  bool dead_ = false, dies_ = false;

  const std::unique_ptr<VehicleRace> race_;

  // Created on first use.
  std::unique_ptr<ActorSkillManager> skills_;
  std::unique_ptr<ActorSKillPassiveManager> passives_;
  std::unique_ptr<BattleEffectManager> effects_;
  std::unique_ptr<AIMainNode> ai_;  // null unless the game drives it here
  std::string aiFile_;
  float aiReadyIn_ = 0;  // s

  LogicBody logic_;
  int airHeight_ = 0, airState_ = 0;
  // Game frames in which something happened last.
  int lastActionTurn_ = 0, lastReliveTurn_ = 0, lastLocationTurn_ = -1, lastCollisionTurn_ = -1;
  bool awaitsCollision_ = false;
  std::shared_ptr<const SyncCollisionAction> lastCollision_;  // null before the first
  std::vector<PushImpluseInfo> pushes_;
  FrameColliders collisions_;
};
