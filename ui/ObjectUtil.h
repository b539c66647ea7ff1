#pragma once

#include "engine/ui/widget.h"

// What all screens do with objects; nothing happens to a missing one.
namespace UICommonUtil {

bool SetActive(const Ref<engine::Node>& obj, bool active);  // whether that changed it
inline bool IsActive(const Ref<engine::Node>& obj) { return obj && obj->Active(); }

// Hides an object by its scale, so that it keeps running.
void SetScale(const Ref<engine::Node>& obj, bool shown);
inline void SetScale(const Ref<engine::Node>& obj, engine::Vec3 scale) {
  if (obj) obj->SetLocalScale(scale);
}

// For display: the last decimal is rounded up only from 0.9 on.
float GetFloatValue(float value, int decimalCount);

// ---- Nothing in the game calls what follows.
// Sorts tasks by what can be done: those with a reward to take, then those under way, then those that are over.
int GetSortIDByStatus(int status, int sort);

}  // namespace UICommonUtil
