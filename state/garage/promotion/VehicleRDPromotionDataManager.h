#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "rules/garage/Promotions.h"
#include "state/activities/tasks/TaskLog.h"

#include <string>
#include <vector>

class AVehicle;

enum class EPromotionState : std::int32_t { E_Normal, E_CanPromotion, E_Promoted };

// The progress of the player's vehicles towards their promotion to a better vehicle, from the server.
struct VehicleRDPromotionDataManager : LoginDatas<VehicleRDPromotionDataManager> {
  TaskLog tasks;  // rows of StdVechilePromotieTask
  void BeginLogin() { tasks.Clear(); }
  Promotions::Rewarded Rewarded() const;
  std::vector<TaskData> TasksOf(const StdVechilePromote& step) const;  // the tasks that are open now
  static std::string NameOf(const StdVechilePromotieTask& task);       // "4. Victories"

  EPromotionState VehiclePromotionState(const AVehicle& vehicle) const;
  bool VehicleCanStartPromote(const AVehicle& vehicle) const;
  bool HasTaskReward(const AVehicle& vehicle) const;  // to be claimed
  bool ShowPromoteRed(const AVehicle& vehicle) const;
};

struct VehiclePromotionEvents : RunDatas<VehiclePromotionEvents> {
  TFunctionCallback<std::uint32_t> OnReceivePromotionUpdataCallBack;  // with the ID of the new vehicle
};
