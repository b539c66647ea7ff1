/*
 * Shows the state of the guild war on its entrance and opens the war's screen on a click.
 * LegionWarManger holds the data and this class keeps just a label. Changes of the war or its
 * tasks redraw the red mark and the lock, while the countdown and the open tag follow the clock in
 * OnUpdate.
 */
#include "social/guild/war/LegionWarDoorUI.h"

#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "state/social/guild/war/LegionWarManger.h"
#include "tables/enums.h"
#include "ui/UISubsystem.h"

class LegionWarUILogic;

void LegionWarDoorUI::LoadResource() {
  need("WarButton").click(this, &LegionWarDoorUI::OnClickWarButton);
  need("WarTime", mWarTime);
}

void LegionWarDoorUI::ShowUI(const Param& param) {
  Listen(LegionWarManger::Ins().changed, &LegionWarDoorUI::ReloadDatas);
  Listen(LegionWarManger::Ins().Tasks.changed, &LegionWarDoorUI::ReloadDatas);
  Screen::ShowUI(param);
}

void LegionWarDoorUI::ReloadDatas() {
  UpdateActive("WarRed", LegionWarManger::Ins().Tasks.Waits());
  UpdateActive("WarLock", !FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::LegionWar)));
}

void LegionWarDoorUI::OnUpdate(float) {
  // Time alone changes these two, so they are read again on every update instead of waiting for a
  // change event.
  UIBase::UpdateLabel(mWarTime, LegionWarManger::Ins().Countdown());
  UpdateActive("WarTag", LegionWarManger::Ins().IsOpenActivity());
}

void LegionWarDoorUI::OnClickWarButton() {
  if (UICommon::FunctionUnlockPrompt(std::int32_t(FunctionType::LegionWar)))
    UISubsystem::PushUIPlugin<LegionWarUILogic>();
}
