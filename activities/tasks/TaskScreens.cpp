/*
 * Lists the task screens in one constant table, so the span that TaskScreens returns stays valid
 * throughout the run.
 */
#include "activities/challenge/ChallengeActivityUILogic.h"
#include "activities/challenge/TaskChallengeUILogic.h"
#include "activities/tasks/TaskMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<TaskMainUILogic>(), Add<TaskChallengeUILogic>(), Add<ChallengeActivityUILogic>()};
}  // namespace

std::span<const ScreenRow> TaskScreens() { return kScreens; }
