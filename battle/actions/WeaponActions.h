#pragma once

#include "base/Enum.h"
#include "battle/lockstep/ControlEvent.h"
#include "battle/lockstep/FrameAction.h"

// A vehicle casts a skill; firing a weapon is one too. The vehicle's skills do the rest: FrameActionOwner::OnSkillCast.
class SkillCastAction final : public FrameAction<SkillCastAction, PROTO_FRAME_SyncAction::CSSkillCastAction,
                                                 PROTO_FRAME_SyncAction::SCSkillCastAction> {
public:
  SkillCastAction() = default;
  SkillCastAction(int ownerGuid, int skillID, engine::Vec3 targetPos, int targetID, float timeStamp, int count,
                  int maxCount);

  int m_iSkillID = -1;
  engine::Vec3 m_vTargetPos;
  int m_iTargetID = -1;  // guid of the target; -1: none
  bool m_bHit = false;
  float m_fTimeStamp = -1;        // ms, on the clock of the client that casts
  int mCount = 0, mMaxCount = 0;  // shells before the cast, and the most that the skill holds
  static void Fields(auto&& field, auto& action, auto& data) {
    field(action.m_iSkillID, data.skillid);
    field(action.m_vTargetPos, data.targetpos);
    field(action.m_iTargetID, data.targetid);
    field(action.m_bHit, data.bHit);
    field(action.m_fTimeStamp, data.timestamp);
    field(action.mCount, data.bulletCount);
    field(action.mMaxCount, data.bulletMaxCount);
  }
  void ProcessAction(int delayTime) override;
  int GetActionType() const override { return Num(ControlEvent::SkillCast); }
  int GetActionLockValue() const override { return m_iSkillID; }
};

// What a vehicle aims at. On the other clients its turret then follows that target by itself.
class SyncAimTargetAction final : public FrameAction<SyncAimTargetAction, PROTO_FRAME_SyncAction::CSSyncAimTargetAction,
                                                     PROTO_FRAME_SyncAction::SCSyncAimTargetAction> {
public:
  SyncAimTargetAction() = default;
  SyncAimTargetAction(int ownerGuid, int targetID) : m_iTargetID(targetID) {
    m_iGuid = ownerGuid;
    MaskPredict(0);
  }
  int m_iTargetID = -1;
  static void Fields(auto&& field, auto& action, auto& data) { field(action.m_iTargetID, data.targetid); }
  void ProcessAction(int delayTime) override;
  int GetActionType() const override { return Num(ControlEvent::AimedTarget); }
  int GetActionLockValue() const override { return -1; }
};

// A vehicle has switched to another weapon. Its own client sends it with LockStepManager::SendOnly.
class ActiveWeaponChangedAction final
    : public FrameAction<ActiveWeaponChangedAction, PROTO_FRAME_SyncAction::CSActiveWeaponChangeAction,
                         PROTO_FRAME_SyncAction::SCActiveWeaponChangeAction> {
public:
  ActiveWeaponChangedAction() = default;
  ActiveWeaponChangedAction(int ownerGuid, float rotateSpeed, int weaponType)
      : m_fRotateSpeed(rotateSpeed), m_eWeaponType(weaponType) {
    m_iGuid = ownerGuid;
    MaskPredict(0);
  }
  float m_fRotateSpeed = 0, m_fYawRotateSpeed = 0;  // of the turret and the gun; receivers have their own
  int m_eWeaponType = 0;                            // EVehicleEquipmentType
  bool bNotLocal = true;                            // its own client has already applied it
  static void Fields(auto&& field, auto& action, auto& data) {
    field(action.m_fRotateSpeed, data.rotatespeed);
    field(action.m_fYawRotateSpeed, data.yawrotatespeed);
    field(action.m_eWeaponType, data.weapontype);
    field(action.bNotLocal, data.notlocal);
  }
  void ProcessAction(int delayTime) override;
};
