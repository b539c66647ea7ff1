#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_TASKVECHILEPROMOTE.h"
#include "rules/garage/Promotions.h"

#include <string>
#include <vector>

class AVehicle;

enum class EPromotionState : std::int32_t { E_Normal, E_CanPromotion, E_Promoted };

// How far the player's vehicles have come on their way to a better one, as the server tells.
struct VehicleRDPromotionDataManager : LoginDatas<VehicleRDPromotionDataManager> {
  enum class TaskState { E_UnFinished, E_Finish, E_Received };  // its reward waits, or was taken
  std::vector<PROTO_TASKVECHILEPROMOTE::stTask> VehiclePromotionTask;

  void ReplaceVehiclePromotionTask(const PROTO_TASKVECHILEPROMOTE::stTask& task);
  TaskState PromotionTaskState(int task) const;
  std::string ProgressOf(int task) const;  // "12/45"; of large numbers "32 %"
  Promotions::Rewarded Rewarded() const;
  // Those that he can work on: what can be taken first, then what is under way, then what is done.
  std::vector<const StdVechilePromotieTask*> PromotionTaskIDList(const StdVechilePromote& step) const;

  EPromotionState VehiclePromotionState(const AVehicle& vehicle) const;
  bool VehicleCanStartPromote(const AVehicle& vehicle) const;
  bool ShowPromoteRed(const AVehicle& vehicle) const;
};

struct VehiclePromotionEvents : RunDatas<VehiclePromotionEvents> {
  VoidFunctionCallback OnReceiveTaskUpdataCallBack;
  TFunctionCallback<std::uint32_t> OnReceivePromotionUpdataCallBack;  // the vehicle that he has got
};
