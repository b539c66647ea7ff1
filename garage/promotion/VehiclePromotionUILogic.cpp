/*
 * Shows the tasks of one vehicle's promotion step and asks the server for the promotion when they
 * are done. Two vehicles are kept apart: curClickVehicleData_ owns the tasks, while lookedAt_ is
 * the one displayed in the hall. ShowUI sets both, a click in the strip moves only the second, and
 * HideUI brings the hall back to the first. OnClickPromotion sends the requests; the answer comes
 * as an event to OnPromoted, which makes the new vehicle the current one and has the garage
 * celebrate it.
 */
#include "garage/promotion/VehiclePromotionUILogic.h"

#include "base/Format.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_TASKVECHILEPROMOTE.h"
#include "state/garage/items/SecondOne.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"

#include <utility>

using namespace PROTO_TASKVECHILEPROMOTE;

namespace {

// The tasks that the player still has to claim before this one begins. Until then nothing counts for it.
std::string TasksBefore(const StdVechilePromotieTask& task, const Promotions::Rewarded& rewarded) {
  // Up to three tasks can come before; 0 stands for none. With 7 rewarded, 9 not rewarded and 0 as
  // the third, only the name of 9 is returned. An empty result means that nothing holds the task
  // back.
  std::string names;
  for (const int before : {task.needTask1, task.needTask2, task.needTask3})
    if (const auto* row = before > 0 && !rewarded(before) ? GetMetaData<StdVechilePromotieTask>(before) : nullptr)
      AppendAnd(names, VehicleRDPromotionDataManager::NameOf(*row));
  return names;
}

}  // namespace

void VehiclePromotionUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("VehicleStrip", vehicleItemList_);
  vehicleItemList_.OnNew(
      [this](UserVehicleItemButton& cell) { cell.onClickItemUI = {this, &VehiclePromotionUILogic::OnClickItem}; });
  need("TaskView", tasks_);
  tasks_.OnClaim = {
      *this, [this](std::uint32_t task) { tasks_.wait.Send(TCM_TASKVECHILEPROMOTE_GETREWARD{.taskstdid = task}); }};
  need("StartPromoteButton").click(this, &VehiclePromotionUILogic::OnClickPromotion);
}

void VehiclePromotionUILogic::ShowUI(const Param& param) {
  const auto vehicle = param.As<AVehicle>();
  // Set before the base class shows the screen, so that drawing finds the new vehicle. Without a
  // parameter the panel keeps the vehicle it had.
  if (vehicle) curClickVehicleData_ = lookedAt_ = vehicle;
  Screen::ShowUI(param);
  // A panel of the garage isn't on the stack that lets screens begin again.
  if (vehicle) UpdateScrollViewReposition("TaskView");
  Listen(VehicleRDPromotionDataManager::Ins().tasks.changed, &VehiclePromotionUILogic::ReloadDatas);
  Listen(VehiclePromotionEvents::Ins().OnReceivePromotionUpdataCallBack, &VehiclePromotionUILogic::OnPromoted);
}

void VehiclePromotionUILogic::HideUI() {
  // After a promotion curClickVehicleData_ is already the new vehicle, so the hall keeps showing
  // that one.
  LookAt(curClickVehicleData_);
  Screen::HideUI();
}

// Remembers the vehicle for the highlight in the strip and passes it to the garage's page if that
// is there.
void VehiclePromotionUILogic::LookAt(const VehicleDatas::Vehicle& vehicle) {
  lookedAt_ = vehicle;
  if (const auto garage = UISubsystem::GetUI<VehicleUpgradeUILogic>()) garage->ReplacePromotionVehicle(vehicle);
}

void VehiclePromotionUILogic::ReloadDatas() {
  // A vehicle without a promotion step has nothing to show here, so the panel is left untouched.
  const auto* step = curClickVehicleData_ ? Promotions::StepOf(curClickVehicleData_->Id()) : nullptr;
  if (!step) return;
  const VehicleRDPromotionDataManager& data = VehicleRDPromotionDataManager::Ins();
  vehicleItemList_.Show(Promotions::GroupOf(*step), [this](UserVehicleItemButton& cell, const StdVechilePromote* of) {
    const auto vehicle = VehicleDatas::Ins().Of(std::uint32_t(of->vchicleid));
    vehicle->GetVehicleScore(false);
    cell.ReloadDatas(vehicle);
    // The highlight follows the vehicle in the hall, which needn't be the one whose tasks are
    // listed.
    cell.SetHighlight(vehicle == lookedAt_);
    // The arrow points to the next vehicle of the line, so the last one has none.
    UpdateActive(GetUIGameObject(cell.GetItemObj(), "NextArrow"), Promotions::NextOf(*of) != nullptr);
  });
  using enum EPromotionState;
  const EPromotionState state = data.VehiclePromotionState(*curClickVehicleData_);
  const bool due = data.VehicleCanStartPromote(*curClickVehicleData_);
  // due is asked first: a vehicle with all tasks done can still be in E_CanPromotion, as its last
  // reward hasn't been taken, and would otherwise get the general tip.
  std::string tip = L(due                       ? "ID_Promote_AllTaskFinishTip"
                      : state == E_Promoted     ? "ID_Promote_PromotedTip"
                      : state == E_CanPromotion ? "ID_VehiclePromotionTip1"
                                                : "IP_Promote_CanNotPromoteTip");
  // Only while a promotion lies ahead does it matter what the player gets if they already own the
  // next vehicle; an empty text adds no line.
  if (const auto* next = state == E_CanPromotion ? Promotions::NextOf(*step) : nullptr)
    if (const std::string second = AnotherOneBrings(InsteadOf(*VehicleDatas::Ins().Of(std::uint32_t(next->vchicleid))));
        !second.empty())
      tip += "\n" + second;
  // Drives the three states of the panel: the task list, or else the blank space, with the start
  // button if the promotion is due.
  const bool tasks = state == E_CanPromotion && !due;
  // Adds one line for each task that still waits for others, naming those. When the task list is
  // hidden, no such lines are added.
  for (const auto* task : Promotions::TasksOf(*step))
    if (const std::string before = TasksBefore(*task, data.Rewarded()); tasks && !before.empty())
      tip += "\n" + Format(L("ID_PromotionTaskFollows"), before, data.NameOf(*task));
  UpdateLabel("TipLabel", tip);
  UpdateActive("TaskView", tasks);
  UpdateActive("Space", !tasks);
  UpdateActive("StartPromoteButton", due);
  tasks_.Show(data.TasksOf(*step), step->id);
}

// Changes only the vehicle in the hall; the tasks stay those of curClickVehicleData_. The reload
// moves the highlight.
void VehiclePromotionUILogic::OnClickItem(VehicleDatas::Vehicle vehicle) {
  LookAt(vehicle);
  ReloadDatas();
}

void VehiclePromotionUILogic::OnClickPromotion() {
  // Relies on a current vehicle: ReloadDatas shows the start button only after it has found one
  // that is due.
  const auto* step = Promotions::StepOf(curClickVehicleData_->Id());
  const auto* last = step ? Promotions::LastOf(*step) : nullptr;
  if (!last) return;
  const auto* next = Promotions::NextOf(*step);
  // Has to be read before the request goes out, because after the answer the player owns the next
  // vehicle in either case.
  hadNext_ = next && VehicleDatas::Ins().IsOwnVehicleById(next->vchicleid);
  NetSubsystem::Send(TCM_TASKVECHILEPROMOTE{.VechilePromoteId = std::uint32_t(step->id)});
  // Not every server gives the last task's reward by itself.
  NetSubsystem::Send(TCM_TASKVECHILEPROMOTE_GETREWARD{.taskstdid = std::uint32_t(last->id)});
}

void VehiclePromotionUILogic::OnPromoted(std::uint32_t vehicle) {
  // The exchange also resets the flag, so it silences one answer and not those of later
  // promotions.
  if (std::exchange(hadNext_, false)) return;  // it isn't new, though some servers name it
  const auto garage = UISubsystem::GetUI<VehicleUpgradeUILogic>();
  const auto made = VehicleDatas::Ins().Of(vehicle);  // some servers send the vehicle itself later
  if (!made || !garage) return;
  // The step and its last reward belong to the old vehicle, so they must be looked up before
  // curClickVehicleData_ is replaced below.
  const auto* step = curClickVehicleData_ ? Promotions::StepOf(curClickVehicleData_->Id()) : nullptr;
  const auto* last = step ? Promotions::LastOf(*step) : nullptr;
  const auto* reward = last ? GetMetaData<StdItem>(last->item1) : nullptr;
  curClickVehicleData_ = made;  // it stays in the hall when this panel closes
  // Without a row for the reward item the celebration gets an empty extra text.
  garage->CelebrateNew(made, {.besides = reward ? Format(L("ID_PromotionBrings"), L(reward->item_name)) : "",
                              .effect = "razi_ui_jinshengchenggong"});
}
