#pragma once

#include "core/state/RunDatas.h"
#include "protocol/PROTO_DOUBLE_REWARD.h"
#include "state/garage/vehicles/AVehicle.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

struct VehicleRewardEvents : RunDatas<VehicleRewardEvents> {
  TFunctionCallback<const PROTO_DOUBLE_REWARD::TSM_DOUBLE_VEHICLE&> onReceiveVehicleReward;
};

// Bonuses for the next battles with a vehicle, one per line. It sends its own request, and is hidden if there are none.
// If the layout has a "SpriteFlag", the list can be collapsed.
class VehicleRewardUILogic : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void Show(const AVehicle& vehicle);
  void Clear();  // the next Show requests them again, since battles use them up

private:
  class RewardItem;

  void OnReward(const PROTO_DOUBLE_REWARD::TSM_DOUBLE_VEHICLE& message);
  void OnCtrl();

  std::uint32_t mVehicle = 0;
  bool mShowbool = true;  // expanded
  CellList<RewardItem> mListItem;
};
