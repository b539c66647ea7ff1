#pragma once

#include "battle/actions/MovementActions.h"
#include "battle/lockstep/FrameLogic.h"
#include "battle/movement/MoveAndRotLogicParam.h"
#include "battle/movement/MoveStep.h"

#include <optional>
#include <vector>

struct AccelerateParam;
class ActorProperty;
struct NearColliders;
struct PenBoxInfo;

// Moves one vehicle by its orders. At the start of each game frame it computes where the vehicle will be at the end:
// speeds from the orders, an arc or a straight line, the ground (MoveTerrain.cpp), obstacles (MoveCollision.cpp). The
// logic uses that position at once; the model moves there until the next game frame.
//
// It begins with the first order, and ends when the vehicle has come to rest.
class MoveAndRotLogic final : public FrameLogic {
public:
  void Init(FrameLogicOwner& owner, int preTurn) override;
  ControlEvent GetLogicType() const override { return ControlEvent::MoveAndRot; }
  void CalcOwnerCollideResult() override;
  void OnSyncTick(int gameTurn, int deltaTime, bool _bRestoreUpdate) override;
  void OnTick(int deltaTime) override;
  void OnSelfLogicOver() override;
  void DescribeState(LogicState& state) const override;

  // ---- orders
  void SetConfig();  // before an order: starts from where the owner is
  bool JudgeNeedSyncUpdate(int orderEvt, int predectTurn, int curTurn) override;
  void OnApplyOrderSync(int orderEvt, int predectTurn, int curTurn) override;
  void Stop();  // at once, with all speeds 0

  // ---- what it is doing
  const MoveAndRotLogicParam& LogicParam() const { return logicParam_; }
  ControlEvent GetRealNextMoveOrder() const { return logicParam_.move.Real(); }
  ControlEvent GetRealNextRotOrder() const { return logicParam_.rot.Real(); }
  int GetNextMoveGear() const { return GetRealGear(logicParam_.move.next); }
  engine::Vec3 Get2DMoveDir() const;  // the way that it drives; zero when it doesn't
  int GetOrderList() const { return logicParam_.GetOrderList(); }
  int GetDirList() const { return logicParam_.GetDirList(); }
  int GetStatList() const { return logicParam_.GetStatList(); }
  engine::Vec3 CheckPointPos() const { return step_.from; }  // where the game frame began
  engine::Vec3 CheckDestPos() const { return step_.to; }     // where it leads, and the heading there
  int CheckDestRot() const { return step_.toRot; }

  // ---- records and corrections by others (MoveRecords.cpp)
  bool IsLogicRecordEnable() const override { return true; }
  Bytes GetLogicRecord(int turnID) override;
  void RecoverLogicStateTo(int turnID) override;
  void RecoverRunTimeStateByData(ByteView data, int curRunTime, int turnTime);
  void OnSyncSnapshot(ByteView data, int curRunTime, int turnTime, int turn, int curTurn);
  void OnSyncCollide(const SyncCollisionAction& result, int curTurn);
  void OnSyncMoveState(const SyncMoveStateAction& report, int curTurn);
  bool CheckIsSyncByTurnId(const SyncMoveStateAction& report) const;
  std::optional<SyncMoveStateAction> GetSendMoveStateActionInfo();

private:
  struct Way;
  struct Fall;
  struct Touch;
  struct Flight;
  MoveAndRotLogicParam::Channel* ChannelOf(ControlEvent real);
  int Speed(const AccelerateParam& motion) const;
  void SetSpeed(const AccelerateParam& motion, int speed);
  int FallSpeed() const;  // thousandths of a unit a second; negative while it rises
  void SetFallSpeed(int speed);
  void MarkOrders(bool active);  // those that it carries out, for sounds, wheels and computer players

  // The steps of a game frame.
  bool UpdateSpeeds(int deltaTime);  // true while it drives, turns or slides
  bool UpdateOrder(MoveAndRotLogicParam::Channel& channel, int deltaTime, const Way& way);
  void BrakeOnTurn(int before, int deltaTime);
  void ReCalcCenter();
  void CalcDestRotAndPos(int deltaTime);
  int TurnRadio() const;
  bool IsRotEffecting() const;
  std::optional<ColSendInfo> CheckGround(int deltaTime, bool& wasInAir);
  void LandAfterCollision();
  void Report(const std::optional<ColSendInfo>& info);
  bool IsAtRest(bool active, bool pushed) const;
  void Arrive();

  // Ground (MoveTerrain.cpp).
  std::optional<ColSendInfo> CheckTerrainPhysics(int deltaTime);
  void CheckJump(int deltaTime);
  bool CheckClimbingAndCalcVSpeed(int deltaTime, int& VSpeed);
  bool CanJump() const;
  std::optional<Fall> CalcFall(int deltaTime, engine::Vec3 normal, bool ignoreClimb);
  void TakeOff(int ground);
  void Land(int ground);
  void FollowHeight(int turn);
  void CorrectRacingLanding(FrameLogicOwner& owner);
  void SetAir(bool inAir, int height, int airState);

  // Obstacles (MoveCollision.cpp).
  // driven: where it would be without sliding; again: only with scenery.
  std::optional<ColSendInfo> CheckCollision(engine::Vec3 driven, bool again);
  Touch FindContacts(NearColliders obstacles, const std::vector<PenBoxInfo>& marks) const;
  ColSendInfo StandStill(const std::vector<PenBoxInfo>& contacts, bool moved);
  ColSendInfo PushOrSlide(const Touch& touch, const PenBoxInfo& deepest);
  ColSendInfo GetCurColSendInfo() const;
  void ForceStopMove(engine::Vec3 stopPos, const Ref<engine::Collider>& hit);
  void SendCollisionInfoToServer(ColSendInfo info, bool bForceSend);
  void ForceSendCollisionOver();

  void RecoverLogicStateByData(ByteView data);
  void OnSyncApply(const auto& truth, engine::Vec3 pos, int turn, int curTurn);
  void SetPosition(engine::Vec3 pos);
  void SetRot(int rot);

  MoveAndRotLogicParam logicParam_;
  MoveStep step_;
  bool hasStep_ = false;
  engine::Vec3 position_;  // where the vehicle is, on the ground
  int calcRot_ = 0;        // its heading, thousandths of a degree
  engine::Vec3 curTurnCenter_;
  int checkPointAngle_ = 0;                       // from there to the check point
  int curTimeCounter_ = 0, turnTimeCounter_ = 0;  // ms of the game frame that are shown, and its length
  int curHeight_ = 0;                             // thousandths of a unit
  bool isInAir_ = false;
  struct {
    int turn = 0, height = 0;
  } heightTold_;  // of the last snapshot
  engine::Vec3 jumpStartPos_;
  bool checkedClimbingVSpeed_ = false;  // the last climb led upwards
  bool wasPushed_ = false;
  int lastSendColInfoFrameCount_ = -1;  // game frame of the last report; -1: nothing to take back
};
