#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"
#include "ui/uibase.h"

#include <functional>

// When a vehicle arrives that can't be researched, a window presents it on a stage, unless the screen on top shows it
// itself. Such screens say so:
//
//   void MyShopUILogic::LoadResource() {
//     ShowsNewVehicles(*this);
//
// `now`: whether it does at this moment.
void ShowsNewVehicles(UIBase& screen, std::function<bool()> now = {});

struct NewVehicles : RunDatas<NewVehicles> {
  Callback<void(bool& shown)> arrives;
};
