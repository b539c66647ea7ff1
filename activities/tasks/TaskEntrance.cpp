#include "lobby/main/MainEntrances.h"

class TaskChallengeUILogic;
class TaskMainUILogic;

void TaskEntrance(MainEntrances& main) {
  main.Add({.name = "TaskButton",
            .place = MainPlace::Menu,
            .order = 10,
            .text = "ID_Task",
            .function = FunctionType::AchievementTask,
            .open = Opens<TaskMainUILogic>()});
  main.Add({.name = "TaskChallengeButton",
            .place = MainPlace::Events,
            .order = 10,
            .text = "ID_TaskChallenge_Title",
            .function = FunctionType::TaskChallenge,
            .open = Opens<TaskChallengeUILogic>(),
            .page = 21});
}
