#include "garage/study/VehicleStudyUILogic.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "ui/UISubsystem.h"
#include "widgets/jumps/QuickJump.h"

#include <algorithm>

class VehicleUpgradeUILogic;

namespace {

// The one that the player has studied last, the selected one, or any other; null if they have none that can be studied.
VehicleDatas::Vehicle VehicleToStudy() {
  const VehicleDatas& all = VehicleDatas::Ins();
  const auto study = UISubsystem::GetUI<VehicleStudyUILogic>();
  VehicleDatas::Vehicles vehicles{study ? all.GetVehicleById(int(study->Vehicle())) : nullptr,
                                  SelectedVehicle::Ins().Get()};
  std::ranges::copy(all.CurVehiclesHaveList, std::back_inserter(vehicles));
  const auto found = std::ranges::find_if(vehicles, [](const VehicleDatas::Vehicle& one) {
    return one && one->IsOwn() && one->IsRemouldVehicle() && one->CanStudy();
  });
  return found == vehicles.end() ? nullptr : *found;
}

// Field notes lead to what they are for, or with a parameter to the tasks that bring them.
void OpenStudy(const Param& tasks) {
  const VehicleDatas::Vehicle vehicle = VehicleToStudy();
  if (!vehicle) return UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>();  // one has to be converted first
  const auto study = UISubsystem::GetUI<VehicleStudyUILogic>();
  if (study && study->IsVisible() && study->Vehicle() == std::uint32_t(vehicle->Id())) {
    if (!UISubsystem::IsTop<VehicleStudyUILogic>()) UISubsystem::PopUIPlugin();  // the list of what is missing
    study->ShowTasks(bool(tasks));
  } else if (tasks) {
    UISubsystem::PushUIPlugin<VehicleStudyUILogic>(nullptr, StudyTasksParam{vehicle});
  } else {
    UISubsystem::PushUIPlugin<VehicleStudyUILogic>(nullptr, vehicle);
  }
}

}  // namespace

std::span<const QuickJump> StudyJumps() {
  static constexpr QuickJump kJumps[] = {{.open = &OpenStudy, .screen = kScreenType<VehicleStudyUILogic>.name}};
  return kJumps;
}
