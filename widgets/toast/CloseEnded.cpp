/*
 * Pairs one toast with one close: a screen that is already closing gets neither again.
 */
#include "widgets/toast/CloseEnded.h"

#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

void CloseEnded(const Ref<UIBase>& screen) {
  if (UISubsystem::IsClosing(screen)) return;
  UIHelper::ShowToast({L("ID_heartbeat_finish")});
  UISubsystem::CloseUI(screen);
}
