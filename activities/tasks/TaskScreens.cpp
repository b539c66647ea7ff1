#include "activities/tasks/TaskMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<TaskMainUILogic>()};
}  // namespace

std::span<const ScreenRow> TaskScreens() { return kScreens; }
