/*
 * Finds one of the three carnival events, by show type or by task group, and returns a pointer
 * into the manager, or null. Group 0 matches nothing, since events that don't run are skipped
 * first.
 */
#include "state/activities/carnival/CarnivalDataManager.h"

#include <utility>

EventTasks* CarnivalDataManager::Of(CarnivalShowType type) {
  switch (type) {
    case CarnivalShowType::E_Trail: return &training;
    case CarnivalShowType::E_Activity: return &activity;
    case CarnivalShowType::E_Veteran: return &veteran;
    default: return nullptr;
  }
}

EventTasks* CarnivalDataManager::OfGroup(std::uint32_t group) {
  for (EventTasks* one : {&training, &activity, &veteran})
    if (one->Runs() && std::cmp_equal(one->group, group)) return one;
  return nullptr;
}

bool CarnivalDataManager::OpenCarnival(CarnivalShowType type) {
  const EventTasks* event = Of(type);
  return event && event->Runs();
}
