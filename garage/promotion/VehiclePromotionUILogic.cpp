#include "garage/promotion/VehiclePromotionUILogic.h"

#include "garage/items/ItemData.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "net/session/NetSubsystem.h"
#include "tables/rows_vehicle.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/items/PublicItemUI.h"

using namespace PROTO_TASKVECHILEPROMOTE;

// What he shall do, how far he has come, and what it brings.
class VehiclePromotionUILogic::VehiclePromotionTaskItem : public Cell<int> {
public:
  using Cell<int>::Cell;
  void LoadUI() override {
    need("RewardItem", mReward);
    need("ReceiveButton").click(this, &VehiclePromotionTaskItem::Receive);
  }
  void ReloadItemData(const StdVechilePromotieTask& task) {
    using enum VehicleRDPromotionDataManager::TaskState;
    const VehicleRDPromotionDataManager& data = VehicleRDPromotionDataManager::Ins();
    const auto state = data.PromotionTaskState(task.id);
    mTData = task.id;
    UpdateLabel("TaskName", L(task.taskname));
    UpdateLabel("TaskDesc", L(task.Taskdescription));
    UpdateLabel("Progress", state == E_Received ? L("ID_OP_Received") : task.iscount ? data.ProgressOf(task.id) : "");
    UpdateActive("Progress", state != E_Finish);
    UpdateActive("ReceiveButton", state == E_Finish);
    mReward->Init(ItemData::CreatItemData(std::uint32_t(task.item1), std::uint32_t(task.number1)));
  }

private:
  void Receive() { NetSubsystem::Send(TCM_TASKVECHILEPROMOTE_GETREWARD{.taskstdid = std::uint32_t(mTData)}); }
  std::shared_ptr<PublicItemUI> mReward;
};

void VehiclePromotionUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("VehicleStrip", VehicleItemList);
  VehicleItemList.OnNew([this](UserVehicleItemButton& cell) {
    cell.onClickItemUI = {this, &VehiclePromotionUILogic::OnClickItem};
  });
  need("TaskGrid", PromotionTaskItemList);
  need("StartPromoteButton").click(this, &VehiclePromotionUILogic::OnClickPromotion);
}

void VehiclePromotionUILogic::ShowUI(const Param& param) {
  if (const auto vehicle = param.As<AVehicle>()) CurClickVehicleData = vehicle;
  Screen::ShowUI(param);
  Listen(VehiclePromotionEvents::Ins().OnReceiveTaskUpdataCallBack, &VehiclePromotionUILogic::ReloadDatas);
  Listen(VehiclePromotionEvents::Ins().OnReceivePromotionUpdataCallBack, &VehiclePromotionUILogic::OnPromoted);
}

void VehiclePromotionUILogic::ReloadDatas() {
  const auto* step = CurClickVehicleData ? Promotions::StepOf(CurClickVehicleData->Id()) : nullptr;
  if (!step) return;
  const VehicleRDPromotionDataManager& data = VehicleRDPromotionDataManager::Ins();
  VehicleItemList.Show(Promotions::GroupOf(*step), [this](UserVehicleItemButton& cell, const StdVechilePromote* of) {
    const auto vehicle = VehicleDatas::Ins().Of(std::uint32_t(of->vchicleid));
    vehicle->GetVehicleScore(false);
    cell.ReloadDatas(vehicle);
    cell.SetHighlight(vehicle == CurClickVehicleData);
  });
  using enum EPromotionState;
  const EPromotionState state = data.VehiclePromotionState(*CurClickVehicleData);
  const bool due = data.VehicleCanStartPromote(*CurClickVehicleData);
  UpdateLabel("TipLabel", L(due                       ? "ID_Promote_AllTaskFinishTip"
                            : state == E_Promoted     ? "ID_Promote_PromotedTip"
                            : state == E_CanPromotion ? "ID_VehiclePromotionTip1"
                                                      : "IP_Promote_CanNotPromoteTip"));
  const bool tasks = state == E_CanPromotion && !due;
  UpdateActive("TaskView", tasks);
  UpdateActive("Space", !tasks);
  UpdateActive("StartPromoteButton", due);
  PromotionTaskItemList.Show(
      data.PromotionTaskIDList(*step),
      [](VehiclePromotionTaskItem& cell, const StdVechilePromotieTask* task) { cell.ReloadItemData(*task); });
}

void VehiclePromotionUILogic::OnClickItem(VehicleDatas::Vehicle vehicle) {
  if (vehicle != CurClickVehicleData) UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, vehicle);
}

void VehiclePromotionUILogic::OnClickPromotion() {
  if (const auto* step = Promotions::StepOf(CurClickVehicleData->Id()))
    NetSubsystem::Send(TCM_TASKVECHILEPROMOTE{.VechilePromoteId = std::uint32_t(step->id)});
}

void VehiclePromotionUILogic::OnPromoted(std::uint32_t vehicle) {
  const auto garage = UISubsystem::GetUI<VehicleUpgradeUILogic>();
  if (const auto made = VehicleDatas::Ins().GetVehicleById(int(vehicle)); made && garage) garage->CelebrateNew(made);
}
