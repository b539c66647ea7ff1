#include "state/activities/tasks/TaskData.h"

#include "ui/language/StringMessageLoc.h"

std::string TaskExplanation(std::string_view nameId) {
  const std::string id = std::string(nameId) + "_About";
  return StringMessageLoc::Exists(id) ? L(id) : "";
}
